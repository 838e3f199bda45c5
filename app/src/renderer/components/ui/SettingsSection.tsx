import { type ReactNode, useId } from 'react'
import { twMerge } from 'tailwind-merge'
import { Card } from './Card'
import { HelpPopover } from './HelpPopover'

interface SettingsSectionProps {
  title: string
  /** The help beside the heading. Each text of an array becomes a paragraph. */
  tooltip?: string | string[]
  tooltipAriaLabel?: string
  tooltipDocs?: string
  /** Controls at the end of the heading's row. */
  actions?: ReactNode
  /** Classes for the card. */
  className?: string
  children: ReactNode
}

/** A heading above a card: the basic building block of a page. */
export function SettingsSection({
  title,
  tooltip,
  tooltipAriaLabel = title,
  tooltipDocs,
  actions,
  className,
  children,
}: SettingsSectionProps) {
  const headingId = useId()
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-2.5">
      <div className="flex min-h-6 items-center gap-1.5">
        <h2 id={headingId} className="text-base font-semibold tracking-tight">
          {title}
        </h2>
        {tooltip && (
          <HelpPopover label={tooltipAriaLabel} docs={tooltipDocs}>
            {[tooltip].flat().map((text) => (
              <p key={text}>{text}</p>
            ))}
          </HelpPopover>
        )}
        {actions && <div className="ml-auto flex items-center gap-2">{actions}</div>}
      </div>
      <Card className={twMerge('flex flex-col gap-5 p-5', className)}>{children}</Card>
    </section>
  )
}
