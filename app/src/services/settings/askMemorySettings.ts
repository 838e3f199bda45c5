/**
 * Facts that the user wrote about themselves, sent with every Ask request. They are never shared with another account.
 */

import { cutText } from '../../utils/cutText'
import { raise } from '../windowEvents'
import { storageGetOwnJSON, storageSetJSON } from './storageNamespace'

const MAX_ASK_MEMORY_ITEM_CHARS = 500
export const MAX_ASK_MEMORY_ITEMS = 50

const KEY = 'ask_memory'

/**
 * Collapses runs of white space, trims, cuts and then drops repeats regardless of case. The first
 * spelling wins and the order is kept: [' Likes  tea', 'likes tea', null] becomes ['Likes tea'].
 */
export function normalizeAskMemories(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  const facts = new Map<string, string>()
  for (const entry of list) {
    const oneLine = String(entry ?? '').replace(/\s+/g, ' ')
    // The cut can fall just after a space, hence the second trim.
    const fact = cutText(oneLine.trim(), MAX_ASK_MEMORY_ITEM_CHARS).trimEnd()
    const sameFact = fact.toLowerCase()
    if (fact && !facts.has(sameFact)) facts.set(sameFact, fact)
  }
  // Beyond the limit, the entries at the end of the list are lost.
  return [...facts.values()].slice(0, MAX_ASK_MEMORY_ITEMS)
}

export function getAskMemories(): string[] {
  try {
    return normalizeAskMemories(storageGetOwnJSON(KEY))
  } catch (error) {
    console.error('Error loading Ask memory:', error)
    return []
  }
}

export function saveAskMemories(list: unknown): string[] {
  const memories = normalizeAskMemories(list)
  try {
    storageSetJSON(KEY, memories)
  } catch (error) {
    console.error('Error saving Ask memory:', error)
  }
  // Raised even when storing failed, so listeners and the caller get the normalized list either
  // way.
  raise('vudedir:ask-memory-updated', { memories })
  return memories
}
