import { Switch as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

export const Switch = ({ className, ...props }: ComponentProps<typeof Package.Root>) => (
  <Package.Root
    {...props}
    className={twMerge(
      'peer inline-flex h-5 w-9 shrink-0 items-center rounded-full bg-muted/45 p-0.5 transition-colors',
      'data-[state=checked]:bg-accent disabled:pointer-events-none disabled:opacity-50',
      className,
    )}
  >
    <Package.Thumb className="size-4 rounded-full bg-white shadow-sm transition-transform data-[state=checked]:translate-x-4" />
  </Package.Root>
)
