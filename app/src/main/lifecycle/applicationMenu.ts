import { app, Menu } from 'electron'

/**
 * Electron's default menu can reload the recording page and open developer tools on the page that holds the tokens.
 * macOS still needs a menu, because it provides the Quit, Close, Copy and Paste shortcuts.
 */
export function setupApplicationMenu(): void {
  if (!app.isPackaged) return
  Menu.setApplicationMenu(
    process.platform === 'darwin'
      ? Menu.buildFromTemplate([
          { role: 'appMenu' },
          { role: 'fileMenu' },
          { role: 'editMenu' },
          { role: 'windowMenu' },
        ])
      : null,
  )
}
