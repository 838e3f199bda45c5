/**
 * The prompts that can rewrite a dictation before it is pasted, the Default prompt's text, and whether prompts are on.
 * Local mode has its own switch and choice, initialised from the ones that Cloud and own-key mode share.
 */
import { getProviderMode, PROVIDER_MODES, type ProviderMode } from '../providers'
import { raise } from '../windowEvents'
import { DEFAULT_GPT_PROMPT } from './defaultPrompts'
import { getDictationStyleMode, saveDictationStyleMode } from './formattingSettings'
import {
  addMissingDefaultPrompts,
  ensureUniquePromptIds,
  type Prompt,
  removeDuplicatePrompts,
  upgradePrompts,
} from './promptList'
import { onOff, type SaveOptions, sendSettingsUpdate, setting, someText } from './setting'
import { storageGetItem, storageGetJSON, storageSetJSON } from './storageNamespace'

export { DEFAULT_GPT_PROMPT } from './defaultPrompts'
export type { Prompt } from './promptList'

/** The settings update keys for the prompt switches and choices. */
export const ENABLE_GPT_SETTINGS_KEY = 'enableGpt'
export const LOCAL_ENABLE_GPT_SETTINGS_KEY = 'localEnableGpt'
export const LOCAL_ACTIVE_PROMPT_SETTINGS_KEY = 'localActivePromptId'
export const LOCAL_CLEANUP_FILTER_SETTINGS_KEY = 'localCleanupFilter'

const PROMPTS_KEY = 'prompts'
const LOCAL_ENABLE_KEY = 'local_enable_gpt'
const LOCAL_CHOICE_KEY = 'local_active_prompt_id'

const isLocal = (mode: ProviderMode) => mode === PROVIDER_MODES.LOCAL

/** `isActive` marks the choice for Cloud and own-key mode. Deleted built-in prompts are restored. */
export function getStoredPrompts(): Prompt[] {
  const stored = storageGetJSON(PROMPTS_KEY)
  const upgraded = upgradePrompts(stored)
  const completed = removeDuplicatePrompts(addMissingDefaultPrompts(upgraded))
  const prompts = ensureUniquePromptIds(completed)
  if (prompts !== stored) savePrompts(prompts)
  if (completed !== upgraded) broadcastPromptChanges(prompts)
  return prompts
}

/** Raises no event and informs no other window. */
export const savePrompts = (prompts: Prompt[]): void => storageSetJSON(PROMPTS_KEY, prompts)

export function replacePrompts(prompts: Prompt[]): void {
  savePrompts(prompts)
  broadcastPromptChanges(prompts)
}

function broadcastPromptChanges(prompts: Prompt[]): void {
  raise('prompts-changed')
  sendSettingsUpdate('prompts', prompts, 'gptSettings: Failed to broadcast prompts via settings-update')
  window.desktopAPI?.sendPromptsChanged?.()
}

let lastAddedAt = 0
let addedAtOnce = 0

export function addPrompt({
  name = 'Untitled Prompt',
  content = '',
  isVisible = true,
}: Partial<Pick<Prompt, 'name' | 'content' | 'isVisible'>>): Prompt {
  const now = Date.now()
  addedAtOnce = now === lastAddedAt ? addedAtOnce + 1 : 0
  lastAddedAt = now
  const prompt = { id: addedAtOnce ? `${now}-${addedAtOnce}` : `${now}`, name, content, isActive: false, isVisible }
  replacePrompts([...getStoredPrompts(), prompt])
  return prompt
}

/** Null when there is no such prompt. */
export function updatePrompt(id: string, changes: Partial<Prompt>): Prompt | null {
  const prompts = getStoredPrompts()
  const index = prompts.findIndex((prompt) => prompt.id === id)
  const prompt = prompts[index]
  if (!prompt) return null
  const updated = { ...prompt, ...changes }
  replacePrompts(prompts.with(index, updated))
  return updated
}

export const deletePrompt = (id: string): void =>
  replacePrompts(getStoredPrompts().filter((prompt) => prompt.id !== id))

/** Runs when the main window starts, before any prompt is selected by id. */
export function cleanupDuplicatePrompts(): void {
  const stored = storageGetJSON(PROMPTS_KEY)
  if (!Array.isArray(stored)) return
  const prompts = ensureUniquePromptIds(upgradePrompts(stored))
  if (prompts !== stored) savePrompts(prompts)
}

/** The chosen prompt; null for the Default prompt. */
export function getActivePromptIdFor(mode: ProviderMode): string | null {
  const prompts = getStoredPrompts()
  const shared = prompts.find(({ isActive }) => isActive)?.id ?? null
  if (!isLocal(mode)) return shared
  if (storageGetItem(LOCAL_CHOICE_KEY) === null) storageSetJSON(LOCAL_CHOICE_KEY, shared)
  const chosen = storageGetJSON(LOCAL_CHOICE_KEY)
  return prompts.find(({ id }) => id === chosen)?.id ?? null
}

export function setActivePromptFor(
  mode: ProviderMode,
  id: string | null,
  { broadcast = true }: SaveOptions = {},
): void {
  if (!isLocal(mode)) {
    const prompts = getStoredPrompts().map((prompt) => ({ ...prompt, isActive: prompt.id === id }))
    savePrompts(prompts)
    if (broadcast) broadcastPromptChanges(prompts)
    return
  }
  storageSetJSON(LOCAL_CHOICE_KEY, id ?? null)
  raise('prompts-changed')
  if (!broadcast) return
  sendSettingsUpdate(LOCAL_ACTIVE_PROMPT_SETTINGS_KEY, id)
  window.desktopAPI?.sendPromptsChanged?.()
}

export const setActivePrompt = (id: string | null): void => setActivePromptFor(getProviderMode(), id)

/** `isActive` marks the choice of the current mode. */
export function getPrompts(): Prompt[] {
  const prompts = getStoredPrompts()
  if (!isLocal(getProviderMode())) return prompts
  const chosen = getActivePromptIdFor(PROVIDER_MODES.LOCAL)
  return prompts.map((prompt) => ({ ...prompt, isActive: prompt.id === chosen }))
}

const findActivePrompt = () => getPrompts().find(({ isActive }) => isActive)
/** The content of the chosen prompt; null for the Default prompt. */
export const getActivePrompt = (): string | null => findActivePrompt()?.content ?? null
export const getActivePromptName = (): string => findActivePrompt()?.name ?? 'Default'

const isYes = { read: Boolean, keep: Boolean }
const sharedEnableGpt = setting({
  key: 'enable_gpt',
  scope: 'account',
  stored: 'json',
  fallback: false,
  ...isYes,
})
const localEnableGpt = setting({
  key: LOCAL_ENABLE_KEY,
  scope: 'account',
  stored: 'json',
  fallback: false,
  ...isYes,
})

export function getLocalEnableGpt(): boolean {
  if (storageGetItem(LOCAL_ENABLE_KEY) === null) localEnableGpt.save(sharedEnableGpt.get())
  return localEnableGpt.get()
}

export const getEnableGptFor = (mode: ProviderMode): boolean =>
  isLocal(mode) ? getLocalEnableGpt() : sharedEnableGpt.get()

/** For a change by the user, the caller also sends the mode's settings update (`enableGptSettingsKey`). */
export function saveEnableGptFor(mode: ProviderMode, isOn: boolean, options?: SaveOptions): void {
  if (!isLocal(mode)) {
    sharedEnableGpt.save(isOn)
    return
  }
  localEnableGpt.save(isOn)
  // In Local mode prompts and styles exclude each other.
  if (isOn && getDictationStyleMode()) saveDictationStyleMode(null, options)
}

export const getEnableGpt = (): boolean => getEnableGptFor(getProviderMode())
export const saveEnableGpt = (isOn: boolean, options?: SaveOptions): void =>
  saveEnableGptFor(getProviderMode(), isOn, options)

export const enableGptSettingsKey = (mode = getProviderMode()) =>
  isLocal(mode) ? LOCAL_ENABLE_GPT_SETTINGS_KEY : ENABLE_GPT_SETTINGS_KEY
export const isEnableGptSettingsKey = (key: string): boolean =>
  key === ENABLE_GPT_SETTINGS_KEY || key === LOCAL_ENABLE_GPT_SETTINGS_KEY

/** The Default prompt. The built-in text is never stored, so an unedited prompt picks up later changes to it. */
export const { get: getGptPrompt, save: saveGptPrompt } = setting<string>({
  key: 'default_prompt',
  scope: 'account',
  stored: 'text',
  fallback: DEFAULT_GPT_PROMPT,
  read: someText,
  keep: (given) => (typeof given === 'string' && given.trim() && given !== DEFAULT_GPT_PROMPT ? given : undefined),
})
export const isGptPromptEdited = (): boolean => getGptPrompt() !== DEFAULT_GPT_PROMPT

/** Whether Local mode may skip the text model for a dictation that is already clean. */
export const { get: getLocalCleanupFilterEnabled, save: saveLocalCleanupFilterEnabled } = setting<boolean>({
  key: 'local_cleanup_filter_enabled',
  scope: 'account',
  stored: 'json',
  fallback: true,
  ...onOff,
})

/** Whether an own-key rewrite is given earlier dictations as context. */
export const { get: getEnableContext, save: saveEnableContext } = setting<boolean>({
  key: 'enable_context',
  scope: 'account',
  stored: 'json',
  fallback: true,
  ...onOff,
})
