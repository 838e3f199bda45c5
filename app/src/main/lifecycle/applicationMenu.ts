import { app, Menu } from 'electron'

/**
 * Electron's default menu can reload the page that records, and open developer tools on the page that holds the tokens.
 * macOS needs a menu all the same: Quit, Copy and Paste have their keys only through it.
 */
export function setupApplicationMenu(): void {
  if (!app.isPackaged) return
  Menu.setApplicationMenu(
    process.platform === 'darwin'
      ? Menu.buildFromTemplate([{ role: 'appMenu' }, { role: 'editMenu' }, { role: 'windowMenu' }])
      : null,
  )
}
