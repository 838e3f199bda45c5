import { ArrowUpRight, CircleHelp, type LucideIcon } from 'lucide-react'
import type { ComponentProps, ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { DOCS_URL, docsUrl } from '../../../services/config'
import { ExternalLink } from './ExternalLink'
import { Popover, PopoverContent, PopoverPortal, PopoverTrigger } from './Popover'

interface HelpPopoverProps extends Pick<ComponentProps<typeof PopoverContent>, 'side' | 'align'> {
  /** The accessible name of the button and of the popover. */
  label: string
  children: ReactNode
  /** A documentation page, such as "core/glossary#smart-glossary". No link is shown if the deployment has no documentation. */
  docs?: string
  icon?: LucideIcon
  iconClassName?: string
  triggerClassName?: string
  contentClassName?: string
}

/** A small help button beside a heading or a setting. */
export function HelpPopover({
  label,
  children,
  docs,
  side = 'bottom',
  align = 'center',
  icon: Icon = CircleHelp,
  iconClassName,
  triggerClassName,
  contentClassName,
}: HelpPopoverProps) {
  const { t } = useTranslation('homeHeader')
  const link = DOCS_URL && docs && docsUrl(docs)
  return (
    <Popover>
      <PopoverTrigger
        aria-label={label}
        className={twMerge(
          'app-button inline-grid size-6 shrink-0 place-content-center rounded-full text-muted hover:bg-marked hover:text-text data-[state=open]:bg-marked data-[state=open]:text-text',
          triggerClassName,
        )}
      >
        <Icon aria-hidden className={twMerge('size-4', iconClassName)} />
      </PopoverTrigger>
      <PopoverPortal>
        <PopoverContent
          aria-label={label}
          side={side}
          align={align}
          sideOffset={4}
          collisionPadding={8}
          onOpenAutoFocus={(event) => {
            event.preventDefault()
            // Radix skips links when it picks an element to focus, which would make this one unreachable by keyboard.
            if (link) (event.currentTarget as HTMLElement).querySelector('a')?.focus()
          }}
          className={twMerge(
            'grid max-w-[min(28rem,100vw-1rem)] gap-2 text-[0.8125rem] wrap-anywhere [&_ol]:list-decimal [&_ul]:list-disc [&_:is(ol,ul)]:space-y-1 [&_:is(ol,ul)]:pl-4',
            contentClassName,
          )}
        >
          {children}
          {link && (
            <ExternalLink href={link} className="flex w-fit items-center gap-1 font-medium">
              {t('learnMore')}
              <ArrowUpRight className="size-3.5" />
            </ExternalLink>
          )}
        </PopoverContent>
      </PopoverPortal>
    </Popover>
  )
}
