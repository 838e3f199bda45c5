/** The audio of the running dictation, written while it is recorded so that it survives a crash. */
import { appendFile, readFile, rm, writeFile } from 'node:fs/promises'
import { errorCode } from '../../shared/errors'
import type { RecordingOrigin, UnfinishedRecording } from '../../shared/recordingState'
import { createTurns } from '../../utils/inTurn'

/** The file holds the origin as a line of JSON, followed by the audio. */
export function createUnfinishedRecording(getFile: () => string) {
  const { inTurn } = createTurns()
  let writtenRunId: string | undefined
  let failedRunId: string | undefined

  return {
    /** The first piece of another recording replaces the file. After a failure the rest is ignored: it would not be playable. */
    add: (origin: RecordingOrigin, piece: Uint8Array) =>
      inTurn(async () => {
        const { runId } = origin
        if (runId === failedRunId) return
        try {
          if (writtenRunId !== runId) await writeFile(getFile(), `${JSON.stringify(origin)}\n`)
          writtenRunId = runId
          await appendFile(getFile(), piece)
        } catch (error) {
          failedRunId = runId
          throw error
        }
      }),

    /** Returns undefined if the last recording was finished. */
    read: () =>
      inTurn(async (): Promise<UnfinishedRecording | undefined> => {
        try {
          const content = await readFile(getFile())
          const end = content.indexOf('\n')
          const origin: RecordingOrigin = JSON.parse(content.toString('utf8', 0, end))
          return { origin, audio: new Uint8Array(content.subarray(end + 1)) }
        } catch (error) {
          if (errorCode(error) !== 'ENOENT') console.error('The interrupted recording cannot be read:', error)
        }
      }),

    /** Does nothing if another recording has replaced the file. */
    remove: (runId: string) =>
      inTurn(async () => {
        if (writtenRunId !== undefined && writtenRunId !== runId) return
        writtenRunId = undefined
        await rm(getFile(), { force: true })
      }),
  }
}
