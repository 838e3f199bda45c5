/** Converts the stored lists and the history to sync entries, and merges pulled changes into them. It changes no argument. */
import { parseAskTurnsText } from '../../shared/askHistory'
import { type HistoryEntry, historySyncId, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import { normalizeTermKey, type SyncEntries, type SyncPayload, toEntries } from '../../shared/sync/syncPayloads'
import { textKeyedRecord } from '../../shared/textKeyedRecord'

/** The server keeps as many. */
const SYNCED_HISTORY_LIMIT = 1000

type Texts = Record<string, string>
type Aliases = Record<string, string[]>

export const glossaryToEntries = (terms: unknown[]) =>
  toEntries(
    'glossary',
    terms.map((term) => ({ term })),
  )

export const askMemoryToEntries = (facts: unknown[]) =>
  toEntries(
    'ask_memory',
    facts.map((fact) => ({ fact })),
  )

export const replacementsToEntries = (replacements: Texts) =>
  toEntries(
    'replacement',
    Object.entries(replacements).map(([trigger, replacement]) => ({ trigger, replacement })),
  )

export const commandsToEntries = (commands: Texts, aliases: Aliases) =>
  toEntries(
    'voice_command',
    Object.entries(commands).map(([trigger, replacement]) => ({ trigger, replacement, aliases: aliases[trigger] })),
  )

export function applyGlossary(terms: unknown[], upserts: unknown[], deletedKeys: string[]): string[] {
  const pulled = [...toEntries('glossary', upserts).values()].map(({ term }) => term)
  return mergeList(terms, pulled, deletedKeys)
}

export function applyAskMemory(facts: unknown[], upserts: unknown[], deletedKeys: string[]): string[] {
  const pulled = [...toEntries('ask_memory', upserts).values()].map(({ fact }) => fact)
  return mergeList(facts, pulled, deletedKeys)
}

/** The user's order stays: a pulled text takes the place of the stored one, and new ones follow at the end. */
function mergeList(stored: unknown[], pulled: string[], deletedKeys: string[]): string[] {
  const deleted = new Set(deletedKeys)
  const pulledByKey = new Map(pulled.map((text) => [normalizeTermKey(text), text]))
  const placed = new Set<string>()
  const merged: string[] = []
  for (const text of [...stored, ...pulled]) {
    const key = normalizeTermKey(text)
    if (typeof text !== 'string' || deleted.has(key) || placed.has(key)) continue
    // A second stored spelling is removed: it would be sent back in place of the pulled one.
    if (pulledByKey.has(key)) placed.add(key)
    merged.push(pulledByKey.get(key) ?? text)
  }
  return merged
}

/** A copy without these natural keys, however they are spelled. */
function without<Value>(stored: Record<string, Value>, keys: string[]): Record<string, Value> {
  const dropped = new Set(keys)
  const rest = Object.entries(stored).filter(([trigger]) => !dropped.has(normalizeTermKey(trigger)))
  return textKeyedRecord(Object.fromEntries(rest))
}

export function applyReplacements(stored: Texts, upserts: unknown[], deletedKeys: string[]): Texts {
  const pulled = toEntries('replacement', upserts)
  const replacements = without(stored, [...deletedKeys, ...pulled.keys()])
  for (const [key, { replacement }] of pulled) replacements[key] = replacement
  return replacements
}

export function applyCommands(
  storedCommands: Texts,
  storedAliases: Aliases,
  upserts: unknown[],
  deletedKeys: string[],
) {
  const pulled = toEntries('voice_command', upserts)
  const touched = [...deletedKeys, ...pulled.keys()]
  const commands = without(storedCommands, touched)
  const aliases = without(storedAliases, touched)
  for (const [key, command] of pulled) {
    commands[key] = command.replacement
    if (command.aliases.length) aliases[key] = command.aliases.map((alias) => alias.toLowerCase())
  }
  return { commands, aliases }
}

const isSyncable = (entry: HistoryEntry) =>
  entry.timestamp > 0 &&
  /\S/.test(entry.text) &&
  (entry.status ?? 'completed') === 'completed' &&
  !isOnDeviceHistoryEntry(entry)

const creationTime = (entry: HistoryEntry) => entry.syncCreatedAt ?? entry.timestamp

/** The newest entries, oldest first: the server keeps those that were written last. */
export function historyToEntries(history: HistoryEntry[], limit = SYNCED_HISTORY_LIMIT): SyncEntries<'history'> {
  const oldestFirst = history.filter(isSyncable).sort((one, other) => creationTime(one) - creationTime(other))
  return toEntries(
    'history',
    oldestFirst.slice(-limit).map((entry) => ({
      id: historySyncId(entry),
      text: entry.text,
      createdAt: creationTime(entry),
      updatedAt: entry.updatedAt ?? entry.timestamp,
      origin: entry.syncOrigin ?? 'desktop',
      serviceMode: entry.serviceMode,
      kind: entry.kind,
    })),
  )
}

export function applyHistory(history: HistoryEntry[], upserts: unknown[], deletedKeys: string[]): HistoryEntry[] {
  const deleted = new Set(deletedKeys)
  const pulled = toEntries('history', upserts)
  const merged: HistoryEntry[] = []
  for (const entry of history) {
    const id = historySyncId(entry)
    const payload = pulled.get(id)
    pulled.delete(id)
    if (isOnDeviceHistoryEntry(entry)) merged.push(entry)
    else if (!deleted.has(id)) merged.push(payload ? editedEntry(entry, payload) : entry)
  }

  // The timestamp is an entry's key in the list, so a new entry takes the next free millisecond.
  const used = new Set(merged.map(({ timestamp }) => timestamp))
  for (const payload of pulled.values()) {
    let timestamp = payload.createdAt
    while (used.has(timestamp)) timestamp++
    used.add(timestamp)
    merged.push(newEntry(payload, timestamp))
  }
  return merged.sort((one, other) => one.timestamp - other.timestamp)
}

function editedEntry(entry: HistoryEntry, { text, updatedAt, serviceMode }: SyncPayload<'history'>): HistoryEntry {
  const edited = { ...entry, text, updatedAt, ...(serviceMode && { serviceMode }) }
  if (text === entry.text || !(entry.contextConversation || entry.contextAction)) return edited

  // Only the text is synced. With its old turns, the next question here would erase those asked on the other device.
  const turns = parseAskTurnsText(text)
  if (!turns) return edited
  return { ...edited, contextConversation: { sessionId: entry.contextConversation?.sessionId ?? null, turns } }
}

function newEntry(payload: SyncPayload<'history'>, timestamp: number): HistoryEntry {
  const { id, origin, createdAt, ...sharedFields } = payload
  return {
    ...sharedFields,
    timestamp,
    audioTimestamp: null,
    status: 'completed',
    error: null,
    syncId: id,
    syncOrigin: origin,
    ...(timestamp !== createdAt && { syncCreatedAt: createdAt }),
  }
}
