import { useRef, useState } from 'react'
import { Trans, useTranslation } from 'react-i18next'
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
import type { Confirmation } from './ConfirmDialog'
import { Input } from './Input'
import { Label } from './Label'

/** Requires the user to type a word before a destructive action. Pass `requiredText` in upper case. */
export function TypeToConfirmDialog({
  open,
  onClose,
  onConfirm,
  title,
  message,
  confirmText,
  cancelText,
  requiredText = 'DELETE',
}: Confirmation & { requiredText?: string }) {
  const { t } = useTranslation('common')
  const input = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState('')
  if (!open && typed) setTyped('')
  const isConfirmed = typed.trim().toUpperCase() === requiredText

  return (
    <AlertDialog open={open} onOpenChange={onClose}>
      <AlertDialogContent
        onOpenAutoFocus={(event) => {
          event.preventDefault()
          input.current?.focus()
        }}
      >
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{message}</AlertDialogDescription>
        </AlertDialogHeader>
        <div className="grid gap-2">
          <Label htmlFor="confirm-input">
            <Trans
              t={t}
              i18nKey="typeToConfirm"
              values={{ text: requiredText }}
              components={{ code: <code className="rounded-sm bg-marked px-1.5 py-0.5" /> }}
            />
          </Label>
          <Input
            ref={input}
            id="confirm-input"
            autoComplete="off"
            spellCheck={false}
            className="font-mono"
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== 'Enter' || !isConfirmed) return
              event.preventDefault()
              onConfirm()
            }}
          />
        </div>
        <AlertDialogFooter>
          <AlertDialogCancel>{cancelText ?? t('cancel')}</AlertDialogCancel>
          <AlertDialogAction variant="destructive" disabled={!isConfirmed} onClick={() => onConfirm()}>
            {confirmText ?? t('delete')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
