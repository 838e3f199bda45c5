import { saveRecording, type TranscriptionHistory } from '../../hooks/useTranscriptionProcessor/historyCheckpoint'
import type { Recording } from './recording'

/** A shorter clip is a slip of the finger. */
const WORTH_KEEPING_BYTES = 10_000

/** Whoever cancelled by mistake finds the recording in the history and can have it transcribed after all. */
export async function keepCancelledRecording(
  audioBlob: Blob,
  { mode, selectedText, providerMode }: Recording,
  history: TranscriptionHistory,
): Promise<void> {
  if (audioBlob.size <= WORTH_KEEPING_BYTES) return
  const timestamp = Date.now()
  const isAudioSaved = await saveRecording(audioBlob, timestamp)
  history.addTranscriptionToHistory({
    text: '',
    timestamp,
    audioTimestamp: isAudioSaved ? timestamp : null,
    status: 'cancelled',
    error: 'CANCELLED',
    serviceMode: providerMode,
    ...(mode === 'prompt' && { kind: 'context_action', contextAction: { selection: selectedText } }),
  })
}
