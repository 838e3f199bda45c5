import { type ChangeEvent, type ReactNode, useId } from 'react'
import { Input } from './Input'
import { Label } from './Label'
import { Textarea } from './Textarea'

interface TextFieldProps {
  label: string
  value: string
  onChange: (value: string) => void
  placeholder?: string
  /** Makes it a text area of this height. */
  rows?: number
  maxLength?: number
  hint?: ReactNode
  /** Why the value cannot be saved. */
  error?: string
  /** What saving the value would also do. Pass an empty text while it does nothing else, so that a later notice is read out. */
  notice?: string
}

/** A labelled field with its hint and error. */
export function TextField({ label, onChange, rows, hint, error, notice, ...props }: TextFieldProps) {
  const id = useId()
  const hasNote = Boolean(hint || error)
  const field = {
    ...props,
    id,
    'aria-invalid': Boolean(error),
    'aria-describedby': hasNote ? `${id}-note` : undefined,
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => onChange(event.target.value),
  }
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      {rows ? <Textarea rows={rows} {...field} /> : <Input autoComplete="off" {...field} />}
      {hasNote && (
        <p id={`${id}-note`} className="flex justify-between gap-3 text-xs text-muted">
          {hint && <span>{hint}</span>}
          {error && (
            <span role="alert" className="font-medium text-danger-text">
              {error}
            </span>
          )}
        </p>
      )}
      {notice !== undefined && (
        <p role="status" className="text-xs text-warning-text empty:-mt-1.5">
          {notice}
        </p>
      )}
    </div>
  )
}
