/**
 * Values of the window storage that must survive a power cut. Chromium writes that storage up to a minute late, so the main process
 * also keeps them in a small file, which is written before a call returns. Only the main window may use it.
 */

export const readDurableValues = (): Record<string, string> => window.desktopAPI?.readDurableValues?.() ?? {}

/** Null removes a value. */
export function writeDurableValues(changes: Record<string, string | null>): void {
  // The window storage still has them.
  if (window.desktopAPI?.writeDurableValues?.(changes) === false)
    console.warn('Some values may not survive a power cut.')
}

/** Stores a value in both places, the file first. */
export function setDurableItem(key: string, value: string | null): void {
  writeDurableValues({ [key]: value })
  if (value === null) window.localStorage.removeItem(key)
  else window.localStorage.setItem(key, value)
}
