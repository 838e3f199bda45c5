import { LoaderCircle, type LucideProps } from 'lucide-react'
import { twMerge } from 'tailwind-merge'

/** Decoration beside a text that says what is going on. */
export const Spinner = ({ className, ...props }: LucideProps) => (
  <LoaderCircle {...props} className={twMerge('size-4 shrink-0 motion-safe:animate-spin', className)} />
)
