import type { SettingsUpdateName } from '../../shared/settingsUpdates'
import { announceSettingsChange, subscribeToSetting } from './settingsChanges'
import { storageGetItem, storageGetJSON, storageSetItem, storageSetJSON } from './storageNamespace'

/** An account's choice holds while it is signed in, a device's for everybody who uses the device. */
type Place = { scope: 'account' | 'device'; stored: 'text' | 'json' }

export type SettingDeclaration<Value> = Place & {
  key: string
  /** Holds while nothing is stored, and in place of a damaged value. */
  fallback: Value
  /** What the stored value means; a damaged one means nothing. It gets null while nothing is stored. */
  read: (stored: unknown) => Value | undefined
  /** What is stored of a given value; nothing removes the key. By default its meaning or the fallback. */
  keep?: (given: unknown) => Value | undefined
  /** The settings update that tells the other windows. */
  relayAs?: SettingsUpdateName
  relayFailure?: string
}

export interface SaveOptions {
  /** Off for a value that another window sent: two windows would otherwise answer each other for ever. */
  broadcast?: boolean
}

/** Declares a choice that the window storage keeps. Some values come from other windows or from files, so each is judged. */
export function setting<Value>(declaration: SettingDeclaration<Value>) {
  const { key, fallback, read, relayAs, relayFailure } = declaration
  const { keep = (given) => read(given) ?? fallback } = declaration
  const storage = storageOf(declaration)
  const get = (): Value => read(storage.get(key)) ?? fallback

  return {
    get,

    /** Answers what holds from now on. */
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

/** `read` of a text that may not be empty. */
export const someText = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** `read` of a choice from a list. */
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

/** `read` and `keep` of a switch, whether it is stored as text or as JSON. */
export const onOff = { read: (stored: unknown) => switchPositions.get(stored), keep: Boolean }
