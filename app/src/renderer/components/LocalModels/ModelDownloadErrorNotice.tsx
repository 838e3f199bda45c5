/*
 * Draws the alerts for problems with on-device models. ModelAlert is the plain box with optional
 * folded details, and ModelDownloadErrorNotice fills it by parsing the error text into a kind and
 * a detail, then using the kind as the translation key.
 */
import { CircleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useIsOnline } from '../../hooks/useIsOnline'
import { formatByteSize } from '../../i18n/formatByteSize'
import { TechnicalDetails } from '../ui/TechnicalDetails'
import { parseModelDownloadError } from './modelDownloadError'

/** A problem under a model's row or in its dialog. The details are in English, and folded. */
export function ModelAlert({ details, children }: { details?: string; children: ReactNode }) {
  return (
    <div role="alert" className="flex gap-2 rounded-lg bg-danger/8 px-3 py-2 text-[0.8125rem] text-danger-text">
      <CircleAlert className="mt-0.5 size-4 shrink-0" />
      <div className="grid min-w-0 gap-1 wrap-anywhere">
        <p>{children}</p>
        {details && <TechnicalDetails>{details}</TechnicalDetails>}
      </div>
    </div>
  )
}

interface ModelDownloadErrorNoticeProps {
  error: string
  savedBytes: number
  totalBytes: number
}

export function ModelDownloadErrorNotice({ error, savedBytes, totalBytes }: ModelDownloadErrorNoticeProps) {
  const { t } = useTranslation('settings', { keyPrefix: 'modelDownload' })
  const isOnline = useIsOnline()
  // Blank error text parses to undefined, which gives the kind 'other' and no details.
  const { kind = 'other', detail } = parseModelDownloadError(error) ?? {}
  // Inserted into the message. It is empty when nothing was kept, so the message then makes no
  // mention of saved bytes.
  const saved =
    savedBytes > 0 ? t('saved', { saved: formatByteSize(savedBytes), total: formatByteSize(totalBytes) }) : ''
  // Only a network failure is reworded while offline. A 'disk' failure, for instance, keeps its
  // own message with or without a connection.
  return <ModelAlert details={detail}>{t(kind === 'network' && !isOnline ? 'offline' : kind, { saved })}</ModelAlert>
}
