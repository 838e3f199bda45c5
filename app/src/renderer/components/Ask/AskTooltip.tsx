import type { ComponentProps, ReactElement } from 'react'
import { twMerge } from 'tailwind-merge'
import { Button } from '../ui/Button'
import { Tooltip, TooltipContent, TooltipTrigger } from '../ui/Tooltip'
import './AskTooltip.css'

interface AskTooltipProps {
  label: string
  side?: 'top' | 'bottom' | 'left'
  children: ReactElement
}

/** A hint cannot leave the small window, so it lines up with its control's right edge and wraps early. */
export const AskTooltip = ({ label, side = 'top', children }: AskTooltipProps) => (
  <Tooltip>
    <TooltipTrigger asChild>{children}</TooltipTrigger>
    <TooltipContent
      side={side}
      align={side === 'left' ? 'center' : 'end'}
      sideOffset={8}
      collisionPadding={6}
      className="max-w-60 py-1"
    >
      {label}
    </TooltipContent>
  </Tooltip>
)

type AskIconButtonProps = ComponentProps<typeof Button> & Pick<AskTooltipProps, 'label' | 'side'> & { hint?: string }

/** `label` is the accessible name, and also the hint unless that says more. */
export const AskIconButton = ({ label, hint = label, side, className, ...props }: AskIconButtonProps) => (
  <AskTooltip label={hint} side={side}>
    <Button
      aria-label={label}
      variant="ghost"
      size="icon"
      {...props}
      className={twMerge('size-7 rounded-md', !props.variant && 'text-muted hover:text-text', className)}
    />
  </AskTooltip>
)
