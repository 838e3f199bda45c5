/*
 * Renders a small inline label in one of five colour variants.
 */
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

const variants = {
  default: 'bg-accent/12 text-accent-text',
  secondary: 'bg-marked text-muted',
  destructive: 'bg-danger/12 text-danger-text',
  success: 'bg-success-text/12 text-success-text',
  warning: 'bg-warning-text/12 text-warning-text',
}

interface BadgeProps extends ComponentProps<'span'> {
  variant?: keyof typeof variants
}

/**
 * Classes merge in the order base, variant, caller, so a conflicting class from the caller wins.
 * The other props go straight to the `span`.
 */
export const Badge = ({ variant = 'default', className, ...props }: BadgeProps) => (
  <span
    {...props}
    className={twMerge(
      'inline-flex w-fit shrink-0 items-center gap-1 rounded-md px-2 py-0.5 text-xs font-medium whitespace-nowrap [&_svg]:size-3 [&_svg]:shrink-0',
      variants[variant],
      className,
    )}
  />
)
