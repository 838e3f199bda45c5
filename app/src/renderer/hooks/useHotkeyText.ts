import { useCallback } from 'react'
import { getWorkingHotkey } from '../../services/settings/hotkeySettings'
import { DEFAULT_HOTKEYS, type HotkeyName } from '../../shared/hotkeys'
import { hotkeyText } from '../i18n/hotkeyText'
import { useMainSetting } from './useSetting'

/** What to press, such as "Ctrl+Space". Empty if the hotkey does not work: no text may name keys that do nothing. */
export function useHotkeyText(name: HotkeyName): string {
  const read = useCallback(() => getWorkingHotkey(name), [name])
  return hotkeyText(useMainSetting(read) ?? DEFAULT_HOTKEYS[name])
}
