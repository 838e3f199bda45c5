import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { Button } from './Button'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './Tooltip'

interface IconButtonProps extends ComponentProps<typeof Button> {
  /** Its accessible name, and its tooltip unless one is given. */
  label: string
  tooltip?: string
  tooltipSide?: ComponentProps<typeof TooltipContent>['side']
}

/**
 * A row's or a toolbar's action that shows only an icon, which is its child. A disabled one stays reachable: its tooltip can
 * say why, and it keeps the keyboard focus while its action runs.
 */
export const IconButton = ({
  label,
  tooltip = label,
  tooltipSide,
  variant = 'ghost',
  disabled,
  onClick,
  className,
  ...props
}: IconButtonProps) => (
  <TooltipProvider delayDuration={300} disableHoverableContent>
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          aria-label={label}
          aria-disabled={disabled || undefined}
          variant={variant}
          size="icon"
          {...props}
          onClick={disabled ? undefined : onClick}
          className={twMerge(
            'size-8 aria-disabled:bg-transparent aria-disabled:text-muted/40',
            variant === 'ghost' && 'text-muted hover:text-text',
            className,
          )}
        />
      </TooltipTrigger>
      <TooltipContent side={tooltipSide}>{tooltip}</TooltipContent>
    </Tooltip>
  </TooltipProvider>
)
