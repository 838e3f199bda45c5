/*
 * Draws one history entry as a list row, with its time, word count, state and preview on the left
 * and its buttons on the right. The row keeps no state: a click calls a handler with the entry,
 * and a change shows up when new props arrive. Whether the entry has text decides if the summary
 * can be clicked, while its status decides the notices and tints. The two are independent, so a
 * failed entry that has text shows both its notice and its preview.
 */
import { CircleAlert, RefreshCw, Trash2, X } from 'lucide-react'
import { memo } from 'react'
import { Trans, useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { isInFlightHistoryEntry } from '../../../services/settings/historyEntryStatus'
import { wordCountOf } from '../../../services/usage/timeSaved'
import { isContextActionEntry } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { excerpt } from '../../../utils/cutText'
import { EntryFailure } from '../../components/EntryFailure'
import { IconButton } from '../../components/ui/IconButton'
import { Spinner } from '../../components/ui/Spinner'
import { leavingRowProps } from '../../hooks/useRowExit'
import { uiLocale } from '../../i18n/uiLocale'
import { formatTranscriptTime, textToShow } from './recentTranscripts'
import { TranscriptButtons, type TranscriptButtonsProps } from './TranscriptButtons'

interface RecentTranscriptRowProps extends TranscriptButtonsProps {
  compact: boolean
  /**
   * Set while the row is on its way out, undefined while it stays. Zero is a valid index, so don't
   * test it for truthiness.
   */
  leavingIndex?: number
}

/**
 * The comparison made by memo is shallow: a row skips rendering only if its entry and handlers are
 * the same objects as before. The rest props are collected so that they can go to
 * TranscriptButtons unchanged.
 */
export const RecentTranscriptRow = memo(({ compact, leavingIndex, ...buttons }: RecentTranscriptRowProps) => {
  const { t } = useTranslation('homeRecentTranscripts')
  const { entry, handlers } = buttons
  // Mutes the row and adds the cancel button. The delete button does not depend on it.
  const isInFlight = isInFlightHistoryEntry(entry)
  // Shared by the button and the plain div, so that the text keeps its place whether or not the
  // row can be clicked.
  const summaryClasses = 'grid min-w-0 flex-1 gap-0.5 rounded-lg px-2 py-1.5 text-left wrap-anywhere'
  return (
    <li
      {...leavingRowProps(leavingIndex)}
      className={twMerge('app-row', entry.status === 'failed' && 'bg-danger/6', isInFlight && 'text-muted')}
    >
      <div className="flex items-center gap-2 px-3 py-1.5">
        {entry.text ? (
          <button
            type="button"
            aria-haspopup="dialog"
            className={twMerge(summaryClasses, 'transition-colors hover:bg-marked')}
            onClick={() => handlers.openDetails(entry)}
          >
            <Summary entry={entry} compact={compact} />
          </button>
        ) : (
          <div className={summaryClasses}>
            <Summary entry={entry} compact={compact} />
          </div>
        )}
        <div className="flex gap-0.5">
          <TranscriptButtons {...buttons} />
          {isInFlight && (
            <IconButton label={t('tooltipCancel')} onClick={() => handlers.cancel(entry)}>
              <X />
            </IconButton>
          )}
          <IconButton
            label={t('tooltipDelete')}
            className="hover:text-danger-text"
            onClick={() => handlers.delete(entry)}
          >
            <Trash2 />
          </IconButton>
        </div>
      </div>
    </li>
  )
})

/**
 * The icon is as high as one line of text (h-5 and a line height of 5), which keeps it level with
 * the first line when the notice wraps.
 */
const noticeClasses = 'flex gap-1.5 text-[0.8125rem]/5 [&>svg]:h-5 [&>svg]:w-3.5 [&>svg]:shrink-0'

/**
 * Stacks the time line, at most one notice per status, and the preview. The notice for an entry in
 * flight gives way to the text as soon as there is some.
 */
function Summary({ entry, compact }: { entry: HistoryEntry; compact: boolean }) {
  const { t } = useTranslation(['homeRecentTranscripts', 'history'])
  // An entry stored without a status counts as completed.
  const { status = 'completed' } = entry
  const isAsk = isContextActionEntry(entry)
  // The first namespace passed to useTranslation is the default, so a key from the second needs
  // its "history:" prefix.
  const failure = isAsk ? 'history:item.contextActionFailed' : 'failedNotice'
  // The text of an Ask entry also holds the selection and the answer, which nobody dictated.
  const words = isAsk ? 0 : wordCountOf(entry)
  // A dash fills in for a completed entry with nothing to show. With another status the value
  // becomes false and the line is omitted, since '' || false is false.
  const preview = excerpt(textToShow(entry)) || (status === 'completed' && '—')
  return (
    <>
      <span className="text-xs text-muted tabular-nums">
        {formatTranscriptTime(entry.timestamp, compact)}
        {words > 0 && ` · ${words.toLocaleString(uiLocale())} ${t('wordsLabel', { count: words })}`}
      </span>
      {status === 'failed' && (
        <span className={twMerge(noticeClasses, 'text-danger-text')}>
          <CircleAlert />
          <span>
            <EntryFailure entry={entry} retryText={t(failure)} canLink={!entry.text} />
          </span>
        </span>
      )}
      {isInFlightHistoryEntry(entry) && !entry.text && (
        <span className={noticeClasses}>
          <Spinner />
          {t('processing')}
        </span>
      )}
      {status === 'cancelled' && (
        <span className="text-[0.8125rem]/5 text-muted">
          <Trans
            t={t}
            i18nKey="processingCancelled"
            components={{
              regenerateIcon: (
                <RefreshCw role="img" aria-label={t('tooltipRegenerate')} className="inline size-3.5 align-[-2px]" />
              ),
            }}
          />
        </span>
      )}
      {preview && <span className="line-clamp-2">{preview}</span>}
    </>
  )
}
