/*
 * Drives the sync dialog as a small state machine whose actions call the sync service and then
 * open the next step or close. They all pass through `run`, which keeps isBusy and failure in step
 * with them.
 */
import { useState } from 'react'
import {
  connectThisDevice,
  fetchAccountSyncExists,
  syncNow,
  turnOffSync,
  turnOnSync,
} from '../../../services/sync/desktopSync'
import { errorCode } from '../../../shared/errors'
import { useDialog } from '../../hooks/useDialog'

export type SyncStep = 'consent' | 'recovery-key' | 'connect' | 'reset' | 'turn-off'

export type SyncFlow = ReturnType<typeof useSyncFlow>

/** Which step of the dialog is open, and the actions that lead from one to the next. A failed action leaves its step open. */
export function useSyncFlow() {
  const dialog = useDialog<SyncStep>()
  const [isBusy, setBusy] = useState(false)
  const [failure, setFailure] = useState<string | null>(null)
  const [includeHistory, setIncludeHistory] = useState(true)
  const [recoveryKey, setRecoveryKey] = useState('')

  // Errors end here as a code, or 'generic' without one, so callers can drop the promise. There is
  // no queue: the interface has to hold back a second action while isBusy is set.
  async function run(action: () => Promise<void>) {
    setBusy(true)
    setFailure(null)
    try {
      await action()
    } catch (error) {
      console.warn('[Sync] Action failed', error)
      setFailure(errorCode(error) ?? 'generic')
    } finally {
      setBusy(false)
    }
  }

  function open(step: SyncStep) {
    setFailure(null)
    dialog.open(step)
  }

  function close() {
    setFailure(null)
    setRecoveryKey('')
    dialog.close()
  }

  // The sync is not awaited, so the dialog closes at once and a sync error does not land in
  // `failure`.
  function closeAndSync() {
    close()
    void syncNow()
  }

  return {
    isOpen: dialog.isOpen,
    step: dialog.target,
    isBusy,
    /** The error code of the last action. */
    failure,
    includeHistory,
    setIncludeHistory,
    recoveryKey,
    open,
    close,
    closeAndSync,

    begin: () => run(async () => open((await fetchAccountSyncExists()) ? 'connect' : 'consent')),

    turnOn: () =>
      run(async () => {
        // The key is stored before the step that shows it opens. If turnOnSync throws, neither
        // happens and 'consent' stays.
        setRecoveryKey((await turnOnSync({ includeHistory })).recoveryKey)
        open('recovery-key')
      }),

    connect: (typedKey: string) =>
      run(async () => {
        await connectThisDevice({ recoveryKey: typedKey, includeHistory })
        closeAndSync()
      }),

    reset: () =>
      run(async () => {
        // Consent follows only once the deletion has succeeded; turning on from there makes a new
        // recovery key.
        await turnOffSync({ deleteServerData: true })
        open('consent')
      }),

    turnOff: (deleteServerData: boolean) =>
      run(async () => {
        await turnOffSync({ deleteServerData })
        close()
      }),
  }
}
