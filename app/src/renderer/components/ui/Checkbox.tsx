/*
 * A checkbox built on Radix, which draws the tick while the box is checked or indeterminate.
 */
import { Check } from 'lucide-react'
import { Checkbox as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

/**
 * The `peer` class lets a sibling placed after it, such as a label, react to its disabled state.
 * `className` is merged last, so it wins a conflict.
 */
export const Checkbox = ({ className, ...props }: ComponentProps<typeof Package.Root>) => (
  <Package.Root
    {...props}
    className={twMerge(
      'peer size-4 shrink-0 rounded-[0.3rem] border border-muted/60 bg-surface text-white transition-colors hover:border-accent',
      'aria-invalid:border-danger data-[state=checked]:border-accent data-[state=checked]:bg-accent',
      'disabled:pointer-events-none disabled:opacity-50',
      className,
    )}
  >
    <Package.Indicator className="grid place-content-center">
      <Check className="size-3" strokeWidth={3.5} />
    </Package.Indicator>
  </Package.Root>
)
