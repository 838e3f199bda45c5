import { deleteOldRecordings } from '../../../services/oldRecordings'
import { saveRecording } from '../../../services/recordings'
import type * as historySettings from '../../../services/settings/historySettings'
import { hasRegenerationTakeover } from '../../../services/transcriptRegenerator/takeover'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { DictationRun, StoppedRecording } from './dictationRun'

/** The history operations that a dictation uses. */
export type TranscriptionHistory = Pick<
  typeof historySettings,
  | 'getTranscriptionHistory'
  | 'addTranscriptionToHistory'
  | 'updateTranscriptionHistoryEntry'
  | 'cancelTranscriptionHistoryEntry'
>

export type HistoryCheckpoint = ReturnType<typeof createHistoryCheckpoint>

/**
 * Saves the audio and a pending history entry as soon as processing starts, so that the dictation can be transcribed again
 * whatever happens. The paste does not wait for this.
 */
export function createHistoryCheckpoint({ recording, history, entryTimestamp: timestamp, signal }: DictationRun) {
  const { audioBlob, serviceMode, storageNamespace } = recording
  let isDiskFull = false
  /** A silent recording gets its entry only once there is something to keep, so that an accidental key press leaves none. */
  let ready = recording.snapshot.silent_hint ? undefined : addPendingEntry()

  async function addPendingEntry() {
    if (audioBlob) ({ isDiskFull } = await saveRecording(audioBlob, timestamp, storageNamespace))
    const entry = { text: '', timestamp, audioTimestamp: audioBlob && timestamp, serviceMode }
    history.addTranscriptionToHistory(
      { ...entry, ...askFields(recording), status: 'pending', error: null },
      storageNamespace,
    )
    recording.onStored?.()
    void deleteOldRecordings(timestamp, storageNamespace)
  }

  /** True if the user started a regeneration of the entry, which then provides its text. */
  const isTakenOver = () =>
    hasRegenerationTakeover(timestamp) ||
    history
      .getTranscriptionHistory(storageNamespace)
      .some((entry) => entry.timestamp === timestamp && entry.regenerationStartedAt)

  /** Throws if the run was cancelled or its entry was taken over. */
  function throwIfStale(): void {
    signal.throwIfAborted()
    if (isTakenOver()) throw new Error('The recording is being processed again.')
  }

  /** A failed history write must not fail the dictation. */
  async function settle(change: () => unknown) {
    try {
      ready ??= addPendingEntry()
      await ready
      if (!isTakenOver()) change()
    } catch (error) {
      console.error('Failed to update the history of a dictation:', error)
    }
  }

  const update = (changes: Partial<HistoryEntry>) =>
    settle(() => history.updateTranscriptionHistoryEntry(timestamp, changes, storageNamespace))
  const fail = (error: string) => update({ status: 'failed', error })
  return {
    timestamp,
    /** Whether the recording could not be saved for that reason. Known once an update has resolved. */
    isDiskFull: () => isDiskFull,
    isTakenOver,
    throwIfStale,
    update,
    /** Keeps the text as spoken, in case its rewrite fails. */
    keepText: (text: string) => update({ text }),
    complete: (text: string) => update({ text, status: 'completed', error: null, updatedAt: Date.now() }),
    fail,
    /** The service heard no words either. For a silent recording there is nothing to try again. */
    failWithoutSpeech: async (error: string) => {
      if (ready) await fail(error)
    },
    cancel: () => settle(() => history.cancelTranscriptionHistoryEntry(timestamp, storageNamespace)),
  }
}

/** The extra fields of a spoken question's entry. Empty for a dictation. */
export const askFields = ({ mode, selectedText = '' }: Pick<StoppedRecording, 'mode' | 'selectedText'>) =>
  mode === 'prompt' ? { kind: 'context_action' as const, contextAction: { selection: selectedText } } : {}
