/*
 * Turns the buttons of a transcript row into service calls and reports their results as toasts.
 * The entry's timestamp is its key throughout: regenerating, cancelling, stopping playback and
 * deleting find the entry by it. The handlers are returned together with the state they change, so
 * that the list can show the open details, the playing row, the rows that are leaving and a busy
 * flag from one source.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { cancelEntryProcessing } from '../../../services/historyCancellation'
import { getLastSelectedStyleMode } from '../../../services/settings/formattingSettings'
import { deleteTranscriptionHistoryItem } from '../../../services/settings/historySettings'
import { REGENERATION_CANCELLED, regenerateHistoryEntry } from '../../../services/transcriptRegenerator'
import { textOrQuestion } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { showUndoDeleteToast } from '../../components/ui/showUndoDeleteToast'
import { focusPageStart } from '../../components/ui/useReturnFocus'
import { useDialog } from '../../hooks/useDialog'
import { useRecordingPlayer } from '../../hooks/useRecordingPlayer'
import { useRowExit } from '../../hooks/useRowExit'
import { useStableHandlers } from '../../hooks/useStableHandlers'

type Action = 'openDetails' | 'play' | 'copy' | 'regenerate' | 'cancel' | 'delete'
export type TranscriptHandlers = Record<Action, (entry: HistoryEntry) => void>

/** What the recent transcripts' buttons do, and the state that they show. */
export function useTranscriptActions() {
  const { t } = useTranslation('homeRecentTranscripts', { keyPrefix: 'toast' })
  const player = useRecordingPlayer((failure) =>
    toast.error(t(failure === 'not-loaded' ? 'audioMissing' : 'audioError')),
  )
  const details = useDialog<HistoryEntry>()
  const { leave, leaving } = useRowExit<number>()
  // Timestamp of the entry being regenerated, or undefined for none. `isBusy` compares with
  // undefined instead of testing truthiness, so even a timestamp of 0 would count as busy.
  const [regenerating, setRegenerating] = useState<number>()

  const handlers = useStableHandlers<TranscriptHandlers>({
    openDetails: details.open,
    play: player.toggle,

    async copy(entry) {
      try {
        // Awaited so that a rejected clipboard write lands in the catch below and no success toast
        // appears before the text is copied.
        await navigator.clipboard.writeText(textOrQuestion(entry))
        toast.success(t('copySuccess'))
      } catch (error) {
        console.error('RecentTranscriptsList: Failed to copy transcript', error)
        toast.error(t('copyError'))
      }
    },

    async regenerate({ timestamp }) {
      setRegenerating(timestamp)
      try {
        const result = await regenerateHistoryEntry({
          timestamp,
          styleMode: getLastSelectedStyleMode(),
          isFromPage: true,
        })
        // The Ask window takes over.
        if (result.success && result.contextAction) return
        // A cancelled regeneration matches neither branch and ends without a toast here, because
        // `cancel` shows its own.
        if (result.success) toast.success(t('regenerateSuccess'))
        else if (result.error !== REGENERATION_CANCELLED) toast.error(t('regenerateError'))
      } catch (error) {
        console.error('Failed to regenerate transcript:', error)
        toast.error(t('regenerateError'))
      } finally {
        // Runs after the early return above as well as after success, failure and a thrown error,
        // so the busy state cannot outlive the request.
        setRegenerating(undefined)
      }
    },

    cancel({ timestamp }) {
      focusPageStart()
      cancelEntryProcessing(timestamp)
      toast.success(t('processingCancelled'))
    },

    delete({ timestamp }) {
      focusPageStart()
      player.stop(timestamp)
      // The deletion is handed over as a callback: this handler removes nothing itself, which
      // leaves room for the undo.
      showUndoDeleteToast(leave, timestamp, () => deleteTranscriptionHistoryItem(timestamp), {
        message: t('deleted'),
        undoLabel: t('undo'),
      })
    },
  })

  return {
    handlers,
    details,
    leaving,
    playing: player.playing,
    regenerating,
    isBusy: player.isLoading || regenerating !== undefined,
  }
}
