/** The window of the prompt menu, which opens beside the floating button. */
import type { BrowserWindow } from 'electron'
import { createPromptWindow } from './promptWindow'
import { PROMPT_DROPDOWN_HEIGHT, PROMPT_DROPDOWN_WIDTH } from './windowConstants'

let promptDropdownWindow: BrowserWindow | undefined

export const getPromptDropdownWindow = (): BrowserWindow | undefined => promptDropdownWindow

export function createPromptDropdownWindow(): BrowserWindow {
  promptDropdownWindow = createPromptWindow('dropdown', {
    width: PROMPT_DROPDOWN_WIDTH,
    height: PROMPT_DROPDOWN_HEIGHT,
  })
  return promptDropdownWindow
}

export const ensurePromptDropdownWindow = (): BrowserWindow =>
  promptDropdownWindow && !promptDropdownWindow.isDestroyed() ? promptDropdownWindow : createPromptDropdownWindow()
