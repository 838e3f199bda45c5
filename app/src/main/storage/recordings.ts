/** The saved recordings: one file per dictation, used by the history for playback and regeneration. */
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { createError, errorCode, errorMessage } from '../../shared/errors'

export const MAX_RECORDING_BYTES = 50 * 1024 * 1024
const KEPT_BY_DEFAULT = 60
const LEAST_KEPT = 10
const MEDIA_TYPES = 'webm wav x-wav mpeg mp3 mp4 x-m4a aac ogg flac x-flac'.split(' ').map((type) => `audio/${type}`)
const EXTENSIONS = ['.webm', '.wav', '.mp3', '.m4a', '.ogg', '.aac', '.flac']

/** The origin of audio that the page did not record itself. */
interface Source {
  mimeType?: string
  filePath?: string
}

/** Pages rely on the error codes and messages thrown here. */
export function createRecordings(getFolder: () => string) {
  const fileOf = (timestamp: unknown) => path.join(getFolder(), recordingName(timestamp))
  return {
    async save(audio: unknown, timestamp: unknown, source?: Source | null): Promise<string> {
      const file = fileOf(timestamp)
      const bytes = checkedBytes(audio)
      checkSource(source ?? {})
      await mkdir(getFolder(), { recursive: true })
      try {
        await writeFile(file, bytes)
      } catch (error) {
        // A partial file would later be mistaken for the whole recording.
        await rm(file, { force: true }).catch(() => {})
        throw error
      }
      return file
    },

    /** Returns undefined when there is no such recording. */
    async load(timestamp: unknown): Promise<Uint8Array | undefined> {
      const file = fileOf(timestamp)
      try {
        return await readFile(file)
      } catch (error) {
        if (errorCode(error) === 'ENOENT') return undefined
        throw error
      }
    },

    /** The timestamps of all saved recordings. */
    async list(): Promise<number[]> {
      const names = await readdir(getFolder()).catch(() => [])
      return names.flatMap((name) => /^transcript-(\d+)\.webm$/.exec(name)?.[1] ?? []).map(Number)
    },

    async remove(timestamp: unknown): Promise<void> {
      await rm(fileOf(timestamp), { force: true })
    },

    /** Returns the names of the removed files. */
    async keepNewest(wanted?: unknown): Promise<string[]> {
      const kept = Math.max(Number.parseInt(String(wanted), 10) || KEPT_BY_DEFAULT, LEAST_KEPT)
      const names = await readdir(getFolder()).catch(() => [])
      const timeOf = (name: string) => Number.parseInt(name.slice('transcript-'.length), 10) || 0
      const recordings = names
        .filter((name) => /^transcript-.*\.webm$/.test(name))
        .sort((one, other) => timeOf(other) - timeOf(one))
      const removed: string[] = []
      for (const name of recordings.slice(kept)) {
        try {
          await rm(path.join(getFolder(), name))
          removed.push(name)
        } catch (error) {
          console.warn(`Failed to delete audio file ${name}: ${errorMessage(error)}`)
        }
      }
      return removed
    },

    async removeAll(): Promise<void> {
      await rm(getFolder(), { recursive: true, force: true })
    },
  }
}

/** Unsafe characters are stripped, so that a page cannot address a file outside the folder. */
function recordingName(timestamp: unknown): string {
  if (typeof timestamp !== 'string' && typeof timestamp !== 'number') throw new Error('Invalid timestamp type')
  const plain = String(timestamp).replace(/[^\w-]/g, '')
  if (!plain) throw new Error('Empty or invalid timestamp')
  return `transcript-${plain}.webm`
}

function checkedBytes(audio: unknown): Uint8Array {
  const bytes = ArrayBuffer.isView(audio)
    ? new Uint8Array(audio.buffer, audio.byteOffset, audio.byteLength)
    : audio instanceof ArrayBuffer && new Uint8Array(audio)
  if (!bytes) throw createError('NO_AUDIO_DATA')
  if (bytes.length === 0) throw createError('EMPTY_AUDIO_BUFFER')
  if (bytes.length > MAX_RECORDING_BYTES) throw createError('AUDIO_TOO_LARGE')
  return bytes
}

function checkSource({ mimeType, filePath }: Source): void {
  const type = mimeType?.split(';')[0]?.trim().toLowerCase()
  if (mimeType && !MEDIA_TYPES.includes(type ?? '')) throw createError('UNSUPPORTED_MIME_TYPE')
  if (filePath && !EXTENSIONS.includes(path.extname(filePath).toLowerCase())) {
    throw createError('UNSUPPORTED_FILE_EXTENSION')
  }
}
