/** Hints beside the button: how to dictate when it is hovered, and a cue to speak during a prompt recording. */
import i18next from 'i18next'
import { getEnableDoubleTapDictation } from '../../services/settings/doubleTapSettings'
import { getWorkingHotkey } from '../../services/settings/hotkeySettings'
import { isWindows } from '../../shared/operatingSystem'
import type { ToastPayload } from '../../shared/toastPayload'
import { hotkeyText } from '../i18n/hotkeyText'
import { isMenuOpen, type MicrophoneState, type MicrophoneStore, watch } from './microphoneState'
import { createTimer } from './timer'

const HINT_AFTER_MS = 1000
const INSTRUCTION_MS = 3500
const QUIET_MS = 1000
/** Set when the user dismisses the prompt hint, which then stays hidden until the application restarts. */
const PROMPT_HINT_DISMISSED_KEY = 'vudedir_prompt_hint_dismissed'

type Hint = 'how-to-start' | 'how-to-stop' | 'prompt'

/**
 * Hovering takes precedence: during a prompt recording, a hovered button explains how to stop
 * instead of showing the prompt cue.
 */
function dueHint(state: MicrophoneState): Hint | undefined {
  if (state.isHidden || state.isDragging || isMenuOpen(state)) return undefined
  if (state.isHovered) return state.isRecording ? 'how-to-stop' : 'how-to-start'
  return state.isRecording && state.recordingMode === 'prompt' ? 'prompt' : undefined
}

export function offerHints(store: MicrophoneStore): void {
  const timer = createTimer()
  const end = () => store.set({ hint: undefined })

  // Local storage outlives the application, so the dismissal has to be cleared when the page
  // loads.
  window.localStorage.removeItem(PROMPT_HINT_DISMISSED_KEY)
  window.addEventListener('storage', ({ key }) => {
    // Ends the hint only if the prompt cue is due, so that a dismissal does not cut short an
    // instruction.
    if (key === PROMPT_HINT_DISMISSED_KEY && dueHint(store.get()) === 'prompt') end()
  })

  async function show(due: Hint): Promise<void> {
    const hint = due === 'prompt' ? promptHint() : { message: await instruction(due === 'how-to-stop') }
    // The pointer may have left while the instruction was being prepared. Without this check a
    // hint that is no longer due would still appear.
    if (dueHint(store.get()) !== due) return
    store.set({ hint })
    // The prompt cue gets no timer and stays until it is dismissed or no longer due.
    if (due !== 'prompt') timer.start(INSTRUCTION_MS, end)
  }

  // Runs when the due hint changes. If the pointer arrives at 0 ms and stays, the instruction
  // appears at about 1000 ms and goes at about 4500 ms. Stopping the timer first keeps the
  // previous hint's timer from acting on the new one.
  watch(store, dueHint, (due) => {
    timer.stop()
    if (store.get().hint) end()
    if (due) timer.start(HINT_AFTER_MS, () => void show(due))
  })
}

/** Opening a menu hides the current hint or notice and briefly suppresses new ones. */
export function createQuiet(store: MicrophoneStore): () => void {
  const timer = createTimer()
  return () => {
    // The hint is cleared but a notice stays in the state, so it can return after the quiet
    // period. That period bridges the time until the menu is reported as open.
    store.set({ isQuiet: true, hint: undefined })
    timer.start(QUIET_MS, () => store.set({ isQuiet: false }))
  }
}

function promptHint(): ToastPayload | undefined {
  if (window.localStorage.getItem(PROMPT_HINT_DISMISSED_KEY)) return undefined
  return {
    message: i18next.t('promptDropdown:floatingButton.dictatePrompt'),
    isDismissible: true,
    dismissStorageKey: PROMPT_HINT_DISMISSED_KEY,
  }
}

async function instruction(isRecording: boolean): Promise<string> {
  // Falls back to "this button" if there is no working hotkey to name.
  const hotkey = hotkeyText(await getWorkingHotkey('recordHotkey')) || i18next.t('promptDropdown:hover.thisButton')
  // The platform is tested first, so the double-tap setting is read only on Windows.
  const canDoubleTap = isWindows && (await getEnableDoubleTapDictation())
  const shortcut = canDoubleTap
    ? i18next.t('promptDropdown:hover.doubleTapOrShortcut', { hotkey })
    : i18next.t('promptDropdown:hover.shortcut', { hotkey })
  if (isRecording) return i18next.t('promptDropdown:hover.stopAndPaste', { shortcut })
  const start = i18next.t('promptDropdown:hover.startDictation', { shortcut })
  // Only the starting instruction has this second line about moving the button.
  return `${start}\n${i18next.t('promptDropdown:hover.move')}`
}
