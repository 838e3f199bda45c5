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
 * An icon-only action in a row or toolbar; the icon is its child. It stays focusable when disabled, so that its tooltip can
 * explain why and the focus is not lost while its action runs.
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
