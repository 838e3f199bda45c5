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

/**
 * For windows that are clicked while the user writes in another application: the keyboard stays there, so that a dictation
 * arrives there. macOS would also bring Vudedir to the front, and take the first click for no more than that.
 */
export const overlayWindowWithoutFocus: BrowserWindowConstructorOptions = {
  ...overlayWindow,
  focusable: false,
  acceptFirstMouse: true,
  ...(process.platform === 'darwin' && { type: 'panel' }),
}
