/** The page as it is saved for the next start: finished files by their History entry, all others by their path. */
import { type FileFacts, hasSourceExtension } from '../../shared/fileTranscription'
import type { SavedFileQueueItem } from '../settings/fileTranscriptionSettings'
import type { FileQueueDeps } from './queueDeps'
import { doneWith, type FileQueueItem, type PartCount } from './queueItem'
import type { QueueList } from './queueList'

function factsOf(item: Partial<FileFacts>): FileFacts {
  const { name = '', size = 0, type = '', lastModified = 0, fingerprint = '', sourceHash = '', path = '' } = item
  return { name, size, type, lastModified, fingerprint, sourceHash, path }
}

export const toSavedQueue = (items: FileQueueItem[]): SavedFileQueueItem[] =>
  items.flatMap((item): SavedFileQueueItem[] => {
    const { status, path, historyTimestamp, fromHistory } = item
    // The main process reads no other files back, so they would seem to have been moved.
    if (status !== 'done') return hasSourceExtension(path) ? [{ ...factsOf(item), status: 'ready' }] : []
    return historyTimestamp ? [{ ...factsOf(item), status, historyTimestamp, fromHistory }] : []
  })

/** How far the file's saved run has come, if it is unfinished. */
export function resumeHint(deps: FileQueueDeps, fingerprint: string): PartCount | null {
  const texts = deps.loadRun(fingerprint)?.chunkTexts
  return texts?.includes(null) ? { done: texts.filter((text) => text !== null).length, total: texts.length } : null
}

export async function restoreQueue(deps: FileQueueDeps, list: QueueList): Promise<void> {
  const items = deps.loadQueue().flatMap((saved): FileQueueItem[] => {
    const item = list.createItem(factsOf(saved))
    if (saved.status !== 'done') {
      return item.path && item.fingerprint ? [{ ...item, resume: resumeHint(deps, item.fingerprint) }] : []
    }
    const { historyTimestamp = 0, fromHistory = false } = saved
    const text = deps.historyText(historyTimestamp)
    return text ? [{ ...item, ...doneWith(text, historyTimestamp, fromHistory) }] : []
  })
  list.replace(items)

  async function markIfMissing({ id, path, size }: FileQueueItem): Promise<void> {
    const stat = await deps.statFile(path).catch(() => null)
    if (stat?.exists && stat.size === size) return
    if (list.find(id)?.status === 'ready') list.update(id, { status: 'failed', error: 'missing' })
  }
  await Promise.all(items.filter(({ status }) => status === 'ready').map(markIfMissing))
}
