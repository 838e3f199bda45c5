/** What a button in a notice can do. */
export type ToastAction =
  | 'open-audio-settings'
  | 'open-accessibility-settings'
  | 'open-api-settings'
  | 'open-openai-billing'
  | 'open-gemini-billing'
  | 'open-service-modes'
  | 'open-sign-in'
  | 'open-speech-language-menu'
  | 'open-local-models'

/** A notice sent from the floating button to the tooltip window, with all its texts already translated. */
export interface ToastPayload {
  message: string
  /** Shown next to a button that closes the notice. */
  button?: { action: ToastAction; label: string }
  /** The user can close the notice. */
  isDismissible?: boolean
  dismissLabel?: string
  /** Closing it also cancels the dictation that is being processed. */
  cancelOnDismiss?: boolean
  /** Written to window storage when the notice is closed, so that the floating button notices. */
  dismissStorageKey?: string
  dismissStorageValue?: string
  /** The notice is taller than its window. */
  isScrollable?: boolean
}

/** Whether there is something in the notice to click on or to scroll. */
export const takesPointer = ({ button, isDismissible, isScrollable }: ToastPayload): boolean =>
  Boolean(button || isDismissible || isScrollable)
