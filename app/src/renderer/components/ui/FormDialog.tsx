import type { FormEvent, ReactNode } from 'react'
import { Button } from './Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog'

interface FormDialogProps {
  open: boolean
  onClose: () => void
  title: string
  description: string
  cancelText: string
  submitText: string
  canSubmit: boolean
  /** The dialog closes afterwards. */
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
  function submit(event: FormEvent) {
    event.preventDefault()
    // The form can still be submitted while it fades out.
    if (!open || !canSubmit) return
    onSubmit()
    onClose()
  }
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <form onSubmit={submit} className="grid gap-4">
          {children}
          <DialogFooter className="mt-1">
            {extraAction && <div className="grid sm:mr-auto">{extraAction}</div>}
            <Button variant="outline" onClick={onClose}>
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
