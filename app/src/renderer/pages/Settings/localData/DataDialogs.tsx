/*
 * Renders the dialogs that stand before a backup, an import and a deletion. The single `dialog`
 * value decides which one is open, so two are never open together. Confirming calls the matching
 * start function from the same hook result, and that function clears `dialog` before the work
 * begins, so no confirm handler here has to close anything.
 */
import { useTranslation } from 'react-i18next'
import { ConfirmDialog } from '../../../components/ui/ConfirmDialog'
import { TypeToConfirmDialog } from '../../../components/ui/TypeToConfirmDialog'
import { BackupDialog } from './BackupDialog'
import type { LocalDataManagement } from './useLocalDataManagement'

/**
 * The props are the whole result of `useLocalDataManagement`, so the caller can spread it in.
 */
export function DataDialogs({ dialog, closeDialog, ...localData }: LocalDataManagement) {
  const { t } = useTranslation('settings', { keyPrefix: 'dataDialogs' })
  return (
    <>
      <BackupDialog
        open={dialog === 'backup'}
        options={localData.backupOptions}
        onChange={localData.setBackupOptions}
        onClose={closeDialog}
        onConfirm={localData.startBackup}
      />
      <ConfirmDialog
        destructive
        open={dialog === 'import'}
        title={t('importTitle')}
        message={t('importMessage')}
        confirmText={t('importConfirm')}
        cancelText={t('importCancel')}
        onClose={closeDialog}
        onConfirm={localData.startImport}
      />
      <TypeToConfirmDialog
        open={dialog === 'delete'}
        title={t('deleteTitle')}
        message={t('deleteMessage')}
        confirmText={t('deleteConfirm')}
        cancelText={t('deleteCancel')}
        onClose={closeDialog}
        onConfirm={localData.startDelete}
      />
    </>
  )
}
