/*
 * Builds a button's classes from a variant and a size, and offers a button element that wears
 * them. Elements that can't be this component, such as a tooltip trigger, take the classes alone.
 */
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'

const variants = {
  default: 'bg-accent text-white hover:bg-accent/90',
  destructive: 'bg-danger text-white hover:bg-danger/90',
  outline: 'border bg-surface hover:bg-marked',
  secondary: 'bg-marked hover:bg-line',
  ghost: 'hover:bg-marked',
  link: 'text-accent-text underline-offset-4 hover:underline',
}

const sizes = {
  default: 'h-9 px-4',
  sm: 'h-8 px-3 text-[0.8125rem]',
  lg: 'h-11 px-6',
  icon: 'size-9',
}

export interface ButtonLook {
  variant?: keyof typeof variants
  size?: keyof typeof sizes
}

/** Also used to style other elements as buttons. */
export const buttonClasses = ({ variant = 'default', size = 'default' }: ButtonLook = {}) =>
  twMerge(
    'app-button inline-flex shrink-0 items-center justify-center gap-2 rounded-lg font-medium whitespace-nowrap select-none',
    'disabled:pointer-events-none disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0',
    variants[variant],
    sizes[size],
  )

/**
 * `type` comes before the spread, so a button in a form doesn't submit it unless the caller asks
 * for that. `className` merges last and can override the variant and size.
 */
export const Button = ({ variant, size, className, ...props }: ComponentProps<'button'> & ButtonLook) => (
  <button type="button" {...props} className={twMerge(buttonClasses({ variant, size }), className)} />
)
