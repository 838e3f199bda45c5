/**
 * The recordings that belong to history entries. One that cannot be written to disk stays in memory until it has been transcribed,
 * its entry is deleted or a later write succeeds.
 */
import { createError, errorMessage } from '../shared/errors'
import { isNamespaceRetired } from './settings/storageNamespace'

const unsaved = new Map<number, Blob>()

/** Never rejects. */
export async function saveRecording(
  recording: Blob,
  timestamp: number,
  namespace: string,
): Promise<{ isDiskFull: boolean }> {
  // The account's data has been deleted meanwhile.
  if (isNamespaceRetired(namespace)) return { isDiskFull: false }
  const failure = await writeToDisk(recording, timestamp)
  if (failure) {
    console.warn('The recording is kept in memory, because it cannot be saved:', failure)
    unsaved.set(timestamp, recording)
  } else {
    for (const [earlier, other] of unsaved) {
      if (await writeToDisk(other, earlier)) break
      unsaved.delete(earlier)
    }
  }
  return { isDiskFull: /ENOSPC|EDQUOT/.test(failure ?? '') }
}

/** Returns what went wrong, if anything. */
async function writeToDisk(recording: Blob, timestamp: number): Promise<string | undefined> {
  try {
    const answer = await window.desktopAPI.audio.saveAudio(await recording.arrayBuffer(), timestamp)
    return answer.success ? undefined : answer.error
  } catch (error) {
    return errorMessage(error)
  }
}

export async function loadRecording(timestamp: number): Promise<Blob> {
  const recording = unsaved.get(timestamp)
  if (recording) return recording
  const answer = await window.desktopAPI.audio.loadAudio(timestamp).catch(() => undefined)
  if (!answer?.success) throw createError('AUDIO_LOAD_FAILED')
  return new Blob([new Uint8Array(answer.audioBlob)], { type: 'audio/webm' })
}

/** The timestamps of all recordings that can be loaded. */
export const listRecordings = async (): Promise<Set<number>> =>
  new Set([...(await window.desktopAPI.audio.listAudio()), ...unsaved.keys()])

/** Returns whether the recording was only in memory. */
export const dropUnsavedRecording = (timestamp: number): boolean => unsaved.delete(timestamp)
