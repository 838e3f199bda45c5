import { useDoubleTapAsk, useDoubleTapDictation } from '../../hooks/useDoubleTap'
import { useHotkeyText } from '../../hooks/useHotkeyText'
import { hotkeyText } from '../../i18n/hotkeyText'

export type TutorialHotkeys = ReturnType<typeof useTutorialHotkeys>

/** The shortcuts that work on this computer, as texts for a `Keycap`. Those that do not are empty. */
export function useTutorialHotkeys() {
  const recordDoubleTap = useDoubleTapDictation()
  const recordHotkey = useHotkeyText('recordHotkey')
  return {
    /** Whether `record` is a key to tap twice. Otherwise it is a hotkey to press. */
    recordDoubleTap,
    record: recordDoubleTap ? hotkeyText('Alt') : recordHotkey,
    cancel: useHotkeyText('cancelHotkey'),
    prompt: useHotkeyText('promptHotkey'),
    regenerate: useHotkeyText('regenerateHotkey'),
    pasteLatest: useHotkeyText('pasteLatestHotkey'),
    /** Whether a double tap of Ctrl starts Ask too. */
    contextDoubleTap: useDoubleTapAsk(),
  }
}
