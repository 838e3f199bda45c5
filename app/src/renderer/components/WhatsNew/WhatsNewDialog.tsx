/*
 * Draws release notes in one dialog that serves both the announcement of an update and the full
 * history. The caller decides what is open and passes the notes; the dialog only reports a
 * dismissal or a wish for the history. The status picks a skeleton, an error with a retry or an
 * empty notice, and the entries are listed through `ReleaseNote`. The mode decides whether entries
 * fold and whether the button to the history appears.
 */
import { ChevronDown, CloudOff, Megaphone, X } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { ChangelogEntry } from '../../../services/releases/whatsNewState'
import { formatDay } from '../../../utils/calendarDays'
import { uiLocale } from '../../i18n/uiLocale'
import { Button } from '../ui/Button'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '../ui/Dialog'
import { EmptyState } from '../ui/EmptyState'
import { Skeleton } from '../ui/Skeleton'

export interface ReleaseNotes {
  /** `auto` announces the installed version, `manual` is the release history. */
  mode: 'auto' | 'manual'
  /**
   * An empty list counts as "no notes" only when this is 'ready'.
   */
  status: 'loading' | 'ready' | 'error'
  /**
   * Listed whatever the status is, so the caller passes an empty array while loading or after an
   * error. The first one starts unfolded in the history.
   */
  entries: ChangelogEntry[]
}

interface WhatsNewDialogProps {
  open: boolean
  notes: ReleaseNotes
  /**
   * Null while the installed version is unknown; the history's description then shows a dash in
   * its place.
   */
  version: string | null
  /**
   * Called when the dialog asks to change its open state. It closes only when the caller then
   * changes `open`.
   */
  onDismiss: () => void
  onLoadHistory: () => void
}

export function WhatsNewDialog({
  open,
  notes: { mode, status, entries },
  version,
  onDismiss,
  onLoadHistory,
}: WhatsNewDialogProps) {
  const { t } = useTranslation('whatsNew')
  const closeButton = useRef<HTMLButtonElement>(null)
  const isHistory = mode === 'manual'

  // Serves the retry button and the one for earlier updates. The close button is there in each
  // status and mode, so the keyboard focus stays inside the dialog when the pressed button is
  // removed.
  function loadHistory() {
    // The button that was pressed is about to disappear.
    closeButton.current?.focus()
    onLoadHistory()
  }

  return (
    <Dialog open={open} onOpenChange={onDismiss}>
      <DialogContent
        overlayClassName="bg-black/55"
        className="flex h-[min(520px,80dvh)] max-w-[760px] flex-col gap-0 overflow-hidden p-0"
      >
        <div className="flex items-start justify-between gap-4 border-b px-6 py-5">
          <DialogHeader className="text-left">
            <DialogTitle>{t('title')}</DialogTitle>
            <DialogDescription>
              {isHistory ? t('historyDescription', { version: version ?? '—' }) : t('description')}
            </DialogDescription>
          </DialogHeader>
          <DialogClose asChild>
            <Button
              ref={closeButton}
              variant="ghost"
              size="icon"
              aria-label={t('close')}
              className="-mr-2 size-8 text-muted"
            >
              <X />
            </Button>
          </DialogClose>
        </div>
        <div aria-busy={status === 'loading'} className="flex min-h-0 flex-1 flex-col overflow-y-auto px-6">
          {status === 'loading' && (
            <div role="status" className="grid gap-3 py-5">
              <span className="sr-only">{t('loading')}</span>
              <Skeleton className="h-3 w-40" />
              <Skeleton className="h-5 w-72 max-w-full" />
              <Skeleton />
              <Skeleton className="w-4/5" />
            </div>
          )}
          {status === 'error' && (
            <EmptyState role="alert" icon={CloudOff} title={t('error')} className="my-auto">
              <Button variant="outline" onClick={loadHistory}>
                {t('retry')}
              </Button>
            </EmptyState>
          )}
          {status === 'ready' && entries.length === 0 && (
            <EmptyState icon={Megaphone} title={t('empty')} className="my-auto" />
          )}
          <div className="divide-y">
            {entries.map((entry, index) => (
              <ReleaseNote key={entry.id} entry={entry} isFolding={isHistory} isFirst={index === 0} />
            ))}
          </div>
          {!isHistory && (
            <Button variant="outline" size="sm" className="mt-auto mb-5 self-start" onClick={loadHistory}>
              {t('history')}
            </Button>
          )}
        </div>
      </DialogContent>
    </Dialog>
  )
}

/**
 * In the history the title becomes the summary of a `details` element and the body folds beneath
 * it, so a long list can be scanned by title. In an announcement both stand open.
 */
function ReleaseNote({ entry, isFolding, isFirst }: { entry: ChangelogEntry; isFolding: boolean; isFirst: boolean }) {
  const { t } = useTranslation('whatsNew')
  const { version, date, title, summary, details } = entry
  const heading = <h3 className="text-base font-semibold tracking-tight">{title}</h3>
  // Summary and details are rendered as React text, so markup in them appears literally, and
  // `whitespace-pre-line` keeps the summary's line breaks. A missing part leaves no empty element
  // behind.
  const body = (
    <>
      {summary && <p className="mt-1.5 whitespace-pre-line">{summary}</p>}
      {details.length > 0 && (
        <ul className="mt-2 list-disc space-y-1 pl-5 text-muted">
          {details.map((detail, index) => (
            <li key={index}>{detail}</li>
          ))}
        </ul>
      )}
    </>
  )
  return (
    <article className="py-5 wrap-anywhere">
      <p className="mb-1 text-xs text-muted tabular-nums">
        {t('version', { version })} · {formatDay(date, uiLocale(), { day: 'numeric', month: 'short', year: 'numeric' })}
      </p>
      {isFolding ? (
        <details open={isFirst} className="group">
          <summary className="-mx-2 flex list-none items-center justify-between gap-3 rounded-lg px-2 py-0.5 hover:bg-marked">
            {heading}
            <ChevronDown className="size-4 shrink-0 text-muted transition-transform group-open:rotate-180" />
          </summary>
          {body}
        </details>
      ) : (
        <>
          {heading}
          {body}
        </>
      )}
    </article>
  )
}
