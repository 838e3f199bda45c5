import {
  type MainSettings,
  type PageReadableKey,
  type PageWritableKey,
  readMainSetting,
} from '../../shared/mainSettings'
import { announceSettingsChange } from './settingsChanges'

/** Outside the application there is no bridge, and nothing is stored. */
const bridge = () => globalThis.window?.desktopAPI

/** The raw stored value, without validation or a default. */
export const getStoredMainSetting = async (key: PageReadableKey): Promise<unknown> => bridge()?.getHotkey?.(key)

/** A setting stored by the main process, which acts on it directly. */
export function mainSetting<Key extends PageWritableKey>(key: Key, keep = (given: MainSettings[Key]) => given) {
  return {
    get: async () => readMainSetting(key, await getStoredMainSetting(key)),
    async save(value: MainSettings[Key]): Promise<void> {
      await bridge()?.saveHotkey?.(key, keep(value))
      announceSettingsChange()
    },
  }
}
