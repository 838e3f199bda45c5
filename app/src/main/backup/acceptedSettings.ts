import { findHotkeyProblem } from '../../shared/hotkeyProblem'
import { DEFAULT_HOTKEYS, type HotkeyName, readHotkey } from '../../shared/hotkeys'
import { MAIN_SETTING_KEYS, readMainSetting } from '../../shared/mainSettings'
import { type JsonObject, valueAt, withValue } from '../storage/jsonStore'
import { findLostCharacter } from '../triggers/storedHotkeys'

const HOTKEY_NAMES = Object.keys(DEFAULT_HOTKEYS) as HotkeyName[]

/** Those of a backup's settings that the Settings page would accept. The others keep their defaults. */
export function acceptedSettings({ pauseHotkey, ...imported }: JsonObject): JsonObject {
  // Earlier versions kept `promptHotkey` under that name.
  const given = { promptHotkey: pauseHotkey, ...imported }
  let accepted: JsonObject = {}
  for (const key of MAIN_SETTING_KEYS) {
    const path = key.split('.')
    const value = valueAt(given, path)
    if (value !== undefined && readMainSetting(key, value) === value) accepted = withValue(accepted, path, value)
  }
  return withoutRefusedHotkeys(accepted)
}

/** One at a time: the default that takes its place can be the hotkey of another action. */
function withoutRefusedHotkeys(settings: JsonObject): JsonObject {
  const hotkeys = { ...DEFAULT_HOTKEYS }
  for (const name of HOTKEY_NAMES) hotkeys[name] = readHotkey(name, settings[name])
  const isRefused = (name: HotkeyName) =>
    findHotkeyProblem(name, hotkeys[name], hotkeys) || findLostCharacter(name, hotkeys[name])
  const refused = HOTKEY_NAMES.findLast((name) => name in settings && isRefused(name))
  if (!refused) return settings
  const { [refused]: _refused, ...others } = settings
  return withoutRefusedHotkeys(others)
}
