/** Handlers for a notice's buttons. Both hide the notice. */
import type { ToastAction, ToastPayload } from '../../shared/toastPayload'
import { REMEDIES } from '../remedies'

export function runAction(action: ToastAction): void {
  // Runs before the hiding, so a handler that throws at once leaves the notice on screen.
  REMEDIES[action]()
  hide()
}

export function dismiss({ dismissStorageKey, dismissStorageValue = '1', cancelOnDismiss }: ToastPayload): void {
  // A notice without a key leaves no record; '1' is stored only when the value is undefined.
  if (dismissStorageKey) window.localStorage.setItem(dismissStorageKey, dismissStorageValue)
  if (cancelOnDismiss) window.desktopAPI.cancelRecording({ source: 'tooltip-dismiss' })
  hide()
}

const hide = () => window.desktopAPI.setTooltipWindowVisibility(false)
