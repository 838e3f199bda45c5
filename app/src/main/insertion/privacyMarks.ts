/**
 * Formats that tell clipboard histories, clipboard managers and cloud clipboards to ignore the content. Password managers set them, and
 * so do we for text that only passes through the clipboard.
 */
import { type ClipboardItem, clipboard } from 'electron'

const MARKS: { [Platform in NodeJS.Platform]?: string[] } = {
  win32: ['ExcludeClipboardContentFromMonitorProcessing', 'CanIncludeInClipboardHistory', 'CanUploadToCloudClipboard'],
  darwin: ['org.nspasteboard.ConcealedType', 'org.nspasteboard.TransientType'],
}

const markTypes = () =>
  (MARKS[process.platform] ?? []).map((name) => `electron application/osclipboard;format="${name}"`)

/** Windows reads it as the number 0, meaning "no". Elsewhere only the mark's presence counts. */
const noPermission = () => new Blob([new Uint8Array(4)])

export const allPrivacyMarks = (): Record<string, Blob> =>
  Object.fromEntries(markTypes().map((type) => [type, noPermission()]))

/** The marks on the clipboard's current content. An empty one counts too, but may not survive a write, so it gets a value. */
export async function readPrivacyMarks(item: ClipboardItem | undefined): Promise<Record<string, Blob>> {
  const marks = await Promise.all(
    markTypes().map(async (type) => {
      if (!(await clipboard.has(type))) return []
      const value = await item?.getType(type).catch(() => undefined)
      return [[type, value instanceof Blob && value.size ? value : noPermission()] as const]
    }),
  )
  return Object.fromEntries(marks.flat())
}
