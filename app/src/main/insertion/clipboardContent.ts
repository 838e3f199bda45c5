/** Snapshots and restores the user's clipboard, and writes text to it with verification. */
import { type ClipboardBookmark, ClipboardItem, clipboard } from 'electron'
import { wait } from '../../utils/wait'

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

/** Verifies each write, because another program may be holding the clipboard. Returns whether it succeeded. */
export async function writeToClipboardWithRetry(text: string, attempts = 3): Promise<boolean> {
  for (let attempt = 1; attempt <= attempts; attempt++) {
    try {
      await clipboard.writeText(text)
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
