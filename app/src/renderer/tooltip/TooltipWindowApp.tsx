import { useSyncExternalStore } from 'react'
import type { ToastPayload } from '../../shared/toastPayload'
import type { Store } from '../../utils/store'
import { dismiss, runAction } from './noticeActions'
import { TooltipToast } from './TooltipToast'

/** The whole tooltip window: the last notice that the floating button has sent. */
export function TooltipWindowApp({ store }: { store: Store<{ notice?: ToastPayload }> }) {
  const { notice } = useSyncExternalStore(store.subscribe, store.get)
  return (
    notice && (
      // A scroll bar would take room from the notice, which then breaks its lines anew and no longer fits.
      <div className="custom-scrollbar flex h-dvh justify-center overflow-y-auto">
        <TooltipToast notice={notice} onAction={runAction} onDismiss={() => dismiss(notice)} />
      </div>
    )
  )
}
