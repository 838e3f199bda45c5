/**
 * The canonical form of synced data, the same on every client. Everything that is sent or received passes `sanitizePayload`.
 * Cleaning a cleaned payload must change nothing, or devices would send it back and forth for ever.
 */
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { cutText } from '../../utils/cutText'
import { bytesToBase64 } from './syncEnvelope'

/** An entry that is gone from one of these lists is deleted on all devices. History is deleted on request only. */
export const LIST_CATEGORIES = ['glossary', 'replacement', 'voice_command', 'ask_memory'] as const
export const SYNC_CATEGORIES = [...LIST_CATEGORIES, 'history'] as const
const HISTORY_KINDS = ['context_conversation', 'context_action'] as const
const SERVICE_MODES = ['cloud', 'bring-your-key'] as const

export type ListCategory = (typeof LIST_CATEGORIES)[number]
export type SyncCategory = (typeof SYNC_CATEGORIES)[number]

// Values over a limit are truncated, not rejected: a rejected entry would look deleted.
const MAX_REPLACEMENT_LENGTH = 100_000
export const MAX_ALIASES = 200
const MAX_FACT_LENGTH = 500
export const MAX_HISTORY_TEXT_LENGTH = 500_000
const MAX_ORIGIN_LENGTH = 20

interface Payloads {
  glossary: { term: string }
  replacement: { trigger: string; replacement: string }
  voice_command: { trigger: string; replacement: string; aliases: string[] }
  ask_memory: { fact: string }
  history: {
    id: string
    text: string
    createdAt: number
    updatedAt: number
    origin: string
    serviceMode?: (typeof SERVICE_MODES)[number]
    kind?: (typeof HISTORY_KINDS)[number]
  }
}

export type SyncPayload<Category extends SyncCategory = SyncCategory> = Payloads[Category]

/** Payloads by their natural keys, in the order in which they are sent. */
export type SyncEntries<Category extends SyncCategory = SyncCategory> = Map<string, SyncPayload<Category>>

type Raw = Record<string, unknown>

const cleanTrigger = (value: unknown) => (typeof value === 'string' ? value.replace(/\s+/g, ' ').trim() : '')
const cleanText = (value: unknown, limit: number) => (typeof value === 'string' ? cutText(value, limit) : null)
/** Within what a `Date` can show. */
const cleanTimestamp = (value: unknown) => (typeof value === 'number' && value > 0 && value <= 8.64e15 ? value : null)

/** Accents are not folded: "resume" and "résumé" are two terms. */
export const normalizeTermKey = (value: unknown): string => cleanTrigger(value).toLowerCase()

function cleanReplacement(raw: Raw): SyncPayload<'replacement'> | null {
  const trigger = cleanTrigger(raw.trigger)
  const replacement = cleanText(raw.replacement, MAX_REPLACEMENT_LENGTH)
  return trigger && replacement !== null ? { trigger, replacement } : null
}

function cleanAliases(raw: unknown, trigger: string): string[] {
  const seen = new Set([normalizeTermKey(trigger)])
  const aliases: string[] = []
  for (const alias of Array.isArray(raw) ? raw.map(cleanTrigger) : []) {
    if (!alias || seen.has(normalizeTermKey(alias))) continue
    seen.add(normalizeTermKey(alias))
    aliases.push(alias)
  }
  return aliases.slice(0, MAX_ALIASES)
}

function cleanHistory(raw: Raw): SyncPayload<'history'> | null {
  const id = cleanTrigger(raw.id)
  const text = cleanText(raw.text, MAX_HISTORY_TEXT_LENGTH)
  const createdAt = cleanTimestamp(raw.createdAt)
  if (!id || text === null || !createdAt) return null
  const serviceMode = SERVICE_MODES.find((mode) => mode === raw.serviceMode)
  const kind = HISTORY_KINDS.find((each) => each === raw.kind)
  return {
    id,
    text,
    createdAt,
    updatedAt: cleanTimestamp(raw.updatedAt) ?? createdAt,
    origin: cleanText(raw.origin, MAX_ORIGIN_LENGTH) ?? 'unknown',
    ...(serviceMode && { serviceMode }),
    ...(kind && { kind }),
  }
}

const cleaners: { [Category in SyncCategory]: (raw: Raw) => SyncPayload<Category> | null } = {
  glossary(raw) {
    const term = cleanTrigger(raw.term)
    return term ? { term } : null
  },
  replacement: cleanReplacement,
  voice_command(raw) {
    const command = cleanReplacement(raw)
    return command && { ...command, aliases: cleanAliases(raw.aliases, command.trigger) }
  },
  ask_memory(raw) {
    const oneLine = cleanTrigger(cleanText(raw.fact, 4 * MAX_FACT_LENGTH))
    // The cut may end at a space.
    const fact = cutText(oneLine, MAX_FACT_LENGTH).trimEnd()
    return fact ? { fact } : null
  },
  history: cleanHistory,
}

/** Null for a value that cannot be made valid, and for a category that only a newer client knows. */
export function sanitizePayload<Category extends SyncCategory>(
  category: Category,
  raw: unknown,
): SyncPayload<Category> | null {
  if (typeof raw !== 'object' || raw === null || !Object.hasOwn(cleaners, category)) return null
  return cleaners[category](raw as Raw)
}

const naturalKeys: { [Category in SyncCategory]: (payload: SyncPayload<Category>) => string } = {
  glossary: ({ term }) => normalizeTermKey(term),
  replacement: ({ trigger }) => normalizeTermKey(trigger),
  voice_command: ({ trigger }) => normalizeTermKey(trigger),
  ask_memory: ({ fact }) => normalizeTermKey(fact),
  history: ({ id }) => id,
}

/** Two entries with the same natural key are the same entry on every device. */
export const naturalKeyOf = <Category extends SyncCategory>(category: Category, payload: SyncPayload<Category>) =>
  naturalKeys[category](payload)

/** Invalid items are left out. For a repeated key, the last value is kept in the first one's position. */
export function toEntries<Category extends SyncCategory>(category: Category, items: unknown[]): SyncEntries<Category> {
  const entries: SyncEntries<Category> = new Map()
  for (const item of items) {
    const payload = sanitizePayload(category, item)
    if (payload) entries.set(naturalKeyOf(category, payload), payload)
  }
  return entries
}

/**
 * The sync state is kept in the window storage, which must not hold history text. Without the key, a short text could be found from
 * its digest by trying.
 */
export const payloadFingerprint = (idKey: Uint8Array, payload: SyncPayload): string =>
  bytesToBase64(hmac(sha256, idKey, utf8ToBytes(JSON.stringify(payload))))
