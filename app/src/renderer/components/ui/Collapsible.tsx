import { Collapsible as Package } from 'radix-ui'
import { styled } from './styled'

export const Collapsible = Package.Root
export const CollapsibleTrigger = Package.Trigger

/** With `forceMount` the closed content stays mounted at zero height, and the caller makes it `inert`. */
export const CollapsibleContent = styled(
  Package.Content,
  'overflow-y-clip data-[state=closed]:h-0 data-[state=open]:animate-unfold',
)
