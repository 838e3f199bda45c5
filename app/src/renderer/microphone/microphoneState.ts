/** All that the floating button knows. Each part has one module that writes it; the components only draw it. */
import type { RecordingMode } from '../../shared/recordingState'
import type { ToastPayload } from '../../shared/toastPayload'
import { createStore, type Store } from '../../utils/store'

export interface MicrophoneState {
  // recordingEvents
  isRecording: boolean
  recordingMode: RecordingMode
  /** A recording has just ended, and nobody has said yet what becomes of it. transcriptionNotices ends this when somebody does. */
  isSettling: boolean

  // transcriptionNotices
  isProcessing: boolean
  notice?: ToastPayload

  // pointer, hints
  isHovered: boolean
  hint?: ToastPayload
  /** For a moment after the user has opened a menu, nothing may come up beside it. */
  isQuiet: boolean

  // longPressDrag
  isDragModeOn: boolean
  isDragging: boolean
  /** macOS redraws a window visibly while it lies on two displays. */
  isCrossingDisplays: boolean

  // buttonSettings
  /** Unknown until the main process has answered. */
  isHidden?: boolean
  /** The language that dictations are translated to, or in Local mode spoken in. */
  language?: Language
  languageReminder?: ToastPayload
  isAiPromptEnabled: boolean

  // menus
  isPromptMenuOpen: boolean
  isSubmenuOpen: boolean
}

export interface Language {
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

/** Something becomes of a recording that has ended. */
export const isBusy = ({ isProcessing, isSettling }: MicrophoneState) => isProcessing || isSettling

/** Only the notice about a slow dictation can cancel something. */
export const isSlow = ({ notice }: MicrophoneState) => Boolean(notice?.cancelOnDismiss)

export const isMenuOpen = ({ isPromptMenuOpen, isSubmenuOpen }: MicrophoneState) => isPromptMenuOpen || isSubmenuOpen

/** The one notice beside the button: what happened comes before what is good to know. */
export function visibleNotice(state: MicrophoneState): ToastPayload | undefined {
  if (state.isHidden || state.isQuiet || state.isDragging || isMenuOpen(state)) return undefined
  const reminder = state.isRecording || isBusy(state) ? state.languageReminder : undefined
  return state.notice ?? reminder ?? state.hint
}

/** Calls back with a part of the state, at once and whenever it has changed. */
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
