/*
 * Assembles the history page and connects its rows and dialogs to the history, the audio player
 * and regeneration. The hooks hold the state; the page combines their values into props for each
 * row and gives all rows one shared handlers object. Deleting a single entry goes straight to a
 * deletion with undo, whereas deleting the selection or clearing everything first passes through a
 * dialog. Removing an entry also involves the player, so that its sound does not outlast its row.
 */
import { ArrowLeft, Infinity as Unlimited } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { toast } from 'sonner'
import { cancelEntryProcessing } from '../../../services/historyCancellation'
import { isHistorySyncActive } from '../../../services/sync/syncSwitches'
import { errorCode } from '../../../shared/errors'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { Page } from '../../components/layout/Page'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { focusPageStart } from '../../components/ui/useReturnFocus'
import { useDeletedRecordings } from '../../hooks/useDeletedRecordings'
import { useDialog } from '../../hooks/useDialog'
import { useRecordingPlayer } from '../../hooks/useRecordingPlayer'
import { useStableHandlers } from '../../hooks/useStableHandlers'
import { type DeleteRequest, HistoryDeleteDialog } from './HistoryDeleteDialog'
import type { HistoryRowHandlers } from './HistoryEntryActions'
import { HistoryEntryRow } from './HistoryEntryRow'
import { HistoryList } from './HistoryList'
import { HistorySelectionControls } from './HistorySelectionControls'
import { downloadRecording } from './historyFiles'
import { RegenerateDialog } from './RegenerateDialog'
import { useHistoryPage } from './useHistoryPage'
import { useRegeneration } from './useRegeneration'

/**
 * Gives each way playback can fail its own message. The literal types let the translation function
 * check the keys.
 */
const PLAYBACK_FAILURES = {
  'not-loaded': 'toasts.audioLoadPlaybackFailed',
  'not-started': 'toasts.unableToPlayAudio',
  interrupted: 'toasts.audioPlaybackError',
} as const

export function HistoryPage() {
  const { t } = useTranslation('history')
  const navigate = useNavigate()
  const history = useHistoryPage()
  const player = useRecordingPlayer((failure) => toast.error(t(PLAYBACK_FAILURES[failure])))
  const regeneration = useRegeneration()
  // One dialog serves both bulk deletions, and the action in its target tells them apart on
  // confirmation.
  const deleteDialog = useDialog<DeleteRequest>()
  // Looked up once for the whole list; each row then gets just a boolean.
  const deletedRecordings = useDeletedRecordings(history.entries)

  async function download(entry: HistoryEntry) {
    try {
      await downloadRecording(entry)
      toast.success(t('toasts.audioDownloaded'))
    } catch (error) {
      console.error('History audio download failed:', error)
      // Only a recording that could not be loaded gets the specific message. Any other failure,
      // such as one while saving, gets the general one, with details in the console.
      const isMissing = errorCode(error) === 'AUDIO_LOAD_FAILED'
      toast.error(t(isMissing ? 'toasts.audioLoadDownloadFailed' : 'toasts.unableToDownloadAudio'))
    }
  }

  // The rows are memoised, so a handlers object that changed on each render would redraw all of
  // them, for instance whenever playback starts or one checkbox is ticked.
  const handlers = useStableHandlers<HistoryRowHandlers>({
    select: history.select,
    play: player.toggle,
    download,
    regenerate: regeneration.open,
    cancel({ timestamp }) {
      // Moves the focus first, since the cancel button goes away once the entry is no longer being
      // processed.
      focusPageStart()
      cancelEntryProcessing(timestamp)
      toast.success(t('page.processingCancelled'))
    },
    delete({ timestamp }) {
      // The pressed button sits in the row that is about to leave, so the focus is moved before
      // the deletion starts.
      focusPageStart()
      player.stop(timestamp)
      history.deleteWithUndo(timestamp)
    },
  })

  function confirmDelete(options: { everywhere: boolean }) {
    // Clearing everything stops the player whichever entry is playing. The choice to delete
    // everywhere matters only here; the selection is deleted without it.
    if (deleteDialog.target?.action === 'clearAll') {
      player.stop()
      history.clearAll(options)
      return
    }
    // Passes the player only the timestamps being deleted, so an entry outside the selection is
    // not asked to stop.
    for (const { timestamp } of history.selected) player.stop(timestamp)
    history.deleteSelected()
  }

  // Rows are keyed by timestamp, so no two entries may share one. Only the playing row gets
  // isPlaying, but all rows get the same isAudioLoading. An entry without a recording looks up NaN
  // among the deleted ones. Whether clearing can reach other devices is read at the click, not at
  // render. The delete dialog takes its key from the hook, so a new key gives it fresh state.
  return (
    <Page
      title={t('header.title')}
      description={t('header.description')}
      help={
        <HelpPopover label={t('header.title')} docs="core/history">
          {t('header.help')}
        </HelpPopover>
      }
      actions={
        <Card
          role="note"
          aria-label={t('header.retention')}
          className="flex h-8 items-center gap-2 rounded-lg px-3 text-[0.8125rem] text-muted"
        >
          <Unlimited className="size-4" />
          {t('header.unlimited')}
        </Card>
      }
    >
      <Card className="overflow-clip">
        {history.entries.length > 0 && (
          <HistorySelectionControls
            selectedCount={history.selected.length}
            isAllSelected={history.isAllSelected}
            onToggleAll={history.toggleAll}
            onExport={history.exportSelected}
            onDeleteSelected={() => deleteDialog.open({ action: 'selected', count: history.selected.length })}
            onClearAll={() => deleteDialog.open({ action: 'clearAll', canClearEverywhere: isHistorySyncActive() })}
          />
        )}
        <HistoryList entries={history.entries} restoring={history.restoring}>
          {(entry) => (
            <HistoryEntryRow
              key={entry.timestamp}
              entry={entry}
              isSelected={history.isSelected(entry.timestamp)}
              isPlaying={player.playing === entry.timestamp}
              isAudioLoading={player.isLoading}
              isAudioDeleted={deletedRecordings.has(Number(entry.audioTimestamp))}
              isRegenerating={regeneration.running === entry.timestamp}
              leavingIndex={history.leaving.get(entry.timestamp)}
              handlers={handlers}
            />
          )}
        </HistoryList>
      </Card>
      <Button variant="ghost" size="sm" className="-mt-2 self-start text-muted" onClick={() => navigate('/')}>
        <ArrowLeft />
        {t('page.backToHome')}
      </Button>

      {deleteDialog.target && (
        <HistoryDeleteDialog
          key={deleteDialog.key}
          open={deleteDialog.isOpen}
          request={deleteDialog.target}
          onClose={deleteDialog.close}
          onConfirm={confirmDelete}
        />
      )}
      <RegenerateDialog regeneration={regeneration} />
    </Page>
  )
}
