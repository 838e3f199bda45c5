/** The files that the History page hands to the user. */

import { loadRecording } from '../../../services/recordings'
import { textOrQuestion } from '../../../shared/askHistory'
import { type HistoryEntry, recordingOf } from '../../../shared/historyEntry'
import { uiLocale } from '../../i18n/uiLocale'

/**
 * Keeps the order of the entries given. Each block is the local date and time, the text and a
 * closing line of dashes, with an empty line between blocks.
 */
export function exportEntries(entries: HistoryEntry[]): void {
  const blocks = entries.map(
    (entry) => `${new Date(entry.timestamp).toLocaleString(uiLocale())}\n${textOrQuestion(entry)}\n---`,
  )
  download(new Blob([blocks.join('\n\n')], { type: 'text/plain;charset=utf-8' }), 'transcription_history.txt')
}

/**
 * The recording is loaded first, so a failed load rejects to the caller and no file is offered.
 */
export async function downloadRecording(entry: HistoryEntry): Promise<void> {
  download(await loadRecording(recordingOf(entry)), recordingFileName(entry.timestamp))
}

/** Date and time are both local, as the entry's row shows them. */
function recordingFileName(timestamp: number): string {
  const at = new Date(timestamp)
  // getMonth counts from 0, hence the + 1.
  const parts = [at.getFullYear(), at.getMonth() + 1, at.getDate(), at.getHours(), at.getMinutes(), at.getSeconds()]
  // Padding keeps names sortable by time: 5 March 2026, 09:07:03 becomes
  // vudedir-audio-2026-03-05-09-07-03.webm.
  return `vudedir-audio-${parts.map((part) => String(part).padStart(2, '0')).join('-')}.webm`
}

function download(content: Blob, fileName: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = fileName
  link.click()
  // An object URL that is not revoked keeps its blob in memory as long as the document lives.
  URL.revokeObjectURL(link.href)
}
