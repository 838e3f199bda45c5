/** One file on the File Transcription page. Items are values: a change makes a new record. */

import type { FailureKind } from '../../shared/failures'
import type { FileFacts } from '../../shared/fileTranscription'
import type { HistoryEntry } from '../../shared/historyEntry'
import type { PartProgress } from './progressEstimate'

export type FileRoute = NonNullable<HistoryEntry['file']>['provider']

const ITEM_STATUS = {
  READY: 'ready',
  QUEUED: 'queued',
  PREPARING: 'preparing',
  TRANSCRIBING: 'transcribing',
  DONE: 'done',
  FAILED: 'failed',
  STOPPED: 'stopped',
} as const

/** The first ones are about the file itself. */
export type FileError =
  'empty' | 'emptyFile' | 'missing' | 'tooLarge' | 'over3Hours' | 'unreadable' | 'silent' | FailureKind

export interface PartCount {
  done: number
  total: number
}

export interface FileQueueItem extends FileFacts {
  id: string
  status: (typeof ITEM_STATUS)[keyof typeof ITEM_STATUS]
  /** How far an unfinished run has come. */
  resume: PartCount | null
  /** `baselineDone` counts the parts that were finished before this run. The own-key route has no part lengths. */
  progress: PartCount & PartProgress & { baselineDone: number }
  /** The text so far, or the final text as edited on the page. */
  transcript: string
  /** The text as last written to History. */
  savedText: string
  error: FileError | ''
  /** The service's own words about it. */
  errorDetails: string
  expanded: boolean
  /** Also null for a finished file whose History entry could not be written. */
  historyTimestamp: number | null
  /** History already held a transcript of this recording, so it was not sent. */
  fromHistory: boolean
  skipHistoryMatch: boolean
  /** On the `performance.now` clock. */
  startedAt: number
}

export const NO_PROGRESS = { done: 0, total: 0, baselineDone: 0 }

export const NO_TRANSCRIPT = {
  transcript: '',
  savedText: '',
  historyTimestamp: null,
  fromHistory: false,
  expanded: false,
} satisfies Partial<FileQueueItem>

export const createItem = (id: string, facts: FileFacts): FileQueueItem => ({
  ...facts,
  ...NO_TRANSCRIPT,
  id,
  status: 'ready',
  resume: null,
  progress: NO_PROGRESS,
  error: '',
  errorDetails: '',
  skipHistoryMatch: false,
  startedAt: 0,
})

/** The changes that make an item done. */
export const doneWith = (text: string, historyTimestamp: number | null, fromHistory: boolean) =>
  ({
    status: 'done',
    transcript: text,
    savedText: text,
    historyTimestamp,
    fromHistory,
    skipHistoryMatch: false,
    resume: null,
    error: '',
  }) satisfies Partial<FileQueueItem>

export const isItemRunning = (item?: FileQueueItem): boolean =>
  item?.status === 'preparing' || item?.status === 'transcribing'
