import path from 'node:path'
import { app, safeStorage } from 'electron'
import { type MainSettingKey, type MainSettings, readMainSetting } from '../shared/mainSettings'
import { createChangeFile } from './storage/changeFile'
import { createHistoryStore } from './storage/historyStore'
import { createJsonStore } from './storage/jsonStore'

/** The untyped file, for the histories only: their keys contain account ids. */
export const settingsFile = createJsonStore(() => path.join(app.getPath('userData'), 'settings.json'))
const changeFile = createChangeFile(() => path.join(app.getPath('userData'), 'pending-history.json'))
export const histories = createHistoryStore(settingsFile, changeFile, safeStorage)

/**
 * Returns undefined while the file is unreadable, so that dictation still works with the defaults. The store logs the
 * error.
 */
function getStored(key: MainSettingKey): unknown {
  try {
    return settingsFile.get(key)
  } catch {
    return undefined
  }
}

/** The settings that the main process's modules share. Their keys and defaults are in `shared/mainSettings.ts`. */
export const settingsStore = {
  get: <Key extends MainSettingKey>(key: Key) => readMainSetting(key, getStored(key)),
  /** The raw value, without validation or default. */
  getStored,
  has: (key: MainSettingKey) => settingsFile.has(key),
  set: <Key extends MainSettingKey>(key: Key, value: MainSettings[Key]) => settingsFile.set(key, value),
  delete: (key: MainSettingKey) => settingsFile.delete(key),
  readAll: settingsFile.readAll,
  replaceAll: settingsFile.replaceAll,
}
