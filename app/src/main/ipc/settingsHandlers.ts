/** Channels through which pages read and write the main process's settings. */

import { BrowserWindow } from 'electron'
import { PAGE_READABLE_KEYS, PAGE_WRITABLE_KEYS } from '../../shared/mainSettings'
import { UI_LANGUAGES, type UiLanguage } from '../../shared/uiLanguage'
import { CARET_CONTEXT_SETTING_KEY, onCaretContextSettingChanged } from '../caretContext/caretContextReader'
import { refreshJumpListTasks } from '../jumpListManager'
import { answer, listen, sendToWindow } from '../messaging/channels'
import { settingsStore } from '../settingsStore'
import { updateDoubleTapListener } from '../shortcutHandler'
import { TRIGGER_SWITCHES } from '../triggers/triggerSwitches'

export function setupSettingsHandlers(): void {
  answer('get-hotkey', (_event, key) => {
    // Must come first: the type of the key is not enforced on what a page sends.
    assertAmong(PAGE_READABLE_KEYS, key)
    return settingsStore.getStored(key)
  })
  answer('save-hotkey', (_event, key, value) => {
    assertAmong(PAGE_WRITABLE_KEYS, key)
    // Stored before the reactions below. updateDoubleTapListener gets no argument, so it can learn
    // of the new value only from the settings.
    settingsStore.set(key, value)
    if (key === CARET_CONTEXT_SETTING_KEY) onCaretContextSettingChanged(value)
    if (TRIGGER_SWITCHES.includes(key)) updateDoubleTapListener()
    return true
  })
  listen('broadcast-hotkey-change', () => {
    // Goes to all windows, including the one that reported the change.
    for (const window of BrowserWindow.getAllWindows()) sendToWindow(window, 'hotkey-changed')
  })

  answer('get-ui-language', () => settingsStore.get('uiLanguage'))
  answer('set-ui-language', (_event, language) => {
    // ' FR ' becomes 'fr' before the comparison, and anything but a string becomes empty text.
    const supported = toUiLanguage(typeof language === 'string' ? language.trim().toLowerCase() : '')
    if (supported) {
      settingsStore.set('uiLanguage', supported)
      // Follows the set, so that the tasks are rebuilt with the new language already stored.
      refreshJumpListTasks()
    }
    // False tells the page that the language is not supported and that the earlier one still
    // applies.
    return supported !== undefined
  })
}

function assertAmong(allowed: readonly string[], key: string): void {
  // An exact match on the full key, which also keeps out dotted paths that lead into a permitted
  // setting.
  if (!allowed.includes(key)) throw new Error('Unauthorized settings key')
}

/**
 * Returns the list's own member, which gives the result its type without a cast.
 */
const toUiLanguage = (value: unknown): UiLanguage | undefined => UI_LANGUAGES.find((language) => language === value)
