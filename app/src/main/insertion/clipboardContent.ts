/** Snapshots and restores the user's clipboard, and writes text to it with verification. */
import { type ClipboardBookmark, ClipboardItem, clipboard } from 'electron'
import { wait } from '../../utils/wait'
import { allPrivacyMarks, readPrivacyMarks } from './privacyMarks'

/**
 * Copied files are `text/uri-list`. Application-specific formats are left out: writing one back can fail, and would
 * fail the whole restore. So is macOS's `electron application/findtext`, which is the search text and not clipboard
 * content.
 */
const KEPT_TYPES = [
  'text/plain',
  'text/html',
  'text/rtf',
  'text/uri-list',
  'electron application/bookmark',
  'image/png',
]

export interface ClipboardSnapshot {
  content: Record<string, Blob | ClipboardBookmark>
  /** The primary selection, on systems that have one. */
  selection: string
}

export async function captureClipboardSnapshot(): Promise<ClipboardSnapshot | undefined> {
  try {
    const items = await clipboard.read()
    const content: ClipboardSnapshot['content'] = {}
    for (const item of items) {
      for (const type of item.types.filter((type) => KEPT_TYPES.includes(type))) {
        const value = await item.getType(type)
        if (type === 'text/plain' || !isEmptyValue(value)) content[type] = value
      }
    }
    if (Object.keys(content).length) Object.assign(content, await readPrivacyMarks(items[0]))
    const selection = (await clipboard.selection?.readText()) ?? ''
    return { content, selection }
  } catch (error) {
    console.warn('Failed to capture clipboard snapshot:', error)
  }
}

const isEmptyValue = (value: Blob | ClipboardBookmark) =>
  value instanceof Blob ? value.size === 0 : !value.title && !value.url

/** Without a snapshot the clipboard stays as it is. */
export async function restoreClipboardSnapshot(snapshot: ClipboardSnapshot | undefined): Promise<void> {
  if (!snapshot) return
  try {
    const { content, selection } = snapshot
    if (Object.keys(content).length) await clipboard.write([new ClipboardItem(content)])
    else clipboard.clear()
    // Write it only if it changed: writing makes the owning program deselect its text.
    if (selection && (await clipboard.selection.readText()) !== selection)
      await clipboard.selection.writeText(selection)
    console.log('Clipboard restored to original content.')
  } catch (error) {
    console.error('Failed to restore clipboard snapshot:', error)
  }
}

/**
 * For text that only passes through the clipboard. Verifies each write, because another program may be holding the clipboard. Returns
 * whether it succeeded.
 */
export async function writeToClipboardWithRetry(text: string, attempts = 3): Promise<boolean> {
  for (let attempt = 1; attempt <= attempts; attempt++) {
    try {
      await writePassingText(text)
      await wait(10)
      const found = await clipboard.readText()
      if (found === text) return true
      console.warn(
        `Clipboard verification failed (attempt ${attempt}). Expected length ${text.length}, got ${found.length}`,
      )
    } catch (error) {
      console.warn(`Failed to write text to clipboard (attempt ${attempt}):`, error)
    }
    await wait(50)
  }
  return false
}

async function writePassingText(text: string): Promise<void> {
  const marks = allPrivacyMarks()
  if (!Object.keys(marks).length) return clipboard.writeText(text)
  try {
    await clipboard.write([new ClipboardItem({ 'text/plain': new Blob([text], { type: 'text/plain' }), ...marks })])
  } catch (error) {
    // A text without marks is better than none.
    console.warn('The inserted text could not be marked as private:', error)
    await clipboard.writeText(text)
  }
}
