/*
 * Draws the bar and the times of a running file. A timer moves the current time forward, and each
 * tick recomputes the elapsed time and the estimate from the unchanged item.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { estimateFileProgress } from '../../../services/fileTranscription/progressEstimate'
import type { FileQueueItem } from '../../../services/fileTranscription/queueItem'
import { Progress } from '../ui/Progress'
import { formatFileDuration } from './formatFileDuration'

const REFRESH_MS = 500

/** For a running file. Its item changes only between parts, so this redraws itself. */
export function FileProgress({ item: { name, status, progress, startedAt } }: { item: FileQueueItem }) {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'progress' })
  // Must be the same clock as startedAt, since the two are subtracted.
  const [now, setNow] = useState(() => performance.now())
  useEffect(() => {
    const timer = setInterval(() => setNow(performance.now()), REFRESH_MS)
    return () => clearInterval(timer)
  }, [])

  // While the file is being prepared, the progress is still that of an earlier run.
  const isKnown = status === 'transcribing' && progress.total > 0
  const estimate = isKnown && progress.partSeconds ? estimateFileProgress(progress, now) : undefined
  // Without an estimate, finished parts count equally: 1 of 4 gives 25. A total of 0 would give
  // NaN here, but isKnown is then false and the bar gets null.
  const fraction = estimate?.fraction ?? progress.done / progress.total
  return (
    <div className="grid gap-1.5">
      <Progress aria-label={name} value={isKnown ? Math.round(fraction * 100) : null} />
      <p className="flex justify-between gap-4 text-xs text-muted tabular-nums">
        <span>{t('elapsed', { time: formatFileDuration((now - startedAt) / 1000) })}</span>
        {estimate?.remainingSeconds ? (
          <span>{t('remaining', { time: formatFileDuration(estimate.remainingSeconds) })}</span>
        ) : null}
      </p>
    </div>
  )
}
