/**
 * Moves and resizes the floating window. At display scales such as 125 percent, Windows changes the size slightly with
 * every move, so there each move also sets the size.
 */
import type { BrowserWindow } from 'electron'
import type { Size } from '../../shared/screen'

/** The size that the page last asked for; remembered on Windows only. */
let intendedSize: Size | null = null

export const getIntendedMicrophoneSize = (): Size | null => intendedSize

export function moveKeepingSize(window: BrowserWindow, x: number, y: number): void {
  if (process.platform === 'win32') window.setBounds({ ...window.getBounds(), ...intendedSize, x, y })
  else window.setPosition(x, y)
}

export function resizeInPlace(window: BrowserWindow, width: number, height: number): void {
  const size = { width: Math.round(width), height: Math.round(height) }
  if (process.platform === 'win32') {
    intendedSize = size
    window.setBounds({ ...window.getBounds(), ...size })
  } else {
    window.setSize(size.width, size.height)
  }
}
