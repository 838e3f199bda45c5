/** What the speech model and the text models have in common: how they get onto the device. */

/** The message of a failed download begins with one of these, followed by ": " and an English detail. */
export const MODEL_DOWNLOAD_ERROR = {
  network: 'download-network',
  mismatch: 'download-mismatch',
  disk: 'download-disk',
  /** This build does not know the file's digest, so the file could not be verified. */
  unpinned: 'download-unpinned',
  /** The program that runs the models does not start on this computer. */
  runtime: 'download-runtime',
} as const

export interface DownloadProgress {
  phase: 'downloading' | 'verifying' | 'extracting'
  receivedBytes: number
  totalBytes: number
}

export type ModelState =
  | ({ state: 'downloading' } & DownloadProgress)
  | { state: 'installed' }
  /** With `partialBytes` above 0, the next download resumes. */
  | { state: 'not-installed'; partialBytes: number; totalBytes: number }

export type ModelDownloadProgress = { id: string; state: 'downloading' } & DownloadProgress
