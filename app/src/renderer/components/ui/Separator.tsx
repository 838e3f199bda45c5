/*
 * A one-pixel line that fills the width, or stretches to the row's height when vertical.
 */
import { Separator as Package } from 'radix-ui'
import { styled } from './styled'

export const Separator = styled(
  Package.Root,
  'shrink-0 bg-line data-[orientation=horizontal]:h-px data-[orientation=horizontal]:w-full data-[orientation=vertical]:w-px data-[orientation=vertical]:self-stretch',
)
