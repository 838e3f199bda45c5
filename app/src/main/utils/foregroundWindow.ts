/** The window in front on Windows. Handles and process ids are decimal digits. */
import { windowsCalls } from './windowsCalls'

export const getForegroundWindow = () => String(windowsCalls().getForegroundWindow())

export const setForegroundWindow = (hwnd: string): void => void windowsCalls().setForegroundWindow(BigInt(hwnd))

/** Returns "0" if there is no such window. */
export function ownerOfWindow(hwnd: string): string {
  const owner = [0]
  windowsCalls().getWindowThreadProcessId(BigInt(hwnd), owner)
  return String(owner[0])
}
