/** The settings that the floating button shows. Most are changed in other windows. */
import i18next from 'i18next'
import { getProviderMode } from '../../services/providers'
import { getEnableGpt } from '../../services/settings/gptSettings'
import { getLanguageForMode, translationTarget } from '../../services/settings/languageSettings'
import { followMicrophoneHidden } from '../../services/settings/microphoneSettings'
import { on } from '../../services/windowEvents'
import type { ToastPayload } from '../../shared/toastPayload'
import { languageName } from '../i18n/languageName'
import { type MicrophoneState, type MicrophoneStore, watch } from './microphoneState'

/** Holds the language whose reminder was dismissed. Stored per device. */
const DISMISSED_KEY = 'vudedir_language_reminder_dismissed_v1'

export function followButtonSettings(store: MicrophoneStore): void {
  let code = chosenLanguage()

  function read(): void {
    const chosen = chosenLanguage()
    // Changing the language resets the dismissal: the user may have forgotten the setting when returning to it.
    if (chosen !== code) window.localStorage.removeItem(DISMISSED_KEY)
    code = chosen
    const language = code ? { code, label: languageName(code) } : undefined
    const { recordingMode, languageReminder: shown } = store.get()
    const reminder = reminderOf(code, recordingMode)
    // Keep the same object if the text is unchanged, so that an unrelated setting does not show the reminder again.
    const languageReminder = shown?.message === reminder?.message ? shown : reminder
    store.set({ language, languageReminder, isAiPromptEnabled: getEnableGpt() })
  }

  watch(store, (state) => state.recordingMode, read)
  on(['settings-changed', 'provider-mode-changed', 'storage-namespace-changed'], read)
  window.addEventListener('storage', read)
  i18next.on('languageChanged', read)
  // A hidden button is only not drawn: its window stays.
  followMicrophoneHidden((isHidden) => store.set({ isHidden }))
}

const isLocalMode = () => getProviderMode() === 'local'

/** Returns undefined if no specific language is chosen. */
const chosenLanguage = () => translationTarget(getLanguageForMode(isLocalMode()))

function reminderOf(code: string | undefined, mode: MicrophoneState['recordingMode']): ToastPayload | undefined {
  // A question to Ask is never translated.
  if (mode === 'prompt' && !isLocalMode()) return undefined
  if (!code || window.localStorage.getItem(DISMISSED_KEY) === code) return undefined
  const language = languageName(code)
  return {
    message: isLocalMode()
      ? i18next.t('promptDropdown:hover.speakingIn', { language })
      : i18next.t('promptDropdown:hover.translatingTo', { language }),
    isDismissible: true,
    dismissStorageKey: DISMISSED_KEY,
    dismissStorageValue: code,
  }
}
