import type { HistoryEntry, ServiceMode } from '../../../shared/historyEntry'

/** The operations of the account's history that a dictation uses. */
export interface TranscriptionHistory {
  getTranscriptionHistory: () => HistoryEntry[]
  addTranscriptionToHistory: (entry: HistoryEntry) => void
  updateTranscriptionHistoryEntry: (timestamp: number, changes: Partial<HistoryEntry>) => HistoryEntry | null
  cancelTranscriptionHistoryEntry: (timestamp: number) => HistoryEntry | null
}

export type HistoryCheckpoint = ReturnType<typeof createHistoryCheckpoint>

/**
 * Keeps a dictation from the moment its processing begins: a pending entry, with the recording, from which the text can be
 * made again whatever happens. The text never waits for it.
 */
export function createHistoryCheckpoint(
  audioBlob: Blob | null,
  { serviceMode, history }: { serviceMode: ServiceMode; history: TranscriptionHistory },
) {
  const timestamp = Date.now()
  const ready = addPendingEntry()

  async function addPendingEntry() {
    const isAudioSaved = audioBlob !== null && (await saveRecording(audioBlob, timestamp))
    history.addTranscriptionToHistory({
      text: '',
      timestamp,
      audioTimestamp: isAudioSaved ? timestamp : null,
      status: 'pending',
      error: null,
      serviceMode,
    })
  }

  /** Whether the user has the entry transcribed anew: then its text comes from there. */
  const isTakenOver = () =>
    history.getTranscriptionHistory().some((entry) => entry.timestamp === timestamp && entry.regenerationStartedAt)

  /** A history that cannot be written holds up no dictation. */
  async function settle(change: () => unknown) {
    try {
      await ready
      if (!isTakenOver()) change()
    } catch (error) {
      console.error('Failed to update the history of a dictation:', error)
    }
  }

  return {
    timestamp,
    isTakenOver,
    complete: (text: string) =>
      settle(() =>
        history.updateTranscriptionHistoryEntry(timestamp, { text, status: 'completed', updatedAt: Date.now() }),
      ),
    fail: (error: string) =>
      settle(() => history.updateTranscriptionHistoryEntry(timestamp, { status: 'failed', error })),
    cancel: () => settle(() => history.cancelTranscriptionHistoryEntry(timestamp)),
  }
}

/** Answers whether the recording can be played and transcribed again later. */
export async function saveRecording(audioBlob: Blob, timestamp: number): Promise<boolean> {
  try {
    const answer = await window.desktopAPI.audio.saveAudio(await audioBlob.arrayBuffer(), timestamp)
    if (answer.success) return true
    console.warn('Audio save failed, removing audioTimestamp from entry', answer.error)
  } catch (error) {
    console.error('Failed to save audio for history:', error)
  }
  return false
}
