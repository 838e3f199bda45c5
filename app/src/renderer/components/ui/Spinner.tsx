import { LoaderCircle, type LucideProps } from 'lucide-react'
import { twMerge } from 'tailwind-merge'

/** Decorative. Use it beside a text that describes the activity. */
export const Spinner = ({ className, ...props }: LucideProps) => (
  <LoaderCircle {...props} className={twMerge('size-4 shrink-0 motion-safe:animate-spin', className)} />
)
