import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { Button } from './Button'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './Tooltip'

interface IconButtonProps extends ComponentProps<typeof Button> {
  /** Both its accessible name and its tooltip. */
  label: string
  tooltipSide?: ComponentProps<typeof TooltipContent>['side']
}

/** A row's or a toolbar's action that shows only an icon, which is its child. */
export const IconButton = ({ label, tooltipSide, variant = 'ghost', className, ...props }: IconButtonProps) => (
  <TooltipProvider delayDuration={300} disableHoverableContent>
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          aria-label={label}
          variant={variant}
          size="icon"
          {...props}
          className={twMerge('size-8', variant === 'ghost' && 'text-muted hover:text-text', className)}
        />
      </TooltipTrigger>
      <TooltipContent side={tooltipSide}>{label}</TooltipContent>
    </Tooltip>
  </TooltipProvider>
)
