import { useTranslation } from 'react-i18next'
import { failureKind } from '../../services/failureKind'
import { canRetry, canRetryLater, remedyFor } from '../../shared/failures'
import type { HistoryEntry } from '../../shared/historyEntry'
import { REMEDIES } from '../remedies'
import { linkClasses } from './ui/ExternalLink'

/** Draws attention to an entry's retry button, if a retry may help by now. */
export const retryClassesFor = ({ status, error }: HistoryEntry) =>
  status === 'failed' && canRetryLater(failureKind({ code: error }))
    ? 'bg-danger/10 text-danger-text hover:bg-danger/20 hover:text-danger-text'
    : undefined

interface EntryFailureProps {
  entry: HistoryEntry
  /** For a failure that a new try may cure by now. */
  retryText: string
  /** False inside a button. */
  canLink?: boolean
}

/** Why a failed history entry has no new text, and the way to what helps. The reason may be gone by now. */
export function EntryFailure({ entry, retryText, canLink = true }: EntryFailureProps) {
  const { t } = useTranslation('failures')
  const kind = failureKind({ code: entry.error })
  if (kind === 'other' || canRetry(kind)) return retryText
  const reason = t(`reasons.${kind}`)
  // The main window itself offers the sign-in while it is needed.
  const remedy = canLink && kind !== 'signedOut' && remedyFor(kind)
  const link = remedy && (
    <button type="button" className={linkClasses} onClick={REMEDIES[remedy]}>
      {t(`remedies.${remedy}`)}
    </button>
  )
  if (!canRetryLater(kind)) {
    return (
      <>
        {reason} {link}
      </>
    )
  }
  return (
    <>
      {retryText}
      <span className="block text-muted">
        {t('earlierReason', { reason })} {link}
      </span>
    </>
  )
}
