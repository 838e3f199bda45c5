/*
 * Opens a native editing menu when the user right-clicks in a window's page. Both setup functions
 * listen to the page's context-menu event and build a fresh menu for that click from the same role
 * items.
 */
import { type BrowserWindow, Menu, type MenuItemConstructorOptions } from 'electron'
import { systemText } from '../utils/systemTexts'

/** Electron names its roles in English only. */
const item = (role: 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll'): MenuItemConstructorOptions => ({
  role,
  label: systemText(role),
})

const editMenu = (): MenuItemConstructorOptions[] => [
  item('undo'),
  item('redo'),
  { type: 'separator' },
  item('cut'),
  item('copy'),
  item('paste'),
  item('selectAll'),
]

export function setupEditMenu(window: BrowserWindow): void {
  window.webContents.on('context-menu', (_event, { isEditable }) => {
    if (isEditable) Menu.buildFromTemplate(editMenu()).popup({ window })
  })
}

/** Also offers Copy for the selected part of an answer. */
export function setupAskContextMenu(window: BrowserWindow): void {
  window.webContents.on('context-menu', (_event, { isEditable, selectionText }) => {
    // White space alone does not count as a selection, but an editable field gets the full menu
    // even when nothing is selected.
    if (!isEditable && !selectionText.trim()) return
    Menu.buildFromTemplate(isEditable ? editMenu() : [item('copy')]).popup({ window })
  })
}
