/** Everything outside the queue: it knows nothing of decoding, servers, storage or History. `fileQueue.ts` supplies these. */
import type { FileFacts, FileSourceStat } from '../../shared/fileTranscription'
import type { FileRun, SavedFileQueueItem } from '../settings/fileTranscriptionSettings'
import type { FileJob, jobProgress, PrepareOptions, RunOptions } from './fileJob'
import type { FileRoute } from './queueItem'

export interface FinishedFile {
  text: string
  name: string
  /** Null on the own-key route. */
  durationSeconds: number | null
  sourceHash: string
  verbatim: boolean
  provider: FileRoute
}

export interface FileQueueDeps {
  currentProvider(): FileRoute

  fingerprint(file: File): string
  filePath(file: File): string
  sourceHash(file: File): Promise<string>
  statFile(path: string): Promise<FileSourceStat>
  /** Null when the file is no longer at its path. */
  readFile(item: FileFacts): Promise<File | null>

  prepareJob(file: File, options: PrepareOptions): Promise<FileJob>
  runJob(job: FileJob, options: RunOptions): Promise<string>
  jobProgress: typeof jobProgress
  transcribeByok(
    file: File,
    options: { targetLanguage: string; onProgress: (done: number, total: number) => void },
  ): Promise<string>
  cancelByok(): void

  /** Returns the new entry's timestamp, or null when it could not be written. */
  saveToHistory(file: FinishedFile): number | null
  updateHistory(timestamp: number, text: string): void
  historyText(timestamp: number): string | null
  findTranscribed(hash: string, options: { verbatim: boolean }): { timestamp: number; text: string } | null

  loadRun(fingerprint: string): FileRun | null
  saveRun(fingerprint: string, run: FileRun): void
  clearRun(fingerprint: string): void
  loadQueue(): SavedFileQueueItem[]
  saveQueue(items: SavedFileQueueItem[]): void
}
