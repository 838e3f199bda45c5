/** Handlers for a notice's buttons. Both hide the notice. */
import type { ToastAction, ToastPayload } from '../../shared/toastPayload'

const TOOLTIP_ACTION_HANDLERS: Record<ToastAction, () => void> = {
  'open-audio-settings': () => window.desktopAPI.openAudioSettingsPanel(),
  'open-accessibility-settings': () => void window.desktopAPI.openSystemAccessibilitySettings(),
  'open-api-settings': () => window.desktopAPI.openSettingsPanel('/settings?tab=advanced'),
  'open-local-models': () => window.desktopAPI.openSettingsPanel('/settings?tab=advanced'),
  // The floating button's page opens the menu beside the button.
  'open-speech-language-menu': () => window.desktopAPI.openMicrophoneLanguageMenu(),
}

export function runAction(action: ToastAction): void {
  TOOLTIP_ACTION_HANDLERS[action]()
  hide()
}

export function dismiss({ dismissStorageKey, dismissStorageValue = '1', cancelOnDismiss }: ToastPayload): void {
  if (dismissStorageKey) window.localStorage.setItem(dismissStorageKey, dismissStorageValue)
  if (cancelOnDismiss) window.desktopAPI.cancelRecording({ source: 'tooltip-dismiss' })
  hide()
}

const hide = () => window.desktopAPI.setTooltipWindowVisibility(false)
