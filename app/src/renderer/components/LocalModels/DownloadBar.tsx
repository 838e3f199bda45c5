/*
 * Draws the progress of model downloads as a bar with a caption. The speech and paused variants
 * turn byte counts into a percentage and a translated text and hand both to the plain bar, which
 * knows nothing about bytes.
 */
import { useTranslation } from 'react-i18next'
import type { DownloadProgress } from '../../../shared/localModels'
import { formatByteSize } from '../../i18n/formatByteSize'
import { Progress } from '../ui/Progress'

/**
 * A total of 0 gives 0 instead of a division by zero, and a count above the total is capped: 100
 * of 453 gives 22, while 460 of 453 would round to 102 and gives 100.
 */
export const percentOf = (bytes: number, totalBytes: number): number =>
  totalBytes ? Math.min(100, Math.round((bytes / totalBytes) * 100)) : 0

interface DownloadBarProps {
  /** The bar's accessible name. */
  label: string
  percent: number
  caption: string
  /**
   * Changes only the bar's color; the caller has to say in the caption that the download is
   * paused.
   */
  isPaused?: boolean
}

export const DownloadBar = ({ label, percent, caption, isPaused }: DownloadBarProps) => (
  <div className="grid gap-1.5">
    <Progress aria-label={label} value={percent} indicatorClassName={isPaused ? 'bg-muted/60' : undefined} />
    <p role="status" className="text-xs text-muted tabular-nums">
      {caption}
    </p>
  </div>
)

/** The progress is missing until the download's first report. */
export function SpeechDownloadBar({ label, progress }: { label: string; progress?: DownloadProgress }) {
  const { t } = useTranslation('settings', { keyPrefix: 'localModels' })
  // Unpacking shows a full bar, whatever the byte counts say.
  if (progress?.phase === 'extracting') return <DownloadBar label={label} percent={100} caption={t('extracting')} />
  const sizes = { received: formatByteSize(progress?.receivedBytes), total: formatByteSize(progress?.totalBytes) }
  const percent = progress ? percentOf(progress.receivedBytes, progress.totalBytes) : 0
  return <DownloadBar label={label} percent={percent} caption={t('downloading', sizes)} />
}

interface PausedDownloadBarProps {
  label: string
  savedBytes: number
  totalBytes: number
}

export function PausedDownloadBar({ label, savedBytes, totalBytes }: PausedDownloadBarProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'localModels' })
  const caption = t('paused', { saved: formatByteSize(savedBytes), total: formatByteSize(totalBytes) })
  return <DownloadBar isPaused label={label} percent={percentOf(savedBytes, totalBytes)} caption={caption} />
}
