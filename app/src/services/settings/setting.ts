import type { SettingsUpdateName } from '../../shared/settingsUpdates'
import { announceSettingsChange, subscribeToSetting } from './settingsChanges'
import { storageGetItem, storageGetJSON, storageSetItem, storageSetJSON } from './storageNamespace'

/** An account setting applies while that account is signed in; a device setting applies to everyone on the device. */
type Place = { scope: 'account' | 'device'; stored: 'text' | 'json' }

export type SettingDeclaration<Value> = Place & {
  key: string
  /** Used when nothing is stored or the stored value is invalid. */
  fallback: Value
  /** Parses the stored value, which is null if nothing is stored. Returns undefined for an invalid one. */
  read: (stored: unknown) => Value | undefined
  /** Converts a value for storing; undefined removes the key. Defaults to the result of `read`, or the fallback. */
  keep?: (given: unknown) => Value | undefined
  /** The settings update that notifies the other windows. */
  relayAs?: SettingsUpdateName
  relayFailure?: string
}

export interface SaveOptions {
  /** False for a value received from another window, or the two windows would echo it forever. */
  broadcast?: boolean
}

/** Declares a setting in the window storage. Values are validated, because some come from other windows or files. */
export function setting<Value>(declaration: SettingDeclaration<Value>) {
  const { key, fallback, read, relayAs, relayFailure } = declaration
  const { keep = (given) => read(given) ?? fallback } = declaration
  const storage = storageOf(declaration)
  const get = (): Value => read(storage.get(key)) ?? fallback

  return {
    get,

    /** Returns the value now in effect. */
    save(given?: Value | null, { broadcast = true }: SaveOptions = {}): Value {
      const kept = keep(given) ?? undefined
      storage.set(key, kept)
      if (relayAs && broadcast) sendSettingsUpdate(relayAs, kept ?? null, relayFailure)
      return kept ?? fallback
    },

    clear: () => storage.set(key, undefined),

    /** Components use `useSetting(get)` instead. */
    subscribe: (listener: (value: Value) => void) => subscribeToSetting(get, listener),
  }
}

interface SettingStorage {
  get(key: string): unknown
  set(key: string, value: unknown): void
}

function storageOf({ scope, stored }: Place): SettingStorage {
  if (scope === 'device') return stored === 'json' ? deviceJson : deviceText
  return stored === 'json' ? { get: storageGetJSON, set: storageSetJSON } : { get: storageGetItem, set: storageSetItem }
}

const deviceText: SettingStorage = {
  get(key) {
    try {
      return window.localStorage.getItem(key)
    } catch (error) {
      console.error(`Failed to read the device setting ${key}`, error)
      return null
    }
  },
  set(key, value) {
    if (value === undefined) window.localStorage.removeItem(key)
    else window.localStorage.setItem(key, String(value))
    announceSettingsChange()
  },
}

const deviceJson: SettingStorage = {
  get(key) {
    try {
      return JSON.parse(window.localStorage.getItem(key) || 'null')
    } catch (error) {
      console.error(`Failed to read the device setting ${key}`, error)
      return null
    }
  },
  set: (key, value = null) => deviceText.set(key, JSON.stringify(value)),
}

export function sendSettingsUpdate(
  key: SettingsUpdateName,
  value: unknown,
  failure = `Failed to send the settings update ${key}`,
): void {
  try {
    window.desktopAPI?.sendSettingsUpdate?.(key, value)
  } catch (error) {
    console.warn(failure, error)
  }
}

/** `read` for a non-empty string. */
export const someText = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** `read` for one of a list of choices. */
export const oneOf =
  <Choice extends string>(choices: readonly Choice[]) =>
  (value: unknown): Choice | undefined =>
    choices.find((choice) => choice === value)

const switchPositions = new Map<unknown, boolean>([
  [true, true],
  ['true', true],
  [false, false],
  ['false', false],
])

/** `read` and `keep` for a switch, whether it is stored as text or as JSON. */
export const onOff = { read: (stored: unknown) => switchPositions.get(stored), keep: Boolean }
