/** The global hotkeys. They are registered only while a user is signed in. */
import { type BrowserWindow, globalShortcut } from 'electron'
import {
  DEFAULT_HOTKEYS,
  type HotkeyName,
  type HotkeyRefusal,
  isMacPromptChordHotkey,
  isValidHotkey,
} from '../shared/hotkeys'
import {
  addRecordingStateListener,
  getIsRecording,
  noteStopWasNoticed,
  reportRefusedTrigger,
  toggleIsRecording,
} from './appState'
import { emitMainAnalyticsEvent } from './diagnostics/mainAnalytics'
import { stopDoubleTapListener } from './doubleTapHandler'
import { sendToWindows } from './messaging/channels'
import { findTypedCharacter, isAnyKeyHeld, watchKeyboardLayouts } from './triggers/keyboardLayouts'
import { getOnboardingActive } from './triggers/onboarding'
import { triggerPromptRecording } from './triggers/promptTrigger'
import { captureSelectedText, getModifiersToRelease } from './triggers/selectionCapture'
import { findLostCharacter, migrateStoredHotkeys, readStoredHotkey, storeHotkey } from './triggers/storedHotkeys'
import { restartTriggerListener } from './triggers/triggerSwitches'
import { guardKeyRepeat } from './utils/hotkeyRepeatGuard'

type Action = (accelerator: string) => void

const RELEASE_CHECK_MS = 50

/** In registration order: if two hotkeys use the same keys, the first one wins. */
const ACTIONS: Record<HotkeyName, Action> = {
  recordHotkey: toggleDictation,
  cancelHotkey: unlessOnboarding('', () =>
    sendToWindows(['main', 'microphone'], 'cancel-recording', { source: 'cancel-hotkey' }),
  ),
  promptHotkey: (accelerator) =>
    void triggerPromptRecording({
      acceleratorLabel: accelerator,
      releaseModifiers: getModifiersToRelease(accelerator),
    }),
  regenerateHotkey: unlessOnboarding(' for transcript regeneration', () => {
    noteStopWasNoticed()
    sendToWindows(['main', 'microphone'], 'regenerate-latest-transcript')
  }),
  pasteLatestHotkey: unlessOnboarding(' for pasting latest transcript', () =>
    sendToWindows(['main', 'microphone'], 'paste-latest-transcript'),
  ),
  addToGlossaryHotkey: unlessOnboarding(' for adding to glossary', (accelerator) => void addToGlossary(accelerator)),
}

let isRegistered = false
let suspendedFor: BrowserWindow | undefined
const refusals = new Map<string, HotkeyRefusal>()
/** The cancel hotkey, if it types a space on one of the user's keyboards. */
let spaceHotkey: string | undefined
let releaseCheck: NodeJS.Timeout | undefined
let stopFollowing: (() => void)[] = []

/** Undefined unless this hotkey was refused when it was last to be registered. */
export const getHotkeyRefusal = (accelerator: string): HotkeyRefusal | undefined => refusals.get(accelerator)

export function registerGlobalShortcuts(): void {
  if (isRegistered) return
  isRegistered = true
  spaceHotkey = undefined
  migrateStoredHotkeys()
  for (const name of Object.keys(ACTIONS) as HotkeyName[]) {
    const accelerator = readStoredHotkey(name)
    if (isMacPromptChordHotkey(accelerator)) {
      console.log('Selected text action will use the macOS Control+Option chord listener.')
    } else if (tryRegisterShortcut(name, accelerator)) {
      console.log(`Global shortcut registered successfully: ${accelerator}`)
      if (name === 'cancelHotkey' && findTypedCharacter(accelerator)) spaceHotkey = accelerator
    } else if (name === 'recordHotkey') {
      const failure = { shortcut_kind: 'dictation', accelerator, reason: 'registration-failed' }
      emitMainAnalyticsEvent('global_shortcut_registration_failed', failure)
    } else if (name === 'pasteLatestHotkey' && process.platform === 'darwin') {
      fallBackToDefault(name, accelerator)
    }
  }
  holdSpaceHotkey(getIsRecording())
  stopFollowing = [
    addRecordingStateListener(({ isRecording }) => holdSpaceHotkey(isRecording)),
    watchKeyboardLayouts(reregisterGlobalShortcuts),
  ]
  updateDoubleTapListener()
  // Pages name only the hotkeys that were not refused.
  sendToWindows(['main', 'microphone'], 'hotkey-changed')
}

export function unregisterGlobalShortcuts(): void {
  if (!isRegistered) return
  isRegistered = false
  for (const stop of stopFollowing) stop()
  // Nothing can be registered again during a suspension.
  resumeGlobalShortcuts()
  globalShortcut.unregisterAll()
  updateDoubleTapListener()
}

/**
 * Lets this window receive the keys of hotkeys and gestures, so that it can record a new hotkey. The suspension ends when
 * the window loses the focus, in case its page has crashed or reloaded and cannot end it.
 */
export function suspendGlobalShortcuts(window: BrowserWindow): void {
  if (!isRegistered || suspendedFor) return
  suspendedFor = window
  window.on('blur', resumeGlobalShortcuts)
  globalShortcut.setSuspended(true)
  updateDoubleTapListener()
}

export function resumeGlobalShortcuts(): void {
  if (!suspendedFor) return
  suspendedFor.off('blur', resumeGlobalShortcuts)
  suspendedFor = undefined
  globalShortcut.setSuspended(false)
  holdSpaceHotkey(getIsRecording())
  updateDoubleTapListener()
}

/** Applies changed trigger switches. Like hotkeys, gestures work only while a user is signed in. */
export function updateDoubleTapListener(): void {
  if (isRegistered && !suspendedFor) restartTriggerListener()
  else stopDoubleTapListener()
}

/** Applies changed hotkeys. While nobody is signed in there are none, and the next sign-in reads the changed ones. */
export function reregisterGlobalShortcuts(): void {
  if (!isRegistered) return
  unregisterGlobalShortcuts()
  registerGlobalShortcuts()
}

/**
 * Outside a recording, these keys belong to the other programs: Windows reports a space as Ctrl+Alt+Space if AltGr is still
 * held from the letter before it. They go back once they are up, or their key repeats would type.
 */
function holdSpaceHotkey(isRecording: boolean): void {
  clearTimeout(releaseCheck)
  if (!spaceHotkey || suspendedFor) return
  if (isRecording) {
    if (!globalShortcut.isRegistered(spaceHotkey)) tryRegisterShortcut('cancelHotkey', spaceHotkey)
  } else if (isAnyKeyHeld(spaceHotkey)) releaseCheck = setTimeout(holdSpaceHotkey, RELEASE_CHECK_MS, false)
  else globalShortcut.unregister(spaceHotkey)
}

function tryRegisterShortcut(name: HotkeyName, accelerator: string): boolean {
  const refusal = registerOrRefuse(name, accelerator)
  if (refusal) refusals.set(accelerator, refusal)
  else refusals.delete(accelerator)
  return !refusal
}

function registerOrRefuse(name: HotkeyName, accelerator: string): HotkeyRefusal | undefined {
  if (!isValidHotkey(accelerator)) {
    console.warn(`Skipping registration for invalid accelerator: ${accelerator}`)
    return 'unsupported'
  }
  const character = findLostCharacter(name, accelerator)
  if (character) {
    console.warn(`Global shortcut not registered, because it types "${character}": ${accelerator}`)
    return { character }
  }
  try {
    const run = guardKeyRepeat(accelerator, () => ACTIONS[name](accelerator))
    if (globalShortcut.register(accelerator, run)) return undefined
    console.warn(`Global shortcut registration failed (likely already in use): ${accelerator}`)
  } catch (error) {
    console.error(`Global shortcut registration threw for ${accelerator}:`, error)
  }
  return 'unavailable'
}

function fallBackToDefault(name: HotkeyName, taken: string): void {
  const accelerator = DEFAULT_HOTKEYS[name]
  if (accelerator === taken) return
  if (tryRegisterShortcut(name, accelerator)) {
    storeHotkey(name, accelerator)
    console.log(`Global shortcut fallback registered for paste latest: ${accelerator}`)
  } else {
    console.warn('Failed to register paste latest shortcut (primary and fallback)')
  }
}

function unlessOnboarding(purpose: string, action: Action): Action {
  return (accelerator) => {
    if (getOnboardingActive()) {
      console.log(`Global shortcut ${accelerator} ignored - onboarding active`)
      return
    }
    console.log(`Global shortcut ${accelerator} triggered${purpose}`)
    action(accelerator)
  }
}

function toggleDictation(accelerator: string): void {
  if (getOnboardingActive()) reportRefusedTrigger('global_shortcut', 'transcription', 'onboarding-active')
  unlessOnboarding('', () => toggleIsRecording({ triggerSource: 'global_shortcut' }))(accelerator)
}

/** The window is always notified, so that it can tell the user when nothing was selected. */
async function addToGlossary(accelerator: string): Promise<void> {
  // No recording is waiting to start, so a slow application gets more time than it does for Ask.
  const patience = { settleMs: 160, timeoutMs: 1240 }
  const selection = await captureSelectedText({ releaseModifiers: getModifiersToRelease(accelerator), ...patience })
  sendToWindows(['main'], 'add-to-glossary', selection.trim())
}
