/*
 * The row of buttons for one history entry: copy, play, download, run again, cancel and delete.
 * What is enabled follows from the entry's status, its audio and the flags from the parent. Apart
 * from copying and the Ask button, the work is left to the parent's `handlers`.
 */
import { Check, Copy, Download, Play, RefreshCw, Sparkles, Square, Trash2, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { twMerge } from 'tailwind-merge'
import { isInFlightHistoryEntry } from '../../../services/settings/historyEntryStatus'
import { isContextActionEntry, textOrQuestion } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { retryClassesFor } from '../../components/EntryFailure'
import { IconButton } from '../../components/ui/IconButton'
import { useBriefly } from '../../hooks/useBriefly'

/**
 * How long the check mark replaces the copy icon.
 */
const COPIED_MS = 1500

export interface HistoryRowHandlers {
  /**
   * Selection identifies an entry by its timestamp; the other handlers get the whole entry.
   */
  select: (timestamp: number, isSelected: boolean) => void
  play: (entry: HistoryEntry) => void
  download: (entry: HistoryEntry) => void
  regenerate: (entry: HistoryEntry) => void
  cancel: (entry: HistoryEntry) => void
  delete: (entry: HistoryEntry) => void
}

export interface HistoryEntryActionsProps {
  entry: HistoryEntry
  isPlaying: boolean
  isAudioLoading: boolean
  isAudioDeleted: boolean
  isRegenerating: boolean
  handlers: HistoryRowHandlers
}

export function HistoryEntryActions({
  entry,
  isPlaying,
  isAudioLoading,
  isAudioDeleted,
  isRegenerating,
  handlers,
}: HistoryEntryActionsProps) {
  const { t } = useTranslation('history', { keyPrefix: 'item' })
  // An entry can still carry an audio timestamp after its audio was deleted, so both are checked.
  const hasAudio = Boolean(entry.audioTimestamp) && !isAudioDeleted
  // Set only when there is no audio, to explain the disabled buttons.
  const noAudio = hasAudio ? undefined : t('audioUnavailable')
  // An entry without a status counts as completed.
  const isCompleted = (entry.status ?? 'completed') === 'completed'
  const retryClasses = retryClassesFor(entry)
  // The notes of an unfinished entry point at its buttons, and a playing one needs its stop button.
  const staysVisible = isPlaying || !isCompleted
  // The buttons fade only on wider screens with a precise pointer, where hovering can bring them
  // back. Touch screens always show them, and keyboard focus within the group reveals them too. An
  // Ask entry needs no audio to run again, so its button is disabled only while the entry is in
  // flight. The same request serves a completed entry, under the label for showing it in Ask.
  return (
    <div
      className={twMerge(
        'flex gap-0.5 transition-opacity',
        !staysVisible && 'md:pointer-fine:not-group-focus-within:not-group-hover:opacity-0',
      )}
    >
      <CopyButton text={textOrQuestion(entry)} />
      <IconButton
        label={t(isPlaying ? 'stopAudio' : 'playAudio')}
        tooltip={noAudio}
        variant={isPlaying ? 'secondary' : 'ghost'}
        disabled={!hasAudio || isAudioLoading}
        onClick={() => handlers.play(entry)}
      >
        {isPlaying ? <Square /> : <Play />}
      </IconButton>
      <IconButton
        label={t('downloadAudio')}
        tooltip={noAudio}
        disabled={!hasAudio}
        onClick={() => handlers.download(entry)}
      >
        <Download />
      </IconButton>
      {isContextActionEntry(entry) ? (
        <IconButton
          label={t(isCompleted ? 'showInAsk' : 'retryContextAction')}
          className={retryClasses}
          disabled={isInFlightHistoryEntry(entry)}
          onClick={() => window.desktopAPI.contextSession.requestRegenerate(entry.timestamp)}
        >
          {isCompleted ? <Sparkles /> : <RefreshCw />}
        </IconButton>
      ) : (
        <IconButton
          label={t('regenerateTranscript')}
          className={retryClasses}
          aria-busy={isRegenerating}
          disabled={!hasAudio || isRegenerating}
          onClick={() => handlers.regenerate(entry)}
        >
          <RefreshCw className={isRegenerating ? 'text-accent-text motion-safe:animate-spin' : undefined} />
        </IconButton>
      )}
      {isInFlightHistoryEntry(entry) && (
        <IconButton label={t('cancelProcessing')} onClick={() => handlers.cancel(entry)}>
          <X />
        </IconButton>
      )}
      <IconButton label={t('deleteEntry')} className="hover:text-danger-text" onClick={() => handlers.delete(entry)}>
        <Trash2 />
      </IconButton>
    </div>
  )
}

/**
 * With an empty text there is nothing to copy, and the button is disabled.
 */
function CopyButton({ text }: { text: string }) {
  const { t } = useTranslation('history')
  const [isCopied, setCopied] = useBriefly(COPIED_MS)

  async function copy() {
    // The check mark waits for the clipboard write, which can be refused. A failure is logged and
    // shown as a toast, and the icon stays as it was.
    try {
      await navigator.clipboard.writeText(text)
      setCopied(true)
    } catch (error) {
      console.error('Failed to copy a history entry:', error)
      toast.error(t('toasts.copyFailed'))
    }
  }
  return (
    <IconButton label={t('item.copyText')} disabled={!text} onClick={copy}>
      {isCopied ? <Check className="text-success-text" /> : <Copy />}
    </IconButton>
  )
}
