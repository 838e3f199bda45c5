/** The window of the lists that open beside a row of the prompt menu, or alone beside the floating button. */
import type { BrowserWindow } from 'electron'
import { createPromptWindow } from './promptWindow'

let promptSubmenuWindow: BrowserWindow | undefined

export const getPromptSubmenuWindow = (): BrowserWindow | undefined => promptSubmenuWindow

export function createPromptSubmenuWindow(): BrowserWindow {
  promptSubmenuWindow = createPromptWindow('submenu', { width: 252, height: 240 }, '?view=submenu')
  return promptSubmenuWindow
}

export const ensurePromptSubmenuWindow = (): BrowserWindow =>
  promptSubmenuWindow && !promptSubmenuWindow.isDestroyed() ? promptSubmenuWindow : createPromptSubmenuWindow()
