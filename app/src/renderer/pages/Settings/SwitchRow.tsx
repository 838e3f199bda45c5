import type { ComponentProps } from 'react'
import { SettingsRow } from '../../components/ui/SettingsRow'
import { Switch } from '../../components/ui/Switch'

interface SwitchRowProps extends Pick<ComponentProps<typeof SettingsRow>, 'label' | 'description' | 'children'> {
  id: string
  /** Undefined while the value is being read: the switch would otherwise slide into place. */
  checked: boolean | undefined
  onChange: (checked: boolean) => void
  disabled?: boolean
}

/** Its children are further controls, in front of the switch. */
export const SwitchRow = ({ id, checked, onChange, disabled, children, ...texts }: SwitchRowProps) => (
  <SettingsRow {...texts} htmlFor={id} className={disabled ? 'pointer-events-none [&_label]:opacity-50' : undefined}>
    {children}
    {checked === undefined ? (
      <span className="h-5 w-9" />
    ) : (
      <Switch id={id} checked={checked} onCheckedChange={onChange} disabled={disabled} />
    )}
  </SettingsRow>
)
