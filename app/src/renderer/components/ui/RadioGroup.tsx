/*
 * Radio buttons built on Radix, stacked in a grid with a gap. An item has to be rendered inside a
 * `RadioGroup`, which holds the selection.
 */
import { RadioGroup as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { styled } from './styled'

export const RadioGroup = styled(Package.Root, 'grid gap-3')

/**
 * The white dot is mounted while the item is selected, and the grid centres it.
 */
export const RadioGroupItem = ({ className, ...props }: ComponentProps<typeof Package.Item>) => (
  <Package.Item
    {...props}
    className={twMerge(
      'peer grid size-4 shrink-0 place-content-center rounded-full border border-muted/60 bg-surface transition-colors hover:border-accent',
      'data-[state=checked]:border-accent data-[state=checked]:bg-accent disabled:pointer-events-none disabled:opacity-50',
      className,
    )}
  >
    <Package.Indicator className="size-1.5 rounded-full bg-white" />
  </Package.Item>
)
