import {
  type MainSettings,
  type PageReadableKey,
  type PageWritableKey,
  readMainSetting,
} from '../../shared/mainSettings'
import { announceSettingsChange } from './settingsChanges'

/** Outside the application there is no bridge, and nothing is stored. */
const bridge = () => globalThis.window?.desktopAPI

/** Unchecked and without the default. */
export const getStoredMainSetting = async (key: PageReadableKey): Promise<unknown> => bridge()?.getHotkey?.(key)

/** A choice that the main process keeps, since it acts on it itself. */
export function mainSetting<Key extends PageWritableKey>(key: Key, keep = (given: MainSettings[Key]) => given) {
  return {
    get: async () => readMainSetting(key, await getStoredMainSetting(key)),
    async save(value: MainSettings[Key]): Promise<void> {
      await bridge()?.saveHotkey?.(key, keep(value))
      announceSettingsChange()
    },
  }
}
