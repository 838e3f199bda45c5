import type { BrowserWindowConstructorOptions } from 'electron'

/** What all small windows that lie over other applications share: only what their pages draw is seen of them. */
export const overlayWindow: BrowserWindowConstructorOptions = {
  frame: false,
  transparent: true,
  backgroundColor: '#00000000',
  alwaysOnTop: true,
  show: false,
  skipTaskbar: true,
  hasShadow: false,
  resizable: false,
}
