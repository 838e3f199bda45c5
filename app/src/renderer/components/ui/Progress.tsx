/*
 * A progress bar that slides a full-width indicator inside a clipped track.
 */
import { Progress as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

interface ProgressProps extends ComponentProps<typeof Package.Root> {
  /** A percentage, or null for indeterminate progress. */
  value: number | null
  indicatorClassName?: string
}

/**
 * The shift is the value minus 100: 30 gives -70%, which leaves 30% visible. Null counts as 100,
 * so an indeterminate bar is full and pulses. Values are not clamped here.
 */
export const Progress = ({ className, indicatorClassName, value, ...props }: ProgressProps) => (
  <Package.Root
    {...props}
    value={value}
    className={twMerge('h-1.5 w-full overflow-hidden rounded-full bg-line', className)}
  >
    <Package.Indicator
      className={twMerge(
        'size-full rounded-full bg-accent transition-transform duration-200 data-[state=indeterminate]:animate-pulse',
        indicatorClassName,
      )}
      style={{ transform: `translateX(${(value ?? 100) - 100}%)` }}
    />
  </Package.Root>
)
