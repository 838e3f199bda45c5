/** Takes what the user has on the clipboard and puts it back, and writes a text so that it is surely there. */
import { type ClipboardBookmark, ClipboardItem, clipboard } from 'electron'
import { wait } from '../../utils/wait'

/**
 * Copied files are `text/uri-list`. A format that only one program knows cannot be written back in every case, and would then
 * take the others with it. macOS also lists its search text (`electron application/findtext`), which is not on the clipboard.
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
  /** What was selected with the mouse, on systems where that alone copies. */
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
    // Only when it changed: the program that holds it would stop showing its selection.
    if (selection && (await clipboard.selection.readText()) !== selection)
      await clipboard.selection.writeText(selection)
    console.log('Clipboard restored to original content.')
  } catch (error) {
    console.error('Failed to restore clipboard snapshot:', error)
  }
}

/** Reads every write back, since another program can hold the clipboard. Answers whether the text is there. */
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
