/**
 * Stores each account's history in the main settings, encrypted with the operating system's key. A value that cannot be
 * decrypted is never discarded: the key may become available again after a denied password prompt or a keychain
 * restore.
 */
import type { SafeStorage } from 'electron'
import { type HistoryChange, type HistoryEntry, withChanges } from '../../shared/historyEntry'
import type { ChangeFile } from './changeFile'
import type { JsonStore } from './jsonStore'

export type Encryption = Pick<SafeStorage, 'isEncryptionAvailable' | 'encryptString' | 'decryptString'>
type StoreContent = Record<string, unknown>

export const SIGNED_OUT_ACCOUNT_ID = 'anon'

const BY_ACCOUNT = 'transcriptionHistoryByAccount'
/** The history that all accounts shared in earlier versions. */
const LEGACY = 'transcriptionHistory'
const LEGACY_META = 'transcriptionHistoryMeta'
const HISTORY_STORE_KEYS = [BY_ACCOUNT, LEGACY, LEGACY_META] as const

/** Dots are replaced too, so that an id cannot address another key of the store. */
export function sanitizeAccountId(accountId: unknown): string {
  if (typeof accountId !== 'string') return SIGNED_OUT_ACCOUNT_ID
  const id = accountId.trim().replace(/[^A-Za-z0-9_-]/g, '_')
  return id.slice(0, 128) || SIGNED_OUT_ACCOUNT_ID
}

const accountKey = (accountId: unknown) => `${BY_ACCOUNT}.${sanitizeAccountId(accountId)}`
/**
 * Holds histories that could not be decrypted when a new one was written, one per line. Account ids contain no colon.
 */
const UNREADABLE = ':unreadable'
const unreadableKey = (accountId: unknown) => accountKey(accountId) + UNREADABLE

export type HistoryStore = ReturnType<typeof createHistoryStore>

/**
 * A changed entry is only added to `changeFile`, because rewriting a long history would hold up the next dictation. The changes are
 * moved into the stored list when the application starts or quits, or when the whole list is replaced. The process can die at any
 * moment: the stored list is always written before its changes are removed, and making them again alters nothing.
 */
export function createHistoryStore(store: JsonStore, changeFile: ChangeFile, encryption: Encryption) {
  function readHistory(accountId: unknown): HistoryEntry[] {
    const key = accountKey(accountId)
    const stored = store.has(key) ? decrypt(store.get(key)) : claimLegacyHistory(accountId)
    return mergeUnreadable(accountId, withChanges(stored ?? [], readChanges(accountId)))
  }

  const readChanges = (accountId: unknown): HistoryChange[] =>
    changeFile.read(sanitizeAccountId(accountId)).flatMap((text) => decrypt<HistoryChange>(text) ?? [])

  /** False when the stored list is missing, as after damage to the settings file. Changes may be left of it. */
  const isHistoryStored = (accountId: unknown): boolean => store.has(accountKey(accountId))

  /**
   * Whether the account has a stored history while decryption is unavailable, as after a denied password prompt. The
   * history is then unknown, not empty.
   */
  const isHistoryLocked = (accountId: unknown): boolean =>
    !encryption.isEncryptionAvailable() &&
    (isHistoryStored(accountId) ||
      changeFile.read(sanitizeAccountId(accountId)).length > 0 ||
      canClaimLegacyHistory(accountId))

  /** Returns whether the list was stored. */
  function writeHistory(accountId: unknown, given: unknown): boolean {
    if (!encryption.isEncryptionAvailable()) return false
    const list: HistoryEntry[] = Array.isArray(given) ? given : []
    try {
      const changed = new Set(readChanges(accountId).map(({ timestamp }) => timestamp))
      if (changed.size) {
        // Until they are removed, the earlier changes must lead to this list.
        const deleted = [...changed].map((timestamp) => ({ timestamp, isDeleted: true }) as const)
        addChanges(accountId, [...deleted, ...list.filter((entry) => changed.has(entry?.timestamp))])
      }
      replaceStored(accountId, list)
      return true
    } catch (error) {
      console.error('historyStore: Failed to store a history', error)
      return false
    }
  }

  function replaceStored(accountId: unknown, list: HistoryEntry[]): void {
    const text = encrypt(list)
    setAsideUnreadable(accountId)
    store.set(accountKey(accountId), text)
    changeFile.remove(sanitizeAccountId(accountId))
  }

  /** Returns false when the changes cannot be stored, or when there is no list that they could belong to. */
  function changeHistory(accountId: unknown, changes: HistoryChange[]): boolean {
    try {
      if (!encryption.isEncryptionAvailable() || !isHistoryStored(accountId)) return false
      addChanges(accountId, changes)
      return true
    } catch (error) {
      console.error('historyStore: Failed to store a change of a history', error)
      return false
    }
  }

  const addChanges = (accountId: unknown, changes: HistoryChange[]) =>
    changeFile.add(sanitizeAccountId(accountId), encrypt(changes))

  /** Moves all changes into the stored lists. Never throws: changes that cannot be moved stay where they are. */
  function storeChanges(): void {
    if (!encryption.isEncryptionAvailable()) return
    try {
      for (const id of changeFile.accounts()) {
        // A missing list must stay missing until the main window has restored it from the data file.
        if (isHistoryStored(id))
          replaceStored(id, withChanges(decrypt(store.get(accountKey(id))) ?? [], readChanges(id)))
      }
    } catch (error) {
      console.error('historyStore: Failed to store the changes of the histories', error)
    }
  }

  /** Deletes the account's history, even when an empty one cannot be stored. */
  function clearHistory(accountId: unknown): boolean {
    const isEmptied = writeHistory(accountId, [])
    if (!isEmptied) {
      store.delete(accountKey(accountId))
      changeFile.remove(sanitizeAccountId(accountId))
    }
    store.delete(unreadableKey(accountId))
    return isEmptied
  }

  const encrypt = (list: HistoryChange[]) => encryption.encryptString(JSON.stringify(list)).toString('base64')

  /** Returns undefined when the text cannot be decrypted or is not a list. */
  function decrypt<Item = HistoryEntry>(text: unknown): Item[] | undefined {
    if (typeof text !== 'string' || !encryption.isEncryptionAvailable()) return undefined
    try {
      const list: unknown = JSON.parse(encryption.decryptString(Buffer.from(text, 'base64')))
      return Array.isArray(list) ? list : undefined
    } catch {
      return undefined
    }
  }

  const unreadableHistories = (accountId: unknown) =>
    store.get(unreadableKey(accountId), '').split('\n').filter(Boolean)

  /** Keeps the stored list and the changes that cannot be decrypted, in this order. */
  function setAsideUnreadable(accountId: unknown): void {
    const stored = [store.get(accountKey(accountId), ''), ...changeFile.read(sanitizeAccountId(accountId))]
    const unreadable = stored.filter((text) => text && !decrypt(text))
    if (unreadable.length)
      store.set(unreadableKey(accountId), [...unreadableHistories(accountId), ...unreadable].join('\n'))
  }

  /** Merges in set-aside histories that can now be decrypted. Entries of the current list take precedence. */
  function mergeUnreadable(accountId: unknown, history: HistoryEntry[]): HistoryEntry[] {
    const readable = new Map<string, HistoryChange[]>()
    for (const text of unreadableHistories(accountId)) {
      const list = decrypt<HistoryChange>(text)
      if (list) readable.set(text, list)
    }
    if (!readable.size) return history

    const known = new Set(history.map(({ timestamp }) => timestamp))
    const restored = withChanges([], [...readable.values()].flat())
    const merged = [...restored.filter(({ timestamp }) => !known.has(timestamp)), ...history]
    if (writeHistory(accountId, merged)) {
      const rest = unreadableHistories(accountId).filter((text) => !readable.has(text))
      if (rest.length) store.set(unreadableKey(accountId), rest.join('\n'))
      else store.delete(unreadableKey(accountId))
    }
    return merged
  }

  const canClaimLegacyHistory = (accountId: unknown) =>
    store.has(LEGACY) && sanitizeAccountId(accountId) !== SIGNED_OUT_ACCOUNT_ID

  /** The legacy shared history is moved to the first account that reads its history. */
  function claimLegacyHistory(accountId: unknown): HistoryEntry[] | undefined {
    if (!canClaimLegacyHistory(accountId)) return undefined
    const legacy = readLegacyHistory()
    if (!legacy || (legacy.length && !writeHistory(accountId, legacy))) return undefined
    store.delete(LEGACY)
    store.delete(LEGACY_META)
    return legacy
  }

  function readLegacyHistory(): HistoryEntry[] | undefined {
    for (const list of [store.get(LEGACY), store.get(`${LEGACY}.history`)]) if (Array.isArray(list)) return list
    return store.get(`${LEGACY_META}.encrypted`) ? decrypt(store.get(LEGACY)) : []
  }

  /** The entries of one account and those of all others, set-aside histories included. Changes nothing. */
  function readAllHistories(accountId: unknown) {
    const own = sanitizeAccountId(accountId)
    const storedIds = Object.keys(store.get(BY_ACCOUNT, {})).map((key) => key.replace(UNREADABLE, ''))
    const ids = new Set([...storedIds, ...changeFile.accounts()])
    const others = [...ids].filter((id) => id !== own).map(readEntries)
    // Nobody has claimed it yet.
    const legacy = store.has(LEGACY) ? readLegacyHistory() : []
    return {
      own: readEntries(own),
      others: {
        entries: [...others.flatMap(({ entries }) => entries), ...(legacy ?? [])],
        isComplete: legacy !== undefined && others.every(({ isComplete }) => isComplete),
      },
    }
  }

  function readEntries(id: string) {
    const stored = store.has(accountKey(id)) ? decrypt(store.get(accountKey(id))) : []
    const changes = changeFile.read(id).map((text) => decrypt<HistoryChange>(text))
    const setAside = unreadableHistories(id).map((text) => decrypt(text))
    const current = withChanges(
      stored ?? [],
      changes.flatMap((list) => list ?? []),
    )
    return {
      entries: [...current, ...setAside.flatMap((list) => list ?? [])],
      isComplete: [stored, ...changes, ...setAside].every(Boolean),
    }
  }

  return {
    readHistory,
    readAllHistories,
    isHistoryStored,
    isHistoryLocked,
    writeHistory,
    changeHistory,
    clearHistory,
    storeChanges,
  }
}

/** A backup belongs to one account, so it must not contain the stored histories of all accounts. */
export function withoutHistoryKeys(content?: StoreContent): StoreContent {
  const { [BY_ACCOUNT]: _byAccount, [LEGACY]: _legacy, [LEGACY_META]: _meta, ...rest } = content ?? {}
  return rest
}

/** The histories to keep when one account's data is cleared. */
export function otherAccountsHistory(content: StoreContent | undefined, accountId: unknown): StoreContent {
  const own = [accountKey(accountId), unreadableKey(accountId)]
  const others = Object.entries(content?.[BY_ACCOUNT] ?? {}).filter(([id]) => !own.includes(`${BY_ACCOUNT}.${id}`))
  return others.length ? { [BY_ACCOUNT]: Object.fromEntries(others) } : {}
}

/** The histories to keep when a backup replaces the store. */
export const allAccountsHistory = (content: StoreContent = {}): StoreContent =>
  Object.fromEntries(HISTORY_STORE_KEYS.filter((key) => key in content).map((key) => [key, content[key]]))
