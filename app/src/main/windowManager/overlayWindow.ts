import type { BrowserWindowConstructorOptions } from 'electron'

/** Options shared by the small windows that float over other applications. Only what their pages draw is visible. */
export const overlayWindow: BrowserWindowConstructorOptions = {
  frame: false,
  transparent: true,
  backgroundColor: '#00000000',
  alwaysOnTop: true,
  show: false,
  skipTaskbar: true,
  hasShadow: false,
  resizable: false,
  // Otherwise macOS may give the window a full-screen space of its own, or hide it behind another program's.
  fullscreenable: false,
  // On macOS a panel floats over full-screen programs on every desktop. It can take the focus without activating Vudedir,
  // so the user's program gets the keyboard back when the panel closes.
  ...(process.platform === 'darwin' && { type: 'panel' }),
}

/**
 * For windows that are clicked while the user types in another application, which must keep the focus to receive the
 * dictation. By default macOS would also activate Vudedir and swallow the first click.
 */
export const overlayWindowWithoutFocus: BrowserWindowConstructorOptions = {
  ...overlayWindow,
  focusable: false,
  acceptFirstMouse: true,
}
