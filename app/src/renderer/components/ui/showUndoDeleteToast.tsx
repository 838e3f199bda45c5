import { toast } from 'sonner'
import type { Leave, Removal, RowKey } from '../../hooks/useRowExit'

const TOAST_MS = 4000
/** Hovering pauses a toast, but the deletion must not wait forever. */
const HOLD_MS = 60_000

/** Hides a row and offers an undo. The deletion is committed when the toast closes. */
export function showUndoDeleteToast<Key extends RowKey>(
  leave: Leave<Key>,
  key: Key,
  commit: () => unknown,
  { message, undoLabel }: { message: string; undoLabel: string },
): Removal {
  const id = `row-undo-${key}`
  const dismissAndCommit = () => {
    toast.dismiss(id)
    return commit()
  }
  const removal = leave(key, dismissAndCommit, { holdMs: HOLD_MS })
  toast(<UndoToastMessage message={message} />, {
    id,
    duration: TOAST_MS,
    action: { label: undoLabel, onClick: removal.cancel },
    onAutoClose: removal.flush,
    onDismiss: removal.flush,
  })
  return removal
}

const UndoToastMessage = ({ message }: { message: string }) => (
  <>
    {message}
    <span className="app-countdown" style={{ animationDuration: `${TOAST_MS}ms` }} />
  </>
)
