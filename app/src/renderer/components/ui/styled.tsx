import type { ComponentProps, ElementType } from 'react'
import { twMerge } from 'tailwind-merge'

/** Wraps an element or a Radix component with default classes. The caller's classes take precedence. */
export function styled<Wrapped extends ElementType>(wrapped: Wrapped, classes: string) {
  const Wrapped: ElementType = wrapped
  return ({ className, ...props }: ComponentProps<Wrapped>) => (
    <Wrapped {...props} className={twMerge(classes, className)} />
  )
}
