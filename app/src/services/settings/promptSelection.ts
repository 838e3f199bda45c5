/** The choice offered by the prompt menus: no prompt, the Default prompt or a saved one. */

import { raise } from '../windowEvents'
import { getAgentMode, getDictationStyleMode, saveAgentMode, saveDictationStyleMode } from './formattingSettings'
import { enableGptSettingsKey, getEnableGpt, getPrompts, saveEnableGpt, setActivePrompt } from './gptSettings'
import { sendSettingsUpdate } from './setting'

export const OFF_PROMPT = 'off'
export const DEFAULT_PROMPT = 'default'

export function getChosenPromptId(): string {
  if (!getEnableGpt()) return OFF_PROMPT
  return getPrompts().find(({ isActive }) => isActive)?.id ?? DEFAULT_PROMPT
}

/**
 * Returns whether prompts are on. Only one kind of rewrite can apply, so a prompt turns off the style and agent mode.
 */
export function chooseDictationPrompt(choice: string): boolean {
  const isOn = choice !== OFF_PROMPT
  if (isOn) {
    setActivePrompt(choice === DEFAULT_PROMPT ? null : choice)
    if (getAgentMode()) saveAgentMode(false)
    if (getDictationStyleMode()) saveDictationStyleMode(null)
  }
  switchPrompts(isOn)
  return isOn
}

/** Turns prompts on or off and notifies every window. The active prompt stays as it is. */
export function switchPrompts(isOn: boolean): void {
  saveEnableGpt(isOn)
  sendSettingsUpdate(enableGptSettingsKey(), isOn)
  raise('settings-changed')
}
