import type { ReactNode } from 'react'

interface PageProps {
  title: string
  /** Controls at the end of the heading's row. */
  actions?: ReactNode
  children?: ReactNode
}

export const Page = ({ title, actions, children }: PageProps) => (
  <div className="mx-auto flex w-full max-w-5xl flex-col gap-6 px-6 pt-2 pb-10 md:px-10">
    <header className="flex min-h-9 items-center justify-between gap-4">
      <h1 className="text-2xl font-semibold tracking-tight">{title}</h1>
      {actions}
    </header>
    {children}
  </div>
)
