import { Slider as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

/** The label goes on the thumb, which is the focusable element. */
export const Slider = ({ className, 'aria-label': label, ...props }: ComponentProps<typeof Package.Root>) => (
  <Package.Root
    {...props}
    className={twMerge(
      'relative flex h-5 w-full touch-none items-center select-none data-disabled:opacity-50',
      className,
    )}
  >
    <Package.Track className="relative h-1.5 grow overflow-hidden rounded-full bg-line">
      <Package.Range className="absolute h-full bg-accent" />
    </Package.Track>
    <Package.Thumb
      aria-label={label}
      className="block size-4 rounded-full border-2 border-accent bg-white shadow-sm transition-transform hover:scale-110"
    />
  </Package.Root>
)
