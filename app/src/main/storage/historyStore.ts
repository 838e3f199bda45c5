/**
 * Stores each account's history in the main settings, encrypted with the operating system's key. A value that cannot be
 * decrypted is never discarded: the key may become available again after a denied password prompt or a keychain
 * restore.
 */
import type { SafeStorage } from 'electron'
import { type HistoryEntry, withEntry } from '../../shared/historyEntry'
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
const unreadableKey = (accountId: unknown) => `${accountKey(accountId)}:unreadable`

export type HistoryStore = ReturnType<typeof createHistoryStore>

/**
 * `pendingStore` holds each account's pending entries until its history is next written. They arrive just before a paste, which
 * rewriting a long history would hold up.
 */
export function createHistoryStore(store: JsonStore, pendingStore: JsonStore, encryption: Encryption) {
  /** Keys that this process has decrypted or written. Decrypting a long history before each write would be slow. */
  const knownAsReadable = new Set<string>()

  function readHistory(accountId: unknown): HistoryEntry[] {
    const key = accountKey(accountId)
    if (!store.has(key)) return mergeUnreadable(accountId, claimLegacyHistory(accountId) ?? [])
    const history = decrypt(store.get(key))
    if (history) knownAsReadable.add(key)
    return mergeUnreadable(accountId, readPending(accountId).reduce(withEntry, history ?? []))
  }

  const readPending = (accountId: unknown) => decrypt(pendingStore.get(sanitizeAccountId(accountId))) ?? []

  /**
   * Whether the account has a stored history while decryption is unavailable, as after a denied password prompt. The
   * history is then unknown, not empty.
   */
  const isHistoryLocked = (accountId: unknown): boolean =>
    !encryption.isEncryptionAvailable() && (store.has(accountKey(accountId)) || canClaimLegacyHistory(accountId))

  /** Returns whether the list was stored. */
  function writeHistory(accountId: unknown, list: unknown): boolean {
    if (!encryption.isEncryptionAvailable()) return false
    try {
      const key = accountKey(accountId)
      const text = encrypt(Array.isArray(list) ? list : [])
      if (!knownAsReadable.has(key)) setAsideIfUnreadable(accountId)
      store.set(key, text)
      knownAsReadable.add(key)
      pendingStore.delete(sanitizeAccountId(accountId))
      return true
    } catch (error) {
      console.error('historyStore: Failed to store a history', error)
      return false
    }
  }

  /** Adds or replaces one entry. Returns false if there is no readable list to put it in. */
  function writeEntry(accountId: unknown, entry: HistoryEntry): boolean {
    const key = accountKey(accountId)
    const pending = withEntry(readPending(accountId), entry)
    if (
      entry.status === 'pending' &&
      knownAsReadable.has(key) &&
      store.has(key) &&
      encryption.isEncryptionAvailable()
    ) {
      pendingStore.set(sanitizeAccountId(accountId), encrypt(pending))
      return true
    }
    const list = decrypt(store.get(key))
    return list !== undefined && writeHistory(accountId, pending.reduce(withEntry, list))
  }

  /** Deletes the account's history, even when an empty one cannot be stored. */
  function clearHistory(accountId: unknown): boolean {
    pendingStore.delete(sanitizeAccountId(accountId))
    store.delete(unreadableKey(accountId))
    store.delete(accountKey(accountId))
    return writeHistory(accountId, [])
  }

  const encrypt = (list: HistoryEntry[]) => encryption.encryptString(JSON.stringify(list)).toString('base64')

  /** Returns undefined when the text cannot be decrypted or is not a list. */
  function decrypt(text: unknown): HistoryEntry[] | undefined {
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

  function setAsideIfUnreadable(accountId: unknown): void {
    const stored = store.get(accountKey(accountId), '')
    if (!stored || decrypt(stored)) return
    store.set(unreadableKey(accountId), [...unreadableHistories(accountId), stored].join('\n'))
  }

  /** Merges in set-aside histories that can now be decrypted. Entries of the current list take precedence. */
  function mergeUnreadable(accountId: unknown, history: HistoryEntry[]): HistoryEntry[] {
    const readable = new Map<string, HistoryEntry[]>()
    for (const text of unreadableHistories(accountId)) {
      const list = decrypt(text)
      if (list) readable.set(text, list)
    }
    if (!readable.size) return history

    const known = new Set(history.map(({ timestamp }) => timestamp))
    const missing = [...readable.values()].flat().filter(({ timestamp }) => !known.has(timestamp))
    const merged = [...missing, ...history]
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
    const ownKeys = [accountKey(accountId), unreadableKey(accountId)]
    const collect = (isOwn: boolean) => {
      const lists = [store.get(BY_ACCOUNT, {}), pendingStore.readAll()]
        .flatMap(Object.entries)
        .filter(([id]) => ownKeys.includes(`${BY_ACCOUNT}.${id}`) === isOwn)
        .flatMap(([, texts]) => String(texts).split('\n').map(decrypt))
      return { entries: lists.flatMap((list) => list ?? []), isComplete: lists.every(Boolean) }
    }
    return { own: collect(true), others: collect(false) }
  }

  return { readHistory, readAllHistories, isHistoryLocked, writeHistory, writeEntry, clearHistory }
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
