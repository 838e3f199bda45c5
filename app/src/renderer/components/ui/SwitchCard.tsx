import type { ComponentProps, ReactNode } from 'react'
import { Card } from './Card'
import { Switch } from './Switch'

interface SwitchCardProps extends ComponentProps<typeof Switch> {
  id: string
  label: string
  /** A `HelpPopover` beside the label. */
  help?: ReactNode
}

/** The single switch on a page that is otherwise a list. */
export const SwitchCard = ({ label, help, ...props }: SwitchCardProps) => (
  <Card className="flex min-h-13 items-center gap-1.5 px-5 py-3">
    <label htmlFor={props.id} className="font-medium">
      {label}
    </label>
    {help}
    <Switch {...props} className="ml-auto" />
  </Card>
)
