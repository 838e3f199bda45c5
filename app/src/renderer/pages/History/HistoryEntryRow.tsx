/*
 * Draws one history entry as a list item: checkbox, date and source, action buttons, content, and
 * notes on its processing and recording. The entry's timestamp identifies it to the select handler
 * and also supplies the displayed date. Apart from the selection and leaving state, the props go
 * on unchanged to the action buttons. The row is memoised, so it is drawn again only when a prop
 * changes identity, which requires the parent to pass the same handlers object between renders.
 */
import { AudioLines, CircleAlert, CircleSlash, RefreshCw } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { Trans, useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { isInFlightHistoryEntry } from '../../../services/settings/historyEntryStatus'
import { isContextActionEntry } from '../../../shared/askHistory'
import { type HistoryEntry, isOnDeviceHistoryEntry } from '../../../shared/historyEntry'
import { EntryFailure } from '../../components/EntryFailure'
import { Checkbox } from '../../components/ui/Checkbox'
import { Spinner } from '../../components/ui/Spinner'
import { leavingRowProps } from '../../hooks/useRowExit'
import { uiLocale } from '../../i18n/uiLocale'
import { HistoryEntryActions, type HistoryEntryActionsProps } from './HistoryEntryActions'
import { HistoryEntryContent } from './HistoryEntryContent'

interface HistoryEntryRowProps extends HistoryEntryActionsProps {
  isSelected: boolean
  /**
   * Set only while the row is on its way out; undefined for a row that stays.
   */
  leavingIndex?: number
}

export const HistoryEntryRow = memo(({ isSelected, leavingIndex, ...actions }: HistoryEntryRowProps) => {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  const { entry, handlers } = actions
  const date = new Date(entry.timestamp).toLocaleString(uiLocale(), { dateStyle: 'medium', timeStyle: 'medium' })
  return (
    <li {...leavingRowProps(leavingIndex)} className={twMerge('group app-row', isSelected && 'bg-accent/6')}>
      <div className="grid grid-cols-[auto_minmax(0,1fr)_auto] items-center gap-x-3 pt-2 pr-3 pb-4 pl-5">
        <Checkbox
          aria-label={t('selectEntry', { date })}
          checked={isSelected}
          onCheckedChange={(checked) => handlers.select(entry.timestamp, checked === true)}
        />
        <p className="text-xs text-muted tabular-nums">
          {date} · {t(`source.${sourceOf(entry)}`)}
        </p>
        <HistoryEntryActions {...actions} />
        <div className="col-span-2 col-start-2 flex flex-col gap-2 pr-2 wrap-anywhere">
          <HistoryEntryContent entry={entry} />
          <Notes entry={entry} isAudioDeleted={actions.isAudioDeleted} />
        </div>
      </div>
    </li>
  )
})

/**
 * The first match wins, so the order sets the priority. On-device entries come first, and cloud is
 * tested before the user's own key. A file entry may lack serviceMode, in which case its provider
 * decides. The sync origin counts only when nothing else tells: a synced entry with serviceMode
 * "cloud" is still labelled cloud.
 */
function sourceOf(entry: HistoryEntry) {
  const { serviceMode, file, syncOrigin } = entry
  if (isOnDeviceHistoryEntry(entry)) return 'local'
  if (serviceMode === 'cloud' || file?.provider === 'cloud') return 'cloud'
  if (serviceMode === 'bring-your-key' || file?.provider === 'byok') return 'byok'
  return syncOrigin ? 'synced' : 'unknown'
}

/** The entry's processing status, and whether its recording was kept. */
function Notes({ entry, isAudioDeleted }: { entry: HistoryEntry; isAudioDeleted: boolean }) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  const isAsk = isContextActionEntry(entry)
  const failure = isAsk ? 'contextActionFailed' : 'transcriptNotGenerated'
  // Ask can repeat a question from its text.
  const canRetry = isAsk || !isAudioDeleted
  // The failed and cancelled notes appear only if the entry can be tried again. A cancelled
  // dictation whose recording is gone therefore shows just the note about the deleted audio,
  // whereas a failed Ask entry keeps its failure note. The audio note needs an audioTimestamp, and
  // Boolean() keeps a value of 0 from being printed as text.
  return (
    <>
      {entry.status === 'failed' && canRetry && (
        <Note icon={<CircleAlert />} className="text-danger-text">
          <EntryFailure entry={entry} retryText={t(failure)} />
        </Note>
      )}
      {entry.status === 'cancelled' && canRetry && (
        <Note icon={<CircleSlash />} className="text-text">
          <Trans
            t={t}
            i18nKey="transcriptCancelled"
            components={{
              regenerateIcon: (
                <RefreshCw role="img" aria-label={t('regenerateTranscript')} className="inline size-3.5 align-[-2px]" />
              ),
            }}
          />
        </Note>
      )}
      {isInFlightHistoryEntry(entry) && (
        <Note icon={<Spinner />} className="text-accent-text">
          {t('processing')}
        </Note>
      )}
      {Boolean(entry.audioTimestamp) && (
        <Note icon={<AudioLines />} className="text-xs/5">
          {isAudioDeleted ? t('audioDeleted') : t(isAsk ? 'questionAudioSaved' : 'audioReady')}
        </Note>
      )}
    </>
  )
}

/**
 * The caller's classes come last, so twMerge lets them replace the muted colour or the text size.
 */
const Note = ({ icon, className, children }: { icon: ReactNode; className: string; children: ReactNode }) => (
  <p
    className={twMerge(
      'flex gap-1.5 text-[0.8125rem]/5 text-muted [&>svg]:h-5 [&>svg]:w-3.5 [&>svg]:shrink-0',
      className,
    )}
  >
    {icon}
    <span>{children}</span>
  </p>
)
