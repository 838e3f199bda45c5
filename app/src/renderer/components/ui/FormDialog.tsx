import { type FormEvent, type ReactNode, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { readError } from '../../../shared/errors'
import type { ClosingOptions } from '../../hooks/useDialog'
import { Button } from './Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog'

export interface FormDialogProps {
  open: boolean
  onClose: (options?: ClosingOptions) => void
  title: string
  description: string
  cancelText: string
  submitText: string
  canSubmit: boolean
  /** The dialog closes afterwards, unless the window storage is full. */
  onSubmit: () => void
  /** An extra button at the start of the footer. */
  extraAction?: ReactNode
  /** The fields. The first one gets the focus. */
  children: ReactNode
}

/** A dialog for adding or editing one item. */
export function FormDialog({
  open,
  onClose,
  title,
  description,
  cancelText,
  submitText,
  canSubmit,
  onSubmit,
  extraAction,
  children,
}: FormDialogProps) {
  const { t } = useTranslation('common')
  const hasTyped = useRef(false)
  const [isStorageFull, setStorageFull] = useState(false)

  function submit(event: FormEvent) {
    event.preventDefault()
    // The form can still be submitted while it fades out.
    if (!open || !canSubmit) return
    try {
      onSubmit()
    } catch (error) {
      if (readError(error).name !== 'QuotaExceededError') throw error
      return setStorageFull(true)
    }
    onClose()
  }
  return (
    // Escape or a click beside the form may be a slip, so what was typed is kept. Cancel discards it.
    <Dialog open={open} onOpenChange={() => onClose({ keepsForm: hasTyped.current })}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <form onSubmit={submit} onInput={() => (hasTyped.current = true)} className="grid gap-4">
          {children}
          {isStorageFull && (
            <p role="alert" className="text-danger-text">
              {t('storageFull')}
            </p>
          )}
          <DialogFooter className="mt-1">
            {extraAction && <div className="grid sm:mr-auto">{extraAction}</div>}
            <Button variant="outline" onClick={() => onClose()}>
              {cancelText}
            </Button>
            <Button type="submit" disabled={!canSubmit}>
              {submitText}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
