/*
 * Asks the user to confirm an action, in an alert dialog whose open state belongs to the caller.
 * Closing is reported through `onClose`, and the confirm button calls `onConfirm` while `open` is
 * true. The component never changes `open` itself, so the dialog stays until the caller passes
 * false.
 */
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './AlertDialog'

export interface Confirmation {
  open: boolean
  /** Called whenever the dialog closes, including after a confirmation. */
  onClose: () => void
  /**
   * Its result is not awaited, so an asynchronous action has to handle its own failure.
   */
  onConfirm: () => void
  title: string
  message: ReactNode
  /**
   * A translated default stands in for null or undefined. An empty string is kept, because `??`
   * does not replace it.
   */
  confirmText?: string
  cancelText?: string
}

interface ConfirmDialogProps extends Confirmation {
  destructive?: boolean
  /** An option under the message, such as a checkbox. */
  children?: ReactNode
}

export function ConfirmDialog({
  open,
  onClose,
  onConfirm,
  title,
  message,
  confirmText,
  cancelText,
  destructive = false,
  children,
}: ConfirmDialogProps) {
  const { t } = useTranslation('common')
  return (
    <AlertDialog open={open} onOpenChange={onClose}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{message}</AlertDialogDescription>
        </AlertDialogHeader>
        {children}
        <AlertDialogFooter>
          <AlertDialogCancel>{cancelText ?? t('cancel')}</AlertDialogCancel>
          {/* The button can still be pressed while the dialog fades out. */}
          <AlertDialogAction variant={destructive ? 'destructive' : 'default'} onClick={() => open && onConfirm()}>
            {confirmText ?? t('confirm')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
