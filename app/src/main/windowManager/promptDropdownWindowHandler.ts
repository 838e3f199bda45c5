/** The window of the prompt menu, which opens beside the floating button. */
import type { BrowserWindow } from 'electron'
import { promptDropdownSize } from '../../shared/promptWindows'
import { createPromptWindow } from './promptWindow'

let promptDropdownWindow: BrowserWindow | undefined

export const getPromptDropdownWindow = (): BrowserWindow | undefined => promptDropdownWindow

export function createPromptDropdownWindow(): BrowserWindow {
  promptDropdownWindow = createPromptWindow('dropdown', promptDropdownSize('cloud'))
  return promptDropdownWindow
}

export const ensurePromptDropdownWindow = (): BrowserWindow =>
  promptDropdownWindow && !promptDropdownWindow.isDestroyed() ? promptDropdownWindow : createPromptDropdownWindow()
