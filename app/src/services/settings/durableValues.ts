/**
 * Values of the window storage that must survive a power cut. Chromium writes that storage up to a minute late, so the main process
 * also keeps them in a small file, which is written before a call returns. Only the main window may use it.
 */

/** Set in the window storage while the file lacks an item: the file's older one must not overrule that storage at the next start. */
const FILE_BEHIND_KEY = 'vudedir-device-state-behind'

/** The items that the file lacks, because it could not be written. */
let missing: Record<string, string | null> = {}

export const readDurableValues = (): Record<string, string> => window.desktopAPI?.readDurableValues?.() ?? {}

export const isDurableFileBehind = (): boolean => window.localStorage.getItem(FILE_BEHIND_KEY) !== null

/** Null removes a value. Returns whether the file has been written. */
export function writeDurableValues(changes: Record<string, string | null>): boolean {
  const isWritten = window.desktopAPI?.writeDurableValues?.(changes) !== false
  if (!isWritten) console.warn('Some values may not survive a power cut.')
  return isWritten
}

/** Stores values in both places, the file first. Null removes one. */
export function setDurableItems(items: Record<string, string | null>): void {
  const { localStorage } = window
  missing = { ...missing, ...items }
  const isWritten = writeDurableValues(missing)
  for (const [key, value] of Object.entries(items)) {
    if (value === null) localStorage.removeItem(key)
    else localStorage.setItem(key, value)
  }
  if (!isWritten) {
    localStorage.setItem(FILE_BEHIND_KEY, 'true')
    return
  }
  missing = {}
  localStorage.removeItem(FILE_BEHIND_KEY)
}
