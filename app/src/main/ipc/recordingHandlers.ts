/*
 * Gives pages access to saved recordings and to the pieces of a recording that is still running.
 * Requests for saved recordings run inside reportFailure with a message of their own, apart from
 * the plain listing, and answer with an object that has a success field. The pieces of a running
 * recording arrive through listeners, which have no answer, so their errors end as warnings in the
 * log.
 */
import path from 'node:path'
import { app } from 'electron'
import { errorMessage } from '../../shared/errors'
import { answer, listen } from '../messaging/channels'
import { failure, reportFailure } from '../messaging/outcomes'
import { createRecordings } from '../storage/recordings'
import { createUnfinishedRecording } from '../storage/unfinishedRecording'

/**
 * A function, so that the folder is worked out when it is needed and not when this module loads.
 */
export const getRecordingsFolder = () => path.join(app.getPath('userData'), 'audio')

/** The store of saved recordings, which the main window and the floating button use. */
export function setupRecordingHandlers(): void {
  const recordings = createRecordings(getRecordingsFolder)

  const save = (audio: unknown, timestamp: number, source?: { mimeType?: string; filePath?: string }) =>
    reportFailure(`[DEBUG] Failed to save audio file for timestamp ${timestamp}`, async () => {
      const file = await recordings.save(audio, timestamp, source)
      console.log(`[DEBUG] Audio file saved successfully: ${file}`)
      return { success: true, path: file }
    })
  const load = (timestamp: number) =>
    reportFailure('Failed to load audio file', async () => {
      const audioBlob = await recordings.load(timestamp)
      // A recording that does not exist is an ordinary outcome and answers with a failure, without
      // an exception.
      return audioBlob ? { success: true, audioBlob } : failure('Audio file not found')
    })
  const remove = (timestamp: number) =>
    reportFailure('Failed to delete audio file', async () => {
      await recordings.remove(timestamp)
      return { success: true }
    })
  const keepNewest = (count?: number) =>
    reportFailure('Failed to cleanup old audio files', async () => {
      // The store returns the names of the files it removed, and they are used only for the log. A
      // missing count is passed on as undefined, which leaves the number to the store.
      for (const name of await recordings.keepNewest(count)) console.log(`Cleaned up old audio file: ${name}`)
      return { success: true }
    })
  const removeAll = () =>
    reportFailure('Failed to clear audio directory', async () => {
      await recordings.removeAll()
      return { success: true }
    })

  answer('audio-save', (_event, ...recording) => save(...recording), failure)
  answer('audio-load', (_event, timestamp) => load(timestamp), failure)
  answer('audio-list', () => recordings.list())
  answer('audio-delete', (_event, timestamp) => remove(timestamp), failure)
  answer('audio-cleanup-old', (_event, count) => keepNewest(count), failure)
  answer('audio-delete-all', removeAll, failure)

  const unfinished = createUnfinishedRecording(() => path.join(app.getPath('userData'), 'unfinished-recording'))
  const warn = (error: unknown) => console.warn('The running recording cannot be kept on disk:', errorMessage(error))
  listen('unfinished-recording:add', (_event, origin, piece) => {
    // Pieces are not awaited, so the next message can arrive while one is still being added. The
    // catch keeps a failed write from becoming an unhandled rejection.
    unfinished.add(origin, new Uint8Array(piece)).catch(warn)
  })
  listen('unfinished-recording:remove', (_event, runId) => {
    unfinished.remove(runId).catch(warn)
  })
  // Handed over without its object, so read must not depend on `this`.
  answer('unfinished-recording:read', unfinished.read)
}
