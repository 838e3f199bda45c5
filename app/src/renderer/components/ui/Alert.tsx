/*
 * Renders a bordered message box with the `alert` role in one of four colour variants, plus styled
 * blocks for its title and text.
 */
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { styled } from './styled'

const variants = {
  default: 'border-line',
  destructive: 'border-danger/40 text-danger-text',
  success: 'border-success-text/35 text-success-text',
  warning: 'border-warning-text/35 text-warning-text',
}

interface AlertProps extends ComponentProps<'div'> {
  variant?: keyof typeof variants
}

/** An icon that is a direct child is placed at the top left. */
export const Alert = ({ variant = 'default', className, ...props }: AlertProps) => (
  <div
    role="alert"
    {...props}
    className={twMerge(
      'relative w-full rounded-xl border bg-surface px-4 py-3 [&>svg]:absolute [&>svg]:top-3.5 [&>svg]:left-4 [&>svg]:size-4 [&>svg~*]:pl-7',
      variants[variant],
      className,
    )}
  />
)

/**
 * Title and description must follow the icon: the `svg~*` selector indents only later siblings,
 * and the absolutely placed icon would otherwise overlap them.
 */
export const AlertTitle = styled('div', 'font-medium')
export const AlertDescription = styled('div', 'text-muted')
