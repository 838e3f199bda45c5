/** What file transcription keeps for each account. Nothing here throws: a full storage must not fail a transcription. */
import type { FileFacts } from '../../shared/fileTranscription'
import { DAY_MS } from '../../utils/calendarDays'
import { storageGetOwnJSON, storageRemoveItem, storageSetJSON } from './storageNamespace'

const FILE_RUNS_KEY = 'file_transcription_runs'
const QUEUE_KEY = 'file_transcription_queue'
const VERBATIM_KEY = 'file_transcription_verbatim'
const LEGACY_STATE_KEY = 'file_transcription_state'

const MAX_RUNS = 10
/**
 * Counted from the last save, because each save renews updatedAt.
 */
const RUN_TTL_MS = DAY_MS
const MAX_QUEUE_ITEMS = 100

/** The progress of a partly transcribed file. */
export interface FileRun {
  jobId: string
  /** One for each planned part; null while the part is unfinished. */
  chunkTexts: (string | null)[]
  name: string
  verbatim: boolean
}

/**
 * The time is set by saveFileRun, not by its callers.
 */
type StoredRun = FileRun & { updatedAt: number }

export interface SavedFileQueueItem extends FileFacts {
  status: 'ready' | 'done'
  /** Only when done, like `fromHistory`. */
  historyTimestamp?: number
  fromHistory?: boolean
}

/**
 * Null stands for a failed read, and the callers treat it like an absent value.
 */
function read(key: string, failure: string): unknown {
  try {
    return storageGetOwnJSON(key)
  } catch (error) {
    console.warn(failure, error)
    return null
  }
}

function write(key: string, value: unknown, failure: string): void {
  try {
    storageSetJSON(key, value)
  } catch (error) {
    console.warn(failure, error)
  }
}

function readRuns(): Map<string, StoredRun> {
  const stored = Object.entries(read(FILE_RUNS_KEY, 'Failed to read file transcription runs:') ?? {})
  // A run without a time is dropped as well: the subtraction gives NaN, and NaN is not below the
  // limit. Expired runs are only skipped here; they leave the storage at the next write.
  return new Map(stored.filter(([, run]) => Array.isArray(run?.chunkTexts) && Date.now() - run.updatedAt < RUN_TTL_MS))
}

function writeRuns(runs: Map<string, StoredRun>): void {
  // Sorted from newest to oldest before the cut, so saving an eleventh run drops the one that was
  // saved longest ago.
  const newest = [...runs].sort(([, a], [, b]) => b.updatedAt - a.updatedAt).slice(0, MAX_RUNS)
  write(FILE_RUNS_KEY, Object.fromEntries(newest), 'Failed to save file transcription runs:')
}

export const getFileRun = (fingerprint: string): FileRun | null => readRuns().get(fingerprint) ?? null

export function saveFileRun(fingerprint: string, run: FileRun): void {
  // Files without a fingerprint would all share the empty key and resume each other's texts.
  if (fingerprint) writeRuns(readRuns().set(fingerprint, { ...run, updatedAt: Date.now() }))
}

export function clearFileRun(fingerprint: string): void {
  const runs = readRuns()
  // Deleting an unknown fingerprint returns false, which spares a needless write.
  if (runs.delete(fingerprint)) writeRuns(runs)
}

export function getSavedFileQueue(): SavedFileQueueItem[] {
  const stored = read(QUEUE_KEY, 'Failed to read the file transcription queue:')
  // An entry needs a name and a source: either its time in the history or a path.
  return Array.isArray(stored) ? stored.filter((item) => item?.name && (item.historyTimestamp || item.path)) : []
}

export function saveFileQueue(items: SavedFileQueueItem[]): void {
  // The end of the list is kept: of 103 items, the first three go.
  const kept = items.length ? items.slice(-MAX_QUEUE_ITEMS) : undefined
  write(QUEUE_KEY, kept, 'Failed to save the file transcription queue:')
}

/**
 * Anything but a stored true, including a failed read, means off.
 */
export const getFileVerbatim = (): boolean => read(VERBATIM_KEY, 'Failed to read the verbatim setting:') === true

export const saveFileVerbatim = (verbatim: boolean): void =>
  write(VERBATIM_KEY, verbatim, 'Failed to save the verbatim setting:')

export function clearLegacyFileTranscriptionState(): void {
  try {
    storageRemoveItem(LEGACY_STATE_KEY)
  } catch {
    // Nothing reads the key, so it can be removed next time.
  }
}
