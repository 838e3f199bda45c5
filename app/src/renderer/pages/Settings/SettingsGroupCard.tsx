import type { ComponentProps } from 'react'
import { SettingsSection } from '../../components/ui/SettingsSection'

/** A section whose rows are separated by dividers. */
export const SettingsGroupCard = (props: Omit<ComponentProps<typeof SettingsSection>, 'className'>) => (
  <SettingsSection {...props} className="gap-0 divide-y py-0 *:py-4" />
)
