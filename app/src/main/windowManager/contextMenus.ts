import { type BrowserWindow, Menu, type MenuItemConstructorOptions } from 'electron'

const EDIT_MENU: MenuItemConstructorOptions[] = [
  { role: 'undo' },
  { role: 'redo' },
  { type: 'separator' },
  { role: 'cut' },
  { role: 'copy' },
  { role: 'paste' },
  { role: 'selectAll' },
]

export function setupEditMenu(window: BrowserWindow): void {
  window.webContents.on('context-menu', (_event, { isEditable }) => {
    if (isEditable) Menu.buildFromTemplate(EDIT_MENU).popup({ window })
  })
}

/** Also offers Copy for the selected part of an answer. */
export function setupAskContextMenu(window: BrowserWindow): void {
  window.webContents.on('context-menu', (_event, { isEditable, selectionText }) => {
    if (!isEditable && !selectionText.trim()) return
    Menu.buildFromTemplate(isEditable ? EDIT_MENU : [{ role: 'copy' }]).popup({ window })
  })
}
