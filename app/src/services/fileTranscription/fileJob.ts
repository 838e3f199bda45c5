/** A file that is transcribed part by part: what the managed cloud and the on-device recogniser have in common. */
import { createError } from '../../shared/errors'
import { MAX_SOURCE_BYTES } from '../../shared/fileTranscription'
import { decodeToMono, FILE_SAMPLE_RATE } from '../audio/decodeToMono'
import { collapseSilence, type PartLengths, type PartRange, planChunks } from './audioPlan'
import { joinTranscriptParts } from './stitch'

const MAX_CLOUD_FILE_BYTES = MAX_SOURCE_BYTES
export const MAX_CLOUD_FILE_SECONDS = 3 * 60 * 60
/** Begins the id of every job that runs on the device. */
export const LOCAL_JOB_PREFIX = 'file-local'

export interface FileJob {
  fingerprint: string
  /** The same for every part of the file, also after a restart. */
  jobId: string
  verbatim: boolean
  /** 16 kHz mono, with long pauses shortened: about 230 MB an hour. */
  samples: Float32Array
  chunks: PartRange[]
  /** One for each part; null while the part is unfinished. */
  texts: (string | null)[]
  /** Before the pauses were shortened. */
  durationSeconds: number
  sentSeconds: number
}

export interface PrepareOptions {
  savedTexts?: (string | null)[] | null
  savedJobId?: string | null
  savedVerbatim?: boolean
  verbatim?: boolean
  signal?: AbortSignal
}

export interface RunOptions {
  signal?: AbortSignal
  /** The index counts from 0. */
  onChunkStart?: (index: number) => void
  /** The position counts from 1. The part's text is already in the job. */
  onChunkDone?: (position: number, total: number) => void
}

interface JobKind extends PartLengths {
  idPrefix: string
  logTag: string
}

export const getFileFingerprint = ({ name, size, lastModified }: File): string => `${name}:${size}:${lastModified || 0}`

export async function prepareFileJob(
  file: File,
  { savedTexts, savedJobId, savedVerbatim = false, verbatim = false, signal }: PrepareOptions,
  { idPrefix, logTag, ...partLengths }: JobKind,
): Promise<FileJob> {
  if (file.size > MAX_CLOUD_FILE_BYTES) {
    throw createError('file-too-large')
  }
  const { samples: decoded, durationSeconds } = await decodeToMono(file, { maxSeconds: MAX_CLOUD_FILE_SECONDS, signal })
  if (durationSeconds > MAX_CLOUD_FILE_SECONDS) {
    throw createError('file-too-long')
  }
  const { samples, removedSeconds, hasSpeech } = collapseSilence(decoded)
  if (!hasSpeech) throw createError('file-without-speech')

  const chunks = planChunks(samples, FILE_SAMPLE_RATE, partLengths)
  const isContinued = savedTexts?.length === chunks.length
  const newId = `${idPrefix}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`
  const job: FileJob = {
    fingerprint: getFileFingerprint(file),
    jobId: (isContinued && savedJobId) || newId,
    // A continued file finishes in the mode that its first parts used.
    verbatim: isContinued ? savedVerbatim : verbatim,
    samples,
    chunks,
    texts: isContinued ? [...savedTexts] : chunks.map(() => null),
    durationSeconds,
    sentSeconds: samples.length / FILE_SAMPLE_RATE,
  }
  console.log(
    `${logTag} duration=${durationSeconds.toFixed(1)}s pausesRemoved=${removedSeconds.toFixed(1)}s ` +
      `chunks=${chunks.length} restored=${getJobDoneCount(job)}`,
  )
  return job
}

export function throwIfCancelled(signal?: AbortSignal): void {
  if (signal?.aborted) throw new Error('Transcription cancelled')
}

export const getJobText = (job: FileJob): string => joinTranscriptParts(job.texts)

const getJobDoneCount = (job: FileJob): number => job.texts.filter((text) => text !== null).length

export const jobProgress = (job: FileJob) => ({
  done: getJobDoneCount(job),
  total: job.chunks.length,
  text: getJobText(job),
  partSeconds: job.chunks.map(({ start, end }) => (end - start) / FILE_SAMPLE_RATE),
  doneParts: job.texts.map((text) => text !== null),
})
