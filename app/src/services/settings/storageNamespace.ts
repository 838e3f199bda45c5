/**
 * The window storage, namespaced by account. All windows share one storage, in which a device key names the signed-in
 * account. Only the main window changes that key. Every access reads it again, so a late message cannot leave a window
 * on another account's data.
 */
import { raise } from '../windowEvents'
import { setDurableItems } from './durableValues'
import { announceSettingsChange } from './settingsChanges'

export const DEVICE_KEY = 'vudedir-active-namespace'
const CHANNEL = 'vudedir-namespace-channel'
const SIGNED_OUT = 'anon'

let current = SIGNED_OUT
/** The namespace last announced in this window. Reads may already use a newer one before its message arrives. */
let announced = SIGNED_OUT
let channel: BroadcastChannel | undefined
/** Keys without a namespace predate accounts. Each is looked up only once, because it is then migrated or absent. */
const legacyKeysLookedUp = new Set<string>()

/** Deleted accounts, for which this page must not store anything. */
const retired = new Set<string>()
const changeListeners = new Set<(key: string) => void>()

const hasWindow = () => typeof window !== 'undefined'
const readDeviceKey = () => window.localStorage.getItem(DEVICE_KEY) || SIGNED_OUT
export const namespaceOf = (accountId: string) => `user-${accountId}`
export const inNamespace = (namespace: string, key: string) => `${namespace}::${key}`

/** Each page calls this once, before reading any setting, to be notified of account switches. */
export function setupStorageNamespace(): void {
  try {
    current = readDeviceKey()
    announced = current
  } catch (error) {
    console.warn('Failed to hydrate storage namespace', error)
  }
  try {
    channel = new BroadcastChannel(CHANNEL)
    channel.addEventListener('message', followDeviceKey)
  } catch (error) {
    console.warn('Namespace broadcast channel unavailable', error)
  }
  window.addEventListener('storage', ({ key }) => {
    if (key === DEVICE_KEY) followDeviceKey()
  })
}

function followDeviceKey(): void {
  if (getStorageNamespace() !== announced) announce()
}

function announce(): void {
  announced = current
  raise('storage-namespace-changed', current)
}

/** `anon` when signed out, otherwise `user-` followed by the account id. */
export function getStorageNamespace(): string {
  if (!hasWindow()) return current
  try {
    current = readDeviceKey()
  } catch (error) {
    console.warn('Failed to read storage namespace', error)
  }
  return current
}

/** Switches all windows to an account, or to signed out. Does nothing if the account is unchanged. */
export function setStorageNamespace(accountId?: string | null): void {
  const from = getStorageNamespace()
  const to = accountId ? namespaceOf(accountId) : SIGNED_OUT
  if (to === from) return
  raise('storage-namespace-leaving')
  current = to
  // The account may still exist if its deletion failed at the backend.
  retired.delete(current)

  console.log('[Namespace] Switching account data', { from, to })
  try {
    setDurableItems({ [DEVICE_KEY]: current })
  } catch (error) {
    console.warn('Failed to persist storage namespace', error)
  }
  try {
    channel?.postMessage({ namespace: current, timestamp: Date.now() })
  } catch (error) {
    console.warn('Failed to broadcast namespace change', error)
  }
  announce()
}

/** A legacy value, or one saved while signed out, is moved into the first account that reads it. */
export function storageGetItem(key: string): string | null {
  const namespace = getStorageNamespace()
  const { localStorage } = window
  const own = localStorage.getItem(inNamespace(namespace, key))
  if (own !== null) return own

  if (!legacyKeysLookedUp.has(key)) {
    const legacy = localStorage.getItem(key)
    if (legacy !== null) {
      localStorage.setItem(inNamespace(namespace, key), legacy)
      localStorage.removeItem(key)
    }
    legacyKeysLookedUp.add(key)
    if (legacy !== null) return legacy
  }

  if (namespace === SIGNED_OUT) return null
  const signedOut = localStorage.getItem(inNamespace(SIGNED_OUT, key))
  if (signedOut !== null) {
    try {
      localStorage.setItem(inNamespace(namespace, key), signedOut)
      localStorage.removeItem(inNamespace(SIGNED_OUT, key))
    } catch (error) {
      console.warn('Failed to migrate storage key', key, 'from namespace', SIGNED_OUT, error)
    }
  }
  return signedOut
}

/** Undefined removes the key; null is stored as a value. */
export function storageSetItem(key: string, value?: string | number | boolean | null): void {
  const { localStorage } = window
  const ownKey = inNamespace(getStorageNamespace(), key)
  const before = localStorage.getItem(ownKey)
  if (value === undefined) localStorage.removeItem(ownKey)
  else localStorage.setItem(ownKey, String(value))
  // Notify only on a real change, or a getter that saves what it reads would trigger its own subscription forever.
  if (localStorage.getItem(ownKey) === before) return
  for (const listener of changeListeners) listener(key)
  announceSettingsChange()
}

/** Reports each changed key of the active account, whichever window changed it. A change in this window is reported at once. */
export function onAccountValueChange(listener: (key: string) => void): void {
  changeListeners.add(listener)
  window.addEventListener('storage', ({ key }) => {
    const prefix = inNamespace(getStorageNamespace(), '')
    if (key?.startsWith(prefix)) listener(key.slice(prefix.length))
  })
}

export function storageRemoveItem(key: string): void {
  storageSetItem(key, undefined)
}

/** Invalid JSON is removed, so that the warning is logged only once. */
export function storageGetJSON(key: string, fallback: unknown = null): unknown {
  const text = storageGetItem(key)
  return parse(key, text, fallback, () => storageRemoveItem(key))
}

/** For personal data: never falls back to another namespace, and leaves invalid JSON in place. */
export function storageGetOwnJSON(key: string, fallback: unknown = null, namespace = getStorageNamespace()): unknown {
  const text = window.localStorage.getItem(inNamespace(namespace, key))
  return parse(key, text, fallback)
}

function parse(key: string, text: string | null, fallback: unknown, onDamage?: () => void): unknown {
  if (text === null) return fallback
  try {
    return JSON.parse(text)
  } catch {
    console.warn('Failed to parse JSON for key', key, 'in namespace', current)
    onDamage?.()
    return fallback
  }
}

export function storageSetJSON(key: string, value?: unknown): void {
  storageSetItem(key, JSON.stringify(value))
}

export const storageRemoveJSON = storageRemoveItem

function allKeys(): string[] {
  const { localStorage } = window
  return Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? '')
}

export function storageClearNamespace(namespace = getStorageNamespace()): void {
  const prefix = inNamespace(namespace, '')
  for (const key of allKeys()) if (key.startsWith(prefix)) window.localStorage.removeItem(key)
  announceSettingsChange()
}

/** The namespaces that hold a value under this key. */
export function namespacesWith(key: string): string[] {
  const suffix = inNamespace('', key)
  return allKeys().flatMap((stored) => (stored.endsWith(suffix) ? stored.slice(0, -suffix.length) : []))
}

/** Code that writes to a namespace it captured earlier must check `isNamespaceRetired` first. */
export const retireNamespace = (namespace: string): void => void retired.add(namespace)
export const isNamespaceRetired = (namespace: string): boolean => retired.has(namespace)
