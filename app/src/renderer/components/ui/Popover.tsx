/*
 * A popover styled over Radix. The portal is exported separately, so the caller decides whether
 * the content leaves its parent.
 */
import { Popover as Package } from 'radix-ui'
import { styled } from './styled'

export const Popover = Package.Root
export const PopoverTrigger = Package.Trigger
export const PopoverPortal = Package.Portal

export const PopoverContent = styled(
  Package.Content,
  'z-1400 origin-(--radix-popover-content-transform-origin) rounded-xl border bg-surface p-4 shadow-lg shadow-black/10 data-[state=closed]:animate-shrink data-[state=open]:animate-grow',
)
