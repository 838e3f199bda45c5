/*
 * Holds the state behind the local data section and its dialogs. `openDialog` picks a dialog, its
 * confirm button calls a start function, and `run` closes the dialog, clears the old status, does
 * the work and stores the result. A result that arrives after the page has gone is shown as a
 * toast instead.
 */
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import type { BackupOptions } from '../../../../shared/appData'
import { deleteLocalData, exportBackup, importBackup, type StorageStatus } from './operations'

type Operation = 'backup' | 'import' | 'delete'

/**
 * Derived from the hook, so the components' props follow its return value.
 */
export type LocalDataManagement = ReturnType<typeof useLocalDataManagement>

/** One operation runs at a time, and each has a dialog that comes first. */
export function useLocalDataManagement() {
  const { t } = useTranslation('settings', { keyPrefix: 'dataDialogs.status' })
  const [dialog, setDialog] = useState<Operation>()
  const [running, setRunning] = useState<Operation>()
  const [status, setStatus] = useState<StorageStatus>()
  const [backupOptions, setBackupOptions] = useState<BackupOptions>({
    categories: ['ai_brain', 'vocabulary', 'settings'],
    includeAudio: false,
  })
  const isShown = useRef(true)
  useEffect(() => {
    // Set again here because React's Strict Mode runs the cleanup once and then the effect anew.
    // The ref would otherwise stay false on a mounted page.
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  async function run(operation: Operation, work: () => Promise<StorageStatus | undefined>): Promise<void> {
    if (running) return
    setDialog(undefined)
    setStatus(undefined)
    setRunning(operation)
    const result = await work().catch((error): StorageStatus => {
      console.error(`Local data: the ${operation} failed:`, error)
      // The key is built from the operation, so "import" gives `importFailed`. A new operation
      // needs such a text.
      return { severity: 'error', message: t(`${operation}Failed`) }
    })
    setRunning(undefined)
    setStatus(result)
    // A cancelled operation has no result and stays silent here too.
    if (result && !isShown.current) toast[result.severity](result.message, { description: result.details })
  }

  return {
    dialog,
    running,
    status,
    backupOptions,
    setBackupOptions,
    openDialog: (operation: Operation) => void (running || setDialog(operation)),
    closeDialog: () => setDialog(undefined),
    startBackup: () => run('backup', () => exportBackup(t, backupOptions)),
    startImport: () => run('import', () => importBackup(t)),
    startDelete: () => run('delete', () => deleteLocalData(t)),
  }
}
