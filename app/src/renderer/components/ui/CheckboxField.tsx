import { type ReactNode, useId } from 'react'
import { Checkbox } from './Checkbox'
import { Label } from './Label'

interface CheckboxFieldProps {
  checked: boolean
  onChange: (checked: boolean) => void
  autoFocus?: boolean
  /** The label. */
  children: ReactNode
}

/** A checkbox beside its label, which may run over several lines. */
export function CheckboxField({ children, onChange, ...props }: CheckboxFieldProps) {
  const id = useId()
  return (
    <div className="flex gap-2.5">
      <Checkbox id={id} className="mt-0.5" {...props} onCheckedChange={(next) => onChange(next === true)} />
      <Label htmlFor={id} className="leading-5 font-normal">
        {children}
      </Label>
    </div>
  )
}
