/** What a button in a notice can do. */
export type ToastAction =
  'open-audio-settings' | 'open-api-settings' | 'open-speech-language-menu' | 'open-local-models'

/** One notice on its way from the floating button to the tooltip window, with all its texts in the user's language. */
export interface ToastPayload {
  message: string
  /** Beside it there is one that closes the notice. */
  button?: { action: ToastAction; label: string }
  /** The user can close the notice. */
  isDismissible?: boolean
  dismissLabel?: string
  /** Closing it also cancels the dictation that is being processed. */
  cancelOnDismiss?: boolean
  /** What closing it writes to the window storage, where the floating button sees it. */
  dismissStorageKey?: string
  dismissStorageValue?: string
  /** The notice is taller than its window. */
  isScrollable?: boolean
}

/** Whether there is something in the notice to click on or to scroll. */
export const takesPointer = ({ button, isDismissible, isScrollable }: ToastPayload): boolean =>
  Boolean(button || isDismissible || isScrollable)
