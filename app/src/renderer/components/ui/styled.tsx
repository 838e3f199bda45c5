import type { ComponentProps, ElementType } from 'react'
import { twMerge } from 'tailwind-merge'

/** An element or a component of the package in the application's look. Classes of the page that uses it win. */
export function styled<Wrapped extends ElementType>(wrapped: Wrapped, classes: string) {
  const Wrapped: ElementType = wrapped
  return ({ className, ...props }: ComponentProps<Wrapped>) => (
    <Wrapped {...props} className={twMerge(classes, className)} />
  )
}
