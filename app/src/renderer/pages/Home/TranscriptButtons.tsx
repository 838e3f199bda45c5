/*
 * Draws the play, copy and regenerate buttons for one entry, deriving their labels, icons and
 * disabled states from the entry and the flags passed in. A click hands the entry to the matching
 * handler. For an Ask entry the last button opens or retries it in Ask, though it calls the same
 * regenerate handler.
 */
import { Copy, Pause, Play, RefreshCw, Sparkles } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isInFlightHistoryEntry } from '../../../services/settings/historyEntryStatus'
import { isContextActionEntry, textOrQuestion } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { retryClassesFor } from '../../components/EntryFailure'
import { IconButton } from '../../components/ui/IconButton'
import type { TranscriptHandlers } from './useTranscriptActions'

export interface TranscriptButtonsProps {
  entry: HistoryEntry
  isPlaying: boolean
  isRegenerating: boolean
  /** A recording loads or a regeneration runs, of any entry. */
  isBusy: boolean
  handlers: TranscriptHandlers
  /**
   * A row leaves this out, while the dialog asks for the bottom.
   */
  tooltipSide?: 'bottom'
}

function getRegenerateAction(entry: HistoryEntry) {
  if (!isContextActionEntry(entry)) return { label: 'tooltipRegenerate', Icon: RefreshCw } as const
  // A missing status counts as completed, so such an Ask entry is offered for opening. Any other
  // status, 'cancelled' for example, gives the retry label.
  const isAnswered = (entry.status ?? 'completed') === 'completed'
  return isAnswered
    ? ({ label: 'tooltipOpenInAsk', Icon: Sparkles } as const)
    : ({ label: 'tooltipRetryInAsk', Icon: RefreshCw } as const)
}

/** Play, copy and regenerate: what a row and its dialog both offer. */
export function TranscriptButtons({
  entry,
  isPlaying,
  isRegenerating,
  isBusy,
  handlers,
  tooltipSide,
}: TranscriptButtonsProps) {
  const { t } = useTranslation('homeRecentTranscripts')
  // Without audio the play button is absent, whereas the regenerate button stays in place and is
  // disabled if it needs the audio.
  const hasAudio = Boolean(entry.audioTimestamp)
  // An Ask entry needs no audio, but must no longer be in flight. Any other entry needs its audio,
  // whatever its status.
  const canRegenerate = isContextActionEntry(entry) ? !isInFlightHistoryEntry(entry) : hasAudio
  const { label, Icon } = getRegenerateAction(entry)
  return (
    <>
      {hasAudio && (
        <IconButton
          label={t(isPlaying ? 'tooltipPause' : 'tooltipPlay')}
          tooltipSide={tooltipSide}
          variant={isPlaying ? 'secondary' : 'ghost'}
          aria-pressed={isPlaying}
          disabled={isBusy}
          onClick={() => handlers.play(entry)}
        >
          {isPlaying ? <Pause /> : <Play />}
        </IconButton>
      )}
      <IconButton
        label={t('tooltipCopy')}
        tooltipSide={tooltipSide}
        disabled={!textOrQuestion(entry)}
        onClick={() => handlers.copy(entry)}
      >
        <Copy />
      </IconButton>
      <IconButton
        label={t(label)}
        tooltipSide={tooltipSide}
        className={retryClassesFor(entry)}
        aria-busy={isRegenerating}
        disabled={isBusy || !canRegenerate}
        onClick={() => handlers.regenerate(entry)}
      >
        <Icon className={isRegenerating ? 'text-accent-text motion-safe:animate-spin' : undefined} />
      </IconButton>
    </>
  )
}
