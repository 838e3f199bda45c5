import { useTranslation } from 'react-i18next'
import { failureKind } from '../../services/failureKind'
import { canRetry, remedyFor } from '../../shared/failures'
import type { HistoryEntry } from '../../shared/historyEntry'
import { REMEDIES } from '../remedies'
import { linkClasses } from './ui/ExternalLink'

interface EntryFailureProps {
  entry: HistoryEntry
  /** For a failure that a new try may cure. */
  retryText: string
  /** False inside a button. */
  canLink?: boolean
}

/** Why a failed history entry has no new text, and the way to what helps. */
export function EntryFailure({ entry, retryText, canLink = true }: EntryFailureProps) {
  const { t } = useTranslation('failures')
  const kind = failureKind({ code: entry.error })
  if (kind === 'other' || canRetry(kind)) return retryText
  const remedy = canLink && remedyFor(kind)
  return (
    <>
      {t(`reasons.${kind}`)}{' '}
      {remedy && (
        <button type="button" className={linkClasses} onClick={REMEDIES[remedy]}>
          {t(`remedies.${remedy}`)}
        </button>
      )}
    </>
  )
}
