/** Deletes saved recordings that are no longer needed. All accounts share one folder, and only histories say whose a recording is. */
import { type HistoryEntry, recordingOf } from '../shared/historyEntry'
import { recordingsInFallbackCopies } from './settings/accountHistory'
import { isInFlightHistoryEntry } from './settings/historyEntryStatus'
import { getTranscriptionHistory } from './settings/historySettings'
import { getStorageNamespace } from './settings/storageNamespace'
import { NO_SPEECH_DETECTED } from './transcriptRegenerator/transcribeAgain'
import { on } from './windowEvents'

const KEPT = 60

/** The recordings that other accounts' entries name. They do not change while this account is signed in. */
let others: { namespace: string; recordings: Set<number> } | undefined

/** For the main window, once, when it starts. */
export async function cleanUpRecordings(): Promise<void> {
  const { audio } = window.desktopAPI
  on('storage-namespace-changed', () => {
    others = undefined
  })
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
    const recordings = [...recordingsOf(entries.toReversed())]
    if (recordings.length < KEPT) return
    const ofOthers = await recordingsOfOthers(namespace)
    for (const recording of recordings.slice(KEPT)) {
      const isNeeded = recording === justMade || needed.has(recording) || ofOthers.has(recording)
      if (!isNeeded) await audio.deleteAudio(recording)
    }
  } catch (error) {
    console.warn('Old recordings stay for now:', error)
  }
}

/** Asked for at the start, before a dictation pushes a recording out: reading whole histories would hold it up. */
async function recordingsOfOthers(namespace: string): Promise<Set<number>> {
  if (others?.namespace === namespace) return others.recordings
  const listed = await window.desktopAPI.audio.listOthers(namespace)
  others = { namespace, recordings: new Set([...listed, ...recordingsInFallbackCopies(namespace)]) }
  return others.recordings
}

/** Goes by the status, because Ask keeps its text elsewhere. A recording without speech has nothing to transcribe. */
const isStillToBeTranscribed = (entry: HistoryEntry) =>
  isInFlightHistoryEntry(entry) || (entry.status === 'failed' && entry.error !== NO_SPEECH_DETECTED)
