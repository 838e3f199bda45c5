import { X } from 'lucide-react'
import type { ToastAction, ToastPayload } from '../../shared/toastPayload'

interface TooltipToastProps {
  notice: ToastPayload
  onAction?: (action: ToastAction) => void
  onDismiss?: () => void
}

/** One notice, with padding for its shadow. The window is sized to fit it exactly. */
export const TooltipToast = (props: TooltipToastProps) => (
  <div className="w-fit max-w-full px-2.5 py-2">
    <div className="rounded-xl border border-accent-text/30 bg-surface text-center text-xs text-balance leading-[1.4] tracking-[0.3px] wrap-anywhere whitespace-pre-line text-text shadow-md shadow-black/30">
      <Content {...props} />
    </div>
  </div>
)

/** The message must stay a plain paragraph: measureToast uses it to find the text's actual width. */
function Content({ notice, onAction, onDismiss }: TooltipToastProps) {
  const { message, button, isDismissible, dismissLabel } = notice
  if (button) {
    return (
      <div className="flex min-w-55 flex-col items-center gap-2 px-3.5 py-2.5">
        <p>{message}</p>
        <div className="flex flex-wrap justify-center gap-2 text-[11px] font-medium">
          <button
            type="button"
            onClick={() => onAction?.(button.action)}
            className="app-button rounded-lg bg-accent px-3 py-1.25 text-white hover:bg-accent/85"
          >
            {button.label}
          </button>
          <button
            type="button"
            onClick={onDismiss}
            className="app-button rounded-lg px-2.5 py-1.25 text-muted hover:bg-marked hover:text-text"
          >
            {dismissLabel}
          </button>
        </div>
      </div>
    )
  }
  if (isDismissible) {
    return (
      <div className="flex items-center gap-2 py-2 pr-2 pl-3.5">
        <p>{message}</p>
        <button
          type="button"
          aria-label={dismissLabel}
          title={dismissLabel}
          onClick={onDismiss}
          className="app-button flex size-5.5 shrink-0 items-center justify-center rounded-lg text-muted hover:bg-marked hover:text-text"
        >
          <X className="size-3.5" />
        </button>
      </div>
    )
  }
  return (
    <div className="px-3.5 py-2">
      <p>{message}</p>
    </div>
  )
}
