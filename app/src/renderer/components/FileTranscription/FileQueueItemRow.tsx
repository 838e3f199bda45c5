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
import { type FileQueueItem, isItemRunning } from '../../../services/fileTranscription/queueItem'
import { uiLocale } from '../../i18n/uiLocale'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { Spinner } from '../ui/Spinner'
import { FileProgress } from './FileProgress'
import { FileTranscript } from './FileTranscript'

const ICONS = {
  ready: <AudioLines className="text-muted" />,
  queued: <Clock className="text-muted" />,
  preparing: <Spinner className="text-accent-text" />,
  transcribing: <Spinner className="text-accent-text" />,
  done: <CircleCheck className="text-success-text" />,
  failed: <CircleAlert className="text-danger-text" />,
  stopped: <CirclePause className="text-warning-text" />,
}

const ERROR_KEYS = [
  'empty',
  'emptyFile',
  'failed',
  'missing',
  'localModelMissing',
  'tooLarge',
  'tooLong',
  'unreadable',
  'noSpeech',
] as const

/** A run that ended before its first part has nothing to continue from. */
const finishedParts = ({ resume }: FileQueueItem) => (resume?.done ? resume : null)

function statusLine(item: FileQueueItem, t: TFunction<'fileTranscription'>, language: string): string {
  const parts = finishedParts(item)
  const { status, progress } = item
  switch (status) {
    case 'ready':
      return parts ? t('status.resume', { next: parts.done + 1, total: parts.total }) : t('status.ready')
    case 'transcribing': {
      const { done, total } = progress
      const part = total > 1 && t('status.part', { current: Math.min(done + 1, total), total })
      return part ? `${t('status.transcribing')} · ${part}` : t('status.transcribing')
    }
    case 'done': {
      if (!item.fromHistory || !item.historyTimestamp) return t('status.done')
      const date = new Date(item.historyTimestamp).toLocaleDateString(language, { dateStyle: 'medium' })
      return t('status.alreadyDone', { date })
    }
    case 'failed':
    case 'stopped':
      if (item.error === 'missing') return t('status.missing')
      return parts ? t(`status.${status}At`, { ...parts }) : t(`status.${status}`)
    default:
      return t(`status.${status}`)
  }
}

export const FileQueueItemRow = memo(({ item, onRemove }: { item: FileQueueItem; onRemove: (id: string) => void }) => {
  const { t } = useTranslation('fileTranscription')
  const navigate = useNavigate()
  const row = useRef<HTMLLIElement>(null)
  const { id, name, status, error, expanded } = item
  const errorKey = ERROR_KEYS.find((key) => key === error)

  /** The button disappears with the click, so the row takes over the keyboard focus. */
  function queueAgain(command: (id: string) => Promise<void>) {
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
          <Button variant="outline" size="sm" onClick={() => queueAgain(fileQueue.retry)}>
            {t(finishedParts(item) ? 'item.continue' : 'item.retry')}
          </Button>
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
        {status === 'failed' && (
          <p className="-mt-2 text-[0.8125rem] text-danger-text wrap-anywhere select-text">
            {errorKey ? t(`errors.${errorKey}`) : error}
          </p>
        )}
        {status === 'done' && expanded && <FileTranscript item={item} />}
      </div>
    </li>
  )
})
