/** The global hotkeys. They are registered only while a user is signed in. */
import { type BrowserWindow, globalShortcut } from 'electron'
import { DEFAULT_HOTKEYS, type HotkeyName, isMacPromptChordHotkey, isValidHotkey } from '../shared/hotkeys'
import { reportRefusedTrigger, toggleIsRecording } from './appState'
import { emitMainAnalyticsEvent } from './diagnostics/mainAnalytics'
import { stopDoubleTapListener } from './doubleTapHandler'
import { sendToWindows } from './messaging/channels'
import { getOnboardingActive } from './triggers/onboarding'
import { triggerPromptRecording } from './triggers/promptTrigger'
import { captureSelectedText, getModifiersToRelease } from './triggers/selectionCapture'
import { migrateStoredHotkeys, readStoredHotkey, storeHotkey } from './triggers/storedHotkeys'
import { restartTriggerListener } from './triggers/triggerSwitches'
import { guardKeyRepeat } from './utils/hotkeyRepeatGuard'

type Action = (accelerator: string) => void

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
  regenerateHotkey: unlessOnboarding(' for transcript regeneration', () =>
    sendToWindows(['main', 'microphone'], 'regenerate-latest-transcript'),
  ),
  pasteLatestHotkey: unlessOnboarding(' for pasting latest transcript', () =>
    sendToWindows(['main', 'microphone'], 'paste-latest-transcript'),
  ),
  addToGlossaryHotkey: unlessOnboarding(' for adding to glossary', (accelerator) => void addToGlossary(accelerator)),
}

let isRegistered = false
let suspendedFor: BrowserWindow | undefined
const refused = new Set<string>()

/** Whether the system refused this hotkey at the last registration, usually because another program holds it. */
export const isShortcutRefused = (accelerator: string): boolean => refused.has(accelerator)

export function registerGlobalShortcuts(): void {
  if (isRegistered) return
  isRegistered = true
  refused.clear()
  migrateStoredHotkeys()
  for (const [name, action] of Object.entries(ACTIONS) as [HotkeyName, Action][]) {
    const accelerator = readStoredHotkey(name)
    if (isMacPromptChordHotkey(accelerator)) {
      console.log('Selected text action will use the macOS Control+Option chord listener.')
    } else if (tryRegisterShortcut(accelerator, action)) {
      console.log(`Global shortcut registered successfully: ${accelerator}`)
    } else if (name === 'recordHotkey') {
      const failure = { shortcut_kind: 'dictation', accelerator, reason: 'registration-failed' }
      emitMainAnalyticsEvent('global_shortcut_registration_failed', failure)
    } else if (name === 'pasteLatestHotkey' && process.platform === 'darwin') {
      fallBackToDefault(name, accelerator)
    }
  }
  updateDoubleTapListener()
}

export function unregisterGlobalShortcuts(): void {
  if (!isRegistered) return
  isRegistered = false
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

function tryRegisterShortcut(accelerator: string, action: Action): boolean {
  if (!isValidHotkey(accelerator)) {
    console.warn(`Skipping registration for invalid accelerator: ${accelerator}`)
    return false
  }
  try {
    const run = guardKeyRepeat(accelerator, () => action(accelerator))
    if (globalShortcut.register(accelerator, run)) return true
    console.warn(`Global shortcut registration failed (likely already in use): ${accelerator}`)
  } catch (error) {
    console.error(`Global shortcut registration threw for ${accelerator}:`, error)
  }
  refused.add(accelerator)
  return false
}

function fallBackToDefault(name: HotkeyName, taken: string): void {
  const accelerator = DEFAULT_HOTKEYS[name]
  if (accelerator === taken) return
  if (tryRegisterShortcut(accelerator, ACTIONS[name])) {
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
