/*
 * Offers the deletion of the account behind a dialog in which a fixed word has to be typed. The
 * section holds whether the dialog is open, while the dialog holds the typed text, the progress
 * and the error. A confirmed deletion goes to `deleteAccountAndLocalData`, which reports success
 * or leftovers itself, so only a rejection is shown in the dialog. Before deleting, the user can
 * switch to the backup dialog instead.
 */
import { useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { readError } from '../../../../shared/errors'
import { Alert } from '../../../components/ui/Alert'
import { Button } from '../../../components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../../components/ui/Dialog'
import { Input } from '../../../components/ui/Input'
import { Label } from '../../../components/ui/Label'
import { SettingsSection } from '../../../components/ui/SettingsSection'
import { deleteAccountAndLocalData } from './deleteAccountAndLocalData'

/**
 * Both shown and compared as it stands, so it is the same word in every language. The texts around
 * it are translated.
 */
const CONFIRMATION = 'DELETE'

interface DangerZoneProps {
  /** A backup, import or wipe is running. */
  isBusy: boolean
  /**
   * Called once the dialog has been told to close. The account panel answers by opening the backup
   * dialog.
   */
  onRequestDataExport: () => void
}

export function DangerZoneSection(props: DangerZoneProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'account.overview' })
  const [isDialogOpen, setDialogOpen] = useState(false)
  return (
    <div className="[&_h2]:text-danger-text">
      <SettingsSection title={t('dangerZone')} className="flex-row items-center gap-6 border-danger/40 py-4">
        <p className="grow text-[0.8125rem] text-muted">{t('deleteWarning')}</p>
        <Button
          variant="outline"
          size="sm"
          className="border-danger/40 text-danger-text"
          onClick={() => setDialogOpen(true)}
        >
          {t('deleteAccount')}
        </Button>
      </SettingsSection>
      <DeleteAccountDialog {...props} open={isDialogOpen} onClose={() => setDialogOpen(false)} />
    </div>
  )
}

/**
 * Stays mounted while closed, so its state would survive until the next opening. That is why
 * `close` resets the fields by hand.
 */
function DeleteAccountDialog({
  open,
  onClose,
  isBusy,
  onRequestDataExport,
}: DangerZoneProps & { open: boolean; onClose: () => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account.dialogs.delete' })
  const id = useId()
  const input = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState('')
  const [isDeleting, setDeleting] = useState(false)
  const [error, setError] = useState('')

  function close() {
    // Escape and clicks outside also end up here through `onOpenChange`. Ignoring them keeps the
    // dialog open during a deletion, so that an error still has a place to appear.
    if (isDeleting) return
    setTyped('')
    setError('')
    onClose()
  }

  // Exact comparison, without trimming: `DELETE ` with a trailing space does not count. The button
  // and the Enter key share this value, so neither can start a second deletion or one during a
  // backup.
  const canDelete = typed === CONFIRMATION && !isDeleting && !isBusy

  async function confirm() {
    setError('')
    setDeleting(true)
    try {
      await deleteAccountAndLocalData()
    } catch (failure) {
      console.error('Delete account error:', failure)
      // The general text comes first and the cause on a line of its own, which the alert keeps
      // through `whitespace-pre-line`. An empty cause is filtered out, leaving no blank line. The
      // typed word is kept, so a retry takes one click.
      setError([t('failed'), readError(failure).message].filter(Boolean).join('\n'))
    }
    // Reached after success and failure alike, since the catch does not rethrow. Without it the
    // dialog could not be closed after an error.
    setDeleting(false)
  }

  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent
        onOpenAutoFocus={(event) => {
          // Replaces the dialog's own choice of first focus, so that typing goes straight into the
          // confirmation field.
          event.preventDefault()
          input.current?.focus()
        }}
      >
        <DialogHeader>
          <DialogTitle>{t('title')}</DialogTitle>
          <DialogDescription>
            <strong className="font-semibold text-text">{t('cannotUndo')}</strong> {t('mainDescription')}
          </DialogDescription>
        </DialogHeader>
        <div className="grid justify-items-start gap-3 rounded-xl bg-marked p-4 text-[0.8125rem]">
          <p>
            {t('backupHelp')} <strong className="font-semibold">{t('storagePath')}</strong> {t('backupHelpEnd')}
          </p>
          <Button
            variant="outline"
            size="sm"
            disabled={isDeleting || isBusy}
            onClick={() => {
              // The backup's result appears on the page, and must be seen before the account is deleted.
              close()
              onRequestDataExport()
            }}
          >
            {t('openDownloadOptions')}
          </Button>
        </div>
        <div className="grid gap-2">
          <Label htmlFor={id}>
            <span>
              {t('typeToConfirm')} <strong className="font-semibold">{CONFIRMATION}</strong>
              {t('typeToConfirmEnd')}
            </span>
          </Label>
          <Input
            ref={input}
            id={id}
            autoComplete="off"
            spellCheck={false}
            className="font-mono"
            placeholder={CONFIRMATION}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            onKeyDown={(event) => {
              // The field is not in a form, so Enter would do nothing by itself. `confirm` handles
              // its own errors, which is why its promise can be dropped.
              if (event.key === 'Enter' && canDelete) void confirm()
            }}
          />
        </div>
        {error && (
          <Alert variant="destructive" className="whitespace-pre-line">
            {error}
          </Alert>
        )}
        <DialogFooter>
          <Button variant="outline" disabled={isDeleting} onClick={close}>
            {t('cancel')}
          </Button>
          <Button variant="destructive" disabled={!canDelete} onClick={confirm}>
            {t(isDeleting ? 'deleting' : 'deleteAccount')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
