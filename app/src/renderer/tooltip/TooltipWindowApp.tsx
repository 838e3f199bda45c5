import { useSyncExternalStore } from 'react'
import type { ToastPayload } from '../../shared/toastPayload'
import type { Store } from '../../utils/store'
import { dismiss, runAction } from './noticeActions'
import { TooltipToast } from './TooltipToast'

/** The tooltip window's content: the last notice sent by the floating button. */
export function TooltipWindowApp({ store }: { store: Store<{ notice?: ToastPayload }> }) {
  const { notice } = useSyncExternalStore(store.subscribe, store.get)
  return (
    notice && (
      // A visible scroll bar would narrow the notice, which would then wrap differently and no longer fit.
      <div role="alert" className="custom-scrollbar flex h-dvh justify-center overflow-y-auto">
        <TooltipToast notice={notice} onAction={runAction} onDismiss={() => dismiss(notice)} />
      </div>
    )
  )
}
