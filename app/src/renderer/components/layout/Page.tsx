import type { ReactNode } from 'react'

interface PageProps {
  title: string
  /** One line under the heading that says what the page is for. */
  description?: ReactNode
  /** A `HelpPopover` beside the heading. */
  help?: ReactNode
  /** Controls at the end of the heading's row. */
  actions?: ReactNode
  /** The page's blocks; the page spaces them. */
  children?: ReactNode
}

export const Page = ({ title, description, help, actions, children }: PageProps) => (
  <div className="mx-auto flex w-full max-w-5xl shrink-0 grow flex-col gap-6 px-6 pt-2 pb-10 md:px-10">
    <header className="grid gap-1">
      <div className="flex min-h-9 flex-wrap items-center gap-2">
        <h1 tabIndex={-1} className="text-2xl font-semibold tracking-tight">
          {title}
        </h1>
        {help}
        {actions && <div className="ml-auto flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
      {description && <p className="max-w-3xl text-pretty text-muted">{description}</p>}
    </header>
    {children}
  </div>
)
