import {
  getCancelHotkey,
  getPasteLatestHotkey,
  getPromptHotkey,
  getRecordHotkey,
  getRegenerateHotkey,
} from '../../../services/settings/hotkeySettings'
import { DEFAULT_HOTKEYS, type HotkeyName } from '../../../shared/hotkeys'
import { useDoubleTapAsk, useDoubleTapDictation } from '../../hooks/useDoubleTap'
import { useMainSetting } from '../../hooks/useSetting'
import { hotkeyText } from '../../i18n/hotkeyText'

export type TutorialHotkeys = ReturnType<typeof useTutorialHotkeys>

function useHotkeyLabel(name: HotkeyName, read: () => Promise<string>): string {
  return hotkeyText(useMainSetting(read) ?? DEFAULT_HOTKEYS[name])
}

/** The shortcuts that work on this computer, as texts for a `Keycap`. */
export function useTutorialHotkeys() {
  const recordDoubleTap = useDoubleTapDictation()
  const recordHotkey = useHotkeyLabel('recordHotkey', getRecordHotkey)
  return {
    /** Whether `record` is a key to tap twice. Otherwise it is a hotkey to press. */
    recordDoubleTap,
    record: recordDoubleTap ? hotkeyText('Alt') : recordHotkey,
    cancel: useHotkeyLabel('cancelHotkey', getCancelHotkey),
    prompt: useHotkeyLabel('promptHotkey', getPromptHotkey),
    regenerate: useHotkeyLabel('regenerateHotkey', getRegenerateHotkey),
    pasteLatest: useHotkeyLabel('pasteLatestHotkey', getPasteLatestHotkey),
    /** Whether a double tap of Ctrl starts Ask too. */
    contextDoubleTap: useDoubleTapAsk(),
  }
}
