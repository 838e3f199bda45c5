/**
 * The repairs applied to a stored prompt list when it is read. Each returns the same array when nothing changes, which tells the
 * caller whether to save.
 */
import { DEFAULT_PROMPTS, LEGACY_DEFAULT_PROMPT_CONTENTS } from './defaultPrompts'

export interface Prompt {
  id: string
  name: string
  /** The instruction for the text model. */
  content: string
  /** Chosen in Cloud and own-key mode. Local mode stores its choice separately. */
  isActive: boolean
  /** False keeps the prompt out of the menus. */
  isVisible: boolean
}

/** Built-in prompts that no longer exist. */
const RETIRED_NAMES = new Set(['Email Formatter', 'List Formatter', 'Bulleted List', 'Sales Copy'])

const trimmed = (text: unknown) => (typeof text === 'string' ? text.trim() : '')
const nameKey = ({ name }: Pick<Prompt, 'name'>) => trimmed(name).toLowerCase()

/** Some accounts still hold copies of these retired prompts in another spelling. They are kept, but never offered. */
const HIDDEN_PROMPT_NAMES = new Set(['bulleted list', 'sales copy'])

export const isListedPrompt = (prompt: Prompt): boolean =>
  prompt.isVisible !== false && !HIDDEN_PROMPT_NAMES.has(nameKey(prompt))

/** A prompt saved under such a name would be deleted at the next read, or never be listed. */
export const isReservedPromptName = (name: string): boolean =>
  RETIRED_NAMES.has(name.trim()) || HIDDEN_PROMPT_NAMES.has(nameKey({ name }))

/** Drops retired prompts and updates unedited built-in ones. */
export function upgradePrompts(list: unknown): Prompt[] {
  const stored: Prompt[] = Array.isArray(list) ? list : []
  const kept = stored.filter((prompt) => typeof prompt === 'object' && prompt && !RETIRED_NAMES.has(prompt.name))
  const upgraded = kept.map((prompt) => {
    const isOutdated = LEGACY_DEFAULT_PROMPT_CONTENTS.get(nameKey(prompt)) === trimmed(prompt.content)
    const builtIn = isOutdated && DEFAULT_PROMPTS.find((other) => nameKey(other) === nameKey(prompt))
    return builtIn ? { ...prompt, content: builtIn.content } : prompt
  })
  return upgraded.length === stored.length && upgraded.every((prompt, index) => prompt === stored[index])
    ? stored
    : upgraded
}

export function addMissingDefaultPrompts(prompts: Prompt[], now = Date.now()): Prompt[] {
  const names = new Set(prompts.map(nameKey))
  const missing = DEFAULT_PROMPTS.filter((builtIn) => !names.has(nameKey(builtIn)))
  if (!missing.length) return prompts
  return [...prompts, ...missing.map((builtIn, index) => ({ id: String(now + index), ...builtIn, isActive: false }))]
}

/** Keeps the first of several prompts with the same name and content. */
export function removeDuplicatePrompts(prompts: Prompt[]): Prompt[] {
  const seen = new Set<string>()
  const unique = prompts.filter(({ name, content }) => {
    const key = `${trimmed(name)}::${trimmed(content)}`
    return !seen.has(key) && seen.add(key)
  })
  return unique.length === prompts.length ? prompts : unique
}

/** If several prompts share an id, the first keeps it and the others get new ones. */
export function ensureUniquePromptIds(prompts: Prompt[], now = Date.now()): Prompt[] {
  const seen = new Set<string>()
  const repaired = prompts.map((prompt, index) => {
    let { id } = prompt
    if (!id || seen.has(id)) {
      const base = String(now + index)
      id = base
      for (let counter = 0; seen.has(id); counter++) id = `${base}-${counter}`
    }
    seen.add(id)
    return id === prompt.id ? prompt : { ...prompt, id }
  })
  return repaired.every((prompt, index) => prompt === prompts[index]) ? prompts : repaired
}
