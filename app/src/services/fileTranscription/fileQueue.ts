/** The main window's one file queue. It outlives the page, so a run goes on while another page is shown. */
import {
  clearFileRun,
  getFileRun,
  getSavedFileQueue,
  saveFileQueue,
  saveFileRun,
} from '../settings/fileTranscriptionSettings'
import { updateTranscriptionHistoryEntry } from '../settings/historySettings'
import { cancelFileTranscription, transcribeAudioFile } from '../whisperClient'
import { on } from '../windowEvents'
import { prepareCloudFileJob, runCloudFileJob } from './cloudFileTranscription'
import { createFileQueue } from './createFileQueue'
import { currentProvider, findTranscribed, getSourceHash, historyText, saveToHistory } from './fileHistory'
import { getFileFingerprint, jobProgress } from './fileJob'
import { prepareLocalFileJob, runLocalFileJob } from './localFileTranscription'

const isLocal = () => currentProvider() === 'local'

export const fileQueue = createFileQueue({
  currentProvider,

  fingerprint: getFileFingerprint,
  filePath: (file) => window.desktopAPI.fileSource.getPath(file),
  sourceHash: getSourceHash,
  statFile: (path) => window.desktopAPI.fileSource.stat(path),
  async readFile({ path, name, size, type, lastModified }) {
    // Chromium keeps blobs outside the page's memory.
    const pieces: Blob[] = []
    let start = 0
    while (start <= size) {
      const bytes = await window.desktopAPI.fileSource.read(path, start)
      if (!bytes) return null
      if (!bytes.byteLength) break
      pieces.push(new Blob([bytes]))
      start += bytes.byteLength
    }
    // Another recording at the same path would be joined to this one's saved parts, and enter History under its hash.
    return start === size ? new File(pieces, name, { type, lastModified }) : null
  },

  prepareJob: (file, options) => (isLocal() ? prepareLocalFileJob : prepareCloudFileJob)(file, options),
  runJob: (job, options) => (isLocal() ? runLocalFileJob : runCloudFileJob)(job, options),
  jobProgress,
  transcribeByok: (file, { targetLanguage, onProgress }) =>
    transcribeAudioFile(file, { targetLanguage, onChunkTranscribed: onProgress }),
  cancelByok: cancelFileTranscription,

  saveToHistory,
  updateHistory: (timestamp, text) => void updateTranscriptionHistoryEntry(timestamp, { text }),
  historyText,
  findTranscribed,

  loadRun: getFileRun,
  saveRun: saveFileRun,
  clearRun: clearFileRun,
  loadQueue: getSavedFileQueue,
  saveQueue: saveFileQueue,
})

on(['storage-namespace-changed', 'local-data-wiped'], fileQueue.reset)
on('provider-mode-changed', fileQueue.stopIfRouteChanged)
