/*
 * Renders one file of the queue as a list item: icon, status line, buttons and, below them,
 * progress, failure or transcript. The item's status decides which of these appear, and its resume
 * data decides whether a new try is worded as continuing. Clicks go to fileQueue or, for removal,
 * to the parent; the row keeps no state of its own and changes when a new item arrives.
 */
import type { TFunction } from 'i18next'
import {
  AudioLines,
  ChevronDown,
  CircleAlert,
  CircleCheck,
  CirclePause,
  Clock,
  History,
  RefreshCw,
  X,
} from 'lucide-react'
import { memo, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { twMerge } from 'tailwind-merge'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import { type FileError, type FileQueueItem, isItemRunning } from '../../../services/fileTranscription/queueItem'
import { canRetry, isFailureKind } from '../../../shared/failures'
import { uiLocale } from '../../i18n/uiLocale'
import { RemedyButton } from '../RemedyButton'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Spinner } from '../ui/Spinner'
import { TechnicalDetails } from '../ui/TechnicalDetails'
import { FileProgress } from './FileProgress'
import { FileTranscript } from './FileTranscript'

/**
 * Looked up by status without a fallback, so a new status needs an entry here.
 */
const ICONS = {
  ready: <AudioLines className="text-muted" />,
  queued: <Clock className="text-muted" />,
  preparing: <Spinner className="text-accent-text" />,
  transcribing: <Spinner className="text-accent-text" />,
  done: <CircleCheck className="text-success-text" />,
  failed: <CircleAlert className="text-danger-text" />,
  stopped: <CirclePause className="text-warning-text" />,
}

/** A new try would end in the same way. */
const FINAL_ERRORS: FileQueueItem['error'][] = [
  'emptyFile',
  'tooLarge',
  'over3Hours',
  'tooLong',
  'unreadable',
  'silent',
]

/** A run that ended before its first part has nothing to continue from. */
const finishedParts = ({ resume }: FileQueueItem) => (resume?.done ? resume : null)

/**
 * The language only formats the history date; the wording comes from t.
 */
function statusLine(item: FileQueueItem, t: TFunction<'fileTranscription'>, language: string): string {
  const parts = finishedParts(item)
  const { status, progress } = item
  switch (status) {
    case 'ready':
      // With 1 of 3 parts done, the text names part 2 as the next.
      return parts ? t('status.resume', { next: parts.done + 1, total: parts.total }) : t('status.ready')
    case 'transcribing': {
      const { done, total } = progress
      // The running part is the one after those done: done 1 of 2 shows part 2. Once done reaches
      // 2, the minimum keeps it from showing part 3 of 2. A file of one part gets no part number.
      const part = total > 1 && t('status.part', { current: Math.min(done + 1, total), total })
      return part ? `${t('status.transcribing')} · ${part}` : t('status.transcribing')
    }
    case 'done': {
      // The date is shown only when the text was taken from History and its timestamp is known.
      if (!item.fromHistory || !item.historyTimestamp) return t('status.done')
      const date = new Date(item.historyTimestamp).toLocaleDateString(language, { dateStyle: 'medium' })
      return t('status.alreadyDone', { date })
    }
    case 'failed':
    case 'stopped':
      // Checked before the parts, so a file that is gone says so even if some of it was
      // transcribed.
      if (item.error === 'missing') return t('status.missing')
      // The status is part of the key: failed with finished parts reads status.failedAt, stopped
      // reads status.stoppedAt. The spread supplies done and total to the text.
      return parts ? t(`status.${status}At`, { ...parts }) : t(`status.${status}`)
    default:
      return t(`status.${status}`)
  }
}

/**
 * Because of memo, a row redraws from its props only if item or onRemove is a new reference. The
 * queue must therefore replace a changed item instead of mutating it, and the parent should keep
 * onRemove stable.
 */
export const FileQueueItemRow = memo(({ item, onRemove }: { item: FileQueueItem; onRemove: (id: string) => void }) => {
  const { t } = useTranslation('fileTranscription')
  const navigate = useNavigate()
  const row = useRef<HTMLLIElement>(null)
  const { id, name, status, error, expanded } = item

  /** The button disappears with the click, so the row takes over the keyboard focus. */
  function queueAgain(command: (id: string) => Promise<void>) {
    // Focus moves before the command runs, while the button still exists. The row can take it
    // because of its tabIndex of -1, which keeps it out of the Tab order.
    row.current?.focus()
    void command(id)
  }

  return (
    <li
      ref={row}
      tabIndex={-1}
      aria-label={name}
      className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-center gap-3 py-3 pr-3 pl-5 outline-none"
    >
      <span className="[&>svg]:size-5">{ICONS[status]}</span>
      <div>
        <p title={name} className="truncate font-medium">
          {name}
        </p>
        <p role="status" className="text-[0.8125rem] text-muted tabular-nums">
          {statusLine(item, t, uiLocale())}
        </p>
      </div>

      <div className="flex items-center gap-1">
        {(status === 'failed' || status === 'stopped') && (
          <RetryButtons item={item} onRetry={() => queueAgain(fileQueue.retry)} />
        )}
        {status === 'done' && (
          <>
            <Button variant="ghost" size="sm" aria-expanded={expanded} onClick={() => fileQueue.toggleExpanded(id)}>
              <span className="max-[900px]:sr-only">{t(expanded ? 'item.hideTranscript' : 'item.showTranscript')}</span>
              <ChevronDown className={twMerge('text-muted transition-transform', expanded && 'rotate-180')} />
            </Button>
            <IconButton
              label={t('item.transcribeAgain')}
              tooltip={`${t('item.transcribeAgain')}: ${t('item.transcribeAgainHint')}`}
              onClick={() => queueAgain(fileQueue.transcribeAgain)}
            >
              <RefreshCw />
            </IconButton>
            <IconButton label={t('item.openHistory')} onClick={() => navigate('/history')}>
              <History />
            </IconButton>
          </>
        )}
        <IconButton label={t('item.remove', { name })} onClick={() => onRemove(id)}>
          <X />
        </IconButton>
      </div>

      <div className="col-span-2 col-start-2 pr-2 pb-1 empty:hidden">
        {isItemRunning(item) && <FileProgress item={item} />}
        {status === 'failed' && error && <FileFailure error={error} details={item.errorDetails} />}
        {status === 'done' && expanded && <FileTranscript item={item} />}
      </div>
    </li>
  )
})

/**
 * Chooses between no button, one labelled button, and a remedy with a small retry icon beside it.
 * The wording follows finishedParts: continue if a part is done, otherwise a fresh start.
 */
function RetryButtons({ item, onRetry }: { item: FileQueueItem; onRetry: () => void }) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'item' })
  const { error } = item
  const hasParts = finishedParts(item) !== null
  // Comes first, so finished parts do not bring a Continue button back for these errors.
  if (FINAL_ERRORS.includes(error)) return null
  // An error that is no failure kind, including none at all after a plain stop, gets the ordinary
  // button. So does a failure kind that canRetry accepts.
  if (!isFailureKind(error) || canRetry(error)) {
    return (
      <Button variant="outline" size="sm" onClick={onRetry}>
        {t(hasParts ? 'continue' : 'retry')}
      </Button>
    )
  }
  // What is left are failures that canRetry rejects. The remedy takes the main place, but trying
  // again stays possible once the cause is dealt with.
  return (
    <>
      <RemedyButton kind={error} />
      <IconButton label={t(hasParts ? 'continue' : 'transcribeAgain')} onClick={onRetry}>
        <RefreshCw />
      </IconButton>
    </>
  )
}

function FileFailure({ error, details }: { error: FileError; details: string }) {
  // The first namespace is the default for plain keys; the second is listed so that keys with the
  // failures prefix resolve.
  const { t } = useTranslation(['fileTranscription', 'failures'])
  // The value other takes its text from this feature's errors even if isFailureKind accepts it.
  const reason = error === 'other' || !isFailureKind(error) ? t(`errors.${error}`) : t(`failures:reasons.${error}`)
  return (
    <div className="-mt-2 grid gap-1 text-[0.8125rem] text-danger-text wrap-anywhere select-text">
      <p>{reason}</p>
      {details && <TechnicalDetails>{details}</TechnicalDetails>}
    </div>
  )
}
