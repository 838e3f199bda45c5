import { X } from 'lucide-react'
import type { ToastPayload } from '../../shared/toastPayload'

interface TooltipToastProps {
  notice: ToastPayload
  onAction?: () => void
  onDismiss?: () => void
}

/** One notice with the room for its shadow. Its window is exactly as large. */
export const TooltipToast = ({ notice, onAction, onDismiss }: TooltipToastProps) => (
  <div className="w-fit max-w-full px-2.5 py-2">
    <div className="rounded-xl border border-accent-text/30 bg-surface text-center text-xs text-balance leading-[1.4] tracking-[0.3px] wrap-anywhere whitespace-pre-line text-text shadow-md shadow-black/30">
      {notice.action ? (
        <Actionable {...{ notice, onAction, onDismiss }} />
      ) : notice.isDismissible ? (
        <div className="flex items-center gap-2 py-2 pr-2 pl-3.5">
          <p>{notice.message}</p>
          <button
            type="button"
            aria-label={notice.dismissLabel}
            onClick={onDismiss}
            className="app-button flex size-5.5 shrink-0 items-center justify-center rounded-lg text-muted hover:bg-marked hover:text-text"
          >
            <X className="size-3.5" />
          </button>
        </div>
      ) : (
        <div className="px-3.5 py-2">
          <p>{notice.message}</p>
        </div>
      )}
    </div>
  </div>
)

const Actionable = ({ notice, onAction, onDismiss }: TooltipToastProps) => (
  <div className="flex min-w-55 flex-col items-center gap-2 px-3.5 py-2.5">
    <p>{notice.message}</p>
    <div className="flex flex-wrap justify-center gap-2 text-[11px] font-medium">
      <button
        type="button"
        onClick={onAction}
        className="app-button rounded-lg bg-accent px-3 py-1.25 text-white hover:bg-accent/85"
      >
        {notice.actionLabel}
      </button>
      <button
        type="button"
        onClick={onDismiss}
        className="app-button rounded-lg px-2.5 py-1.25 text-muted hover:bg-marked hover:text-text"
      >
        {notice.dismissLabel}
      </button>
    </div>
  </div>
)
