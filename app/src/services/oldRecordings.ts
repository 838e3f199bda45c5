/** Deletes saved recordings that are no longer needed. All accounts share one folder, and only histories say whose a recording is. */
import { type HistoryEntry, recordingOf } from '../shared/historyEntry'
import { recordingsInFallbackCopies } from './settings/accountHistory'
import { isInFlightHistoryEntry } from './settings/historyEntryStatus'
import { getTranscriptionHistory } from './settings/historySettings'
import { getStorageNamespace } from './settings/storageNamespace'
import { NO_SPEECH_DETECTED } from './transcriptRegenerator/transcribeAgain'

const KEPT = 60

/** For the main window, once, when it starts. */
export async function cleanUpRecordings(): Promise<void> {
  const { audio } = window.desktopAPI
  try {
    // Listed before a new recording can be saved, because its entry follows a moment later.
    const saved = await audio.listAudio()
    const own = getTranscriptionHistory().map(recordingOf)
    const named = new Set([...own, ...recordingsInFallbackCopies()])
    const unnamed = saved.filter((recording) => !named.has(recording))
    if (unnamed.length) await audio.deleteUnnamed(unnamed)
  } catch (error) {
    console.warn('The recordings of deleted entries stay for now:', error)
  }
  await deleteOldRecordings()
}

/** Keeps the account's newest recordings. `justMade` is one of them even if the clock has been set back. */
export async function deleteOldRecordings(justMade?: number, namespace = getStorageNamespace()): Promise<void> {
  const { audio } = window.desktopAPI
  try {
    const saved = new Set(await audio.listAudio())
    const entries = getTranscriptionHistory(namespace).filter((entry) => saved.has(recordingOf(entry)))
    const recordingsOf = (list: HistoryEntry[]) => new Set(list.map(recordingOf))
    const needed = recordingsOf(entries.filter(isStillToBeTranscribed))
    const old = [...recordingsOf(entries.toReversed())].slice(KEPT)
    for (const recording of old) {
      if (recording !== justMade && !needed.has(recording)) await audio.deleteAudio(recording)
    }
  } catch (error) {
    console.warn('Old recordings stay for now:', error)
  }
}

/** Goes by the status, because Ask keeps its text elsewhere. A recording without speech has nothing to transcribe. */
const isStillToBeTranscribed = (entry: HistoryEntry) =>
  isInFlightHistoryEntry(entry) || (entry.status === 'failed' && entry.error !== NO_SPEECH_DETECTED)
