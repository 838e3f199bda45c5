import type { HistoryEntry } from '../../../shared/historyEntry'
import {
  askFields,
  saveRecording,
  type TranscriptionHistory,
} from '../../hooks/useTranscriptionProcessor/historyCheckpoint'
import type { Recording } from './recording'

/** A shorter clip is a slip of the finger. */
const WORTH_KEEPING_BYTES = 10_000

/** The newest dictation that was cancelled: until the next one begins, a hotkey brings it back. */
export interface CancelledClip {
  audioBlob: Blob
  /** Of its entry in the history, unless that cannot bring the recording back. */
  entry: Promise<number | undefined>
}

/** Whoever cancelled by mistake finds the recording in the history and can have it transcribed after all. */
export async function keepCancelledRecording(
  audioBlob: Blob,
  { mode, selectedText, providerMode, storageNamespace }: Recording,
  history: TranscriptionHistory,
): Promise<number | undefined> {
  if (audioBlob.size <= WORTH_KEEPING_BYTES) return undefined
  const timestamp = Date.now()
  const isAudioSaved = await saveRecording(audioBlob, timestamp, storageNamespace)
  const entry: HistoryEntry = {
    text: '',
    timestamp,
    audioTimestamp: isAudioSaved ? timestamp : null,
    status: 'cancelled',
    error: 'CANCELLED',
    serviceMode: providerMode,
    ...askFields({ mode, selectedText }),
  }
  history.addTranscriptionToHistory(entry, storageNamespace)
  return isAudioSaved ? timestamp : undefined
}
