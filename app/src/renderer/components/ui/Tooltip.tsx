import { Tooltip as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

export const TooltipProvider = Package.Provider
export const Tooltip = Package.Root

/** A closing dialog returns the focus to its button. The tooltip would open and stay, although the pointer is elsewhere. */
export const TooltipTrigger = ({ onFocus, ...props }: ComponentProps<typeof Package.Trigger>) => (
  <Package.Trigger
    {...props}
    onFocus={(event) => {
      onFocus?.(event)
      if (!event.currentTarget.matches(':focus-visible')) event.preventDefault()
    }}
  />
)

export const TooltipContent = ({ className, ...props }: ComponentProps<typeof Package.Content>) => (
  <Package.Portal>
    <Package.Content
      sideOffset={6}
      collisionPadding={8}
      {...props}
      className={twMerge(
        'z-2000 max-w-72 rounded-md bg-text px-2.5 py-1.5 text-xs text-balance text-canvas',
        'data-[state=closed]:animate-fade-out data-[state=delayed-open]:animate-fade-in',
        className,
      )}
    />
  </Package.Portal>
)
