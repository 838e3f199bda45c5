/** The foreground window on Windows. PowerShell could make the same calls, but takes seconds to start. */
import { createRequire } from 'node:module'

/** Handles and process ids are decimal digits. */
export function loadWindowsForeground() {
  const koffi: typeof import('koffi') = createRequire(import.meta.url)('koffi')
  const user32 = koffi.load('user32.dll')
  const getForegroundWindow = user32.func('intptr_t GetForegroundWindow()')
  const setForegroundWindow = user32.func('int32 SetForegroundWindow(intptr_t window)')
  const getThreadAndOwner = user32.func('uint32 GetWindowThreadProcessId(intptr_t window, _Out_ uint32 *owner)')

  return {
    get: () => String(getForegroundWindow()),
    set: (hwnd: string): void => void setForegroundWindow(BigInt(hwnd)),
    /** "0" if there is no such window. */
    ownerOf(hwnd: string): string {
      const owner = [0]
      getThreadAndOwner(BigInt(hwnd), owner)
      return String(owner[0])
    },
  }
}
