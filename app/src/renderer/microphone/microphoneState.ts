/** The floating button's state, grouped by the module that writes it. Components only read it. */
import type { RecordingMode } from '../../shared/recordingState'
import type { ToastPayload } from '../../shared/toastPayload'
import { createStore, type Store } from '../../utils/store'

export interface MicrophoneState {
  // recordingEvents
  isRecording: boolean
  recordingMode: RecordingMode
  /** A recording has just stopped and no status has arrived yet. transcriptionNotices clears this at the first status. */
  isSettling: boolean

  // transcriptionNotices
  isProcessing: boolean
  notice?: ToastPayload

  // pointer, hints
  isHovered: boolean
  hint?: ToastPayload
  /** Hints and notices are suppressed briefly after the user opens a menu. */
  isQuiet: boolean

  // longPressDrag
  isDragModeOn: boolean
  isDragging: boolean
  /** macOS redraws a window visibly while it spans two displays. */
  isCrossingDisplays: boolean

  // buttonSettings
  /** Undefined until the main process has reported it. */
  isHidden?: boolean
  /** The translation target, or the spoken language in Local mode. */
  language?: Language
  languageReminder?: ToastPayload
  isAiPromptEnabled: boolean

  // menus
  isPromptMenuOpen: boolean
  isSubmenuOpen: boolean
}

interface Language {
  code: string
  label: string
}

export type MicrophoneStore = Store<MicrophoneState>

export const createMicrophoneStore = (): MicrophoneStore =>
  createStore<MicrophoneState>({
    isRecording: false,
    recordingMode: 'transcription',
    isSettling: false,
    isProcessing: false,
    isHovered: false,
    isQuiet: false,
    isDragModeOn: false,
    isDragging: false,
    isCrossingDisplays: false,
    isAiPromptEnabled: false,
    isPromptMenuOpen: false,
    isSubmenuOpen: false,
  })

/** A stopped recording is being processed, or is about to be. */
export const isBusy = ({ isProcessing, isSettling }: MicrophoneState) => isProcessing || isSettling

/** Only the slow-processing notice cancels on dismissal. */
export const isSlow = ({ notice }: MicrophoneState) => Boolean(notice?.cancelOnDismiss)

export const isMenuOpen = ({ isPromptMenuOpen, isSubmenuOpen }: MicrophoneState) => isPromptMenuOpen || isSubmenuOpen

/** The notice to show. A status notice takes priority over the language reminder, and that over a hint. */
export function visibleNotice(state: MicrophoneState): ToastPayload | undefined {
  if (state.isHidden || state.isQuiet || state.isDragging || isMenuOpen(state)) return undefined
  const reminder = state.isRecording || isBusy(state) ? state.languageReminder : undefined
  return state.notice ?? reminder ?? state.hint
}

/** Calls back with the selected value at once, and again whenever it changes. */
export function watch<Value>(
  store: MicrophoneStore,
  select: (state: MicrophoneState) => Value,
  onChange: (value: Value) => void,
): void {
  let current = select(store.get())
  store.subscribe(() => {
    const next = select(store.get())
    if (Object.is(next, current)) return
    current = next
    onChange(next)
  })
  onChange(current)
}
