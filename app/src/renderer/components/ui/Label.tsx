/*
 * A form label that dims when a preceding `peer` control is disabled.
 */
import { Label as Package } from 'radix-ui'
import { styled } from './styled'

export const Label = styled(
  Package.Root,
  'text-[0.8125rem] font-medium select-none peer-disabled:cursor-not-allowed peer-disabled:opacity-50',
)
