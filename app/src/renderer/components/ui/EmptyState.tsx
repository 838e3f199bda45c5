import type { LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { twMerge } from 'tailwind-merge'

interface EmptyStateProps extends ComponentProps<'div'> {
  icon: LucideIcon
  title: string
  description?: ReactNode
}

/** Shown in a card instead of a list that is empty or failed to load. Its children are action buttons. */
export const EmptyState = ({ icon: Icon, title, description, className, children, ...props }: EmptyStateProps) => (
  <div {...props} className={twMerge('flex flex-col items-center px-6 py-12 text-center', className)}>
    <div className="mb-4 grid size-11 place-content-center rounded-xl bg-accent/10 text-accent-text">
      <Icon className="size-5" />
    </div>
    <p className="max-w-md font-medium text-balance">{title}</p>
    {description && <p className="mt-1 max-w-md text-balance text-muted">{description}</p>}
    {children && <div className="mt-5 flex flex-wrap justify-center gap-2">{children}</div>}
  </div>
)
