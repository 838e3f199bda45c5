import { deleteOldRecordings } from '../../../services/oldRecordings'
import { saveRecording } from '../../../services/recordings'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { askFields, type TranscriptionHistory } from '../../hooks/useTranscriptionProcessor/historyCheckpoint'
import type { Recording } from './recording'

/** A smaller clip comes from an accidental key press. */
const WORTH_KEEPING_BYTES = 10_000

/** The last cancelled dictation. A hotkey can recover it until the next recording starts. */
export interface CancelledClip {
  audioBlob: Blob
  /** The timestamp of its history entry; undefined if it was too short for one. */
  entry: Promise<number | undefined>
}

/** Stores a cancelled recording in the history, so that it can still be transcribed after an accidental cancel. */
export async function keepCancelledRecording(
  audioBlob: Blob,
  {
    mode,
    selectedText,
    providerMode,
    storageNamespace,
  }: Pick<Recording, 'mode' | 'selectedText' | 'providerMode' | 'storageNamespace'>,
  history: TranscriptionHistory,
): Promise<number | undefined> {
  if (audioBlob.size <= WORTH_KEEPING_BYTES) return undefined
  const timestamp = Date.now()
  await saveRecording(audioBlob, timestamp, storageNamespace)
  const entry: HistoryEntry = {
    text: '',
    timestamp,
    audioTimestamp: timestamp,
    status: 'cancelled',
    error: 'CANCELLED',
    serviceMode: providerMode,
    ...askFields({ mode, selectedText }),
  }
  history.addTranscriptionToHistory(entry, storageNamespace)
  void deleteOldRecordings(timestamp, storageNamespace)
  return timestamp
}
