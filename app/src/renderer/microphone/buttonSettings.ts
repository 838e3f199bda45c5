/** The settings that the floating button shows. Most are changed in other windows. */
import i18next from 'i18next'
import { getProviderMode } from '../../services/providers'
import { getEnableGpt } from '../../services/settings/gptSettings'
import { getLanguageForMode } from '../../services/settings/languageSettings'
import { on } from '../../services/windowEvents'
import type { ToastPayload } from '../../shared/toastPayload'
import { languageName } from '../i18n/languageName'
import type { MicrophoneStore } from './microphoneState'

/** Holds the language for which the user has closed the reminder. It belongs to the device. */
const DISMISSED_KEY = 'vudedir_language_reminder_dismissed_v1'

export function followButtonSettings(store: MicrophoneStore): void {
  let code = chosenLanguage()

  function read(): void {
    const chosen = chosenLanguage()
    // Whoever comes back to a language may have forgotten what it does.
    if (chosen !== code) window.localStorage.removeItem(DISMISSED_KEY)
    code = chosen
    const language = code ? { code, label: languageName(code) } : undefined
    const reminder = reminderOf(code)
    // A reminder that is being read is not a new one because some other setting has changed.
    const { languageReminder: shown } = store.get()
    const languageReminder = shown?.message === reminder?.message ? shown : reminder
    store.set({ language, languageReminder, isAiPromptEnabled: getEnableGpt() })
  }

  read()
  on(['settings-changed', 'provider-mode-changed', 'storage-namespace-changed'], read)
  window.addEventListener('storage', read)
  i18next.on('languageChanged', read)
  followHiddenState(store)
}

/** The main process knows whether the button is hidden, and asks no more of the page than not to draw it. */
function followHiddenState(store: MicrophoneStore): void {
  window.desktopAPI.onSettingsUpdate((_event, key, value) => {
    if (key === 'microphoneHidden') store.set({ isHidden: Boolean(value) })
  })
  window.desktopAPI.getMicrophoneHiddenState().then(
    (isHidden) => store.set({ isHidden }),
    () => store.set({ isHidden: false }),
  )
}

const isLocalMode = () => getProviderMode() === 'local'

/** Nothing when the text stays in the language that was spoken, whatever that is. */
function chosenLanguage(): string | undefined {
  const code = getLanguageForMode(isLocalMode())
  return ['', 'auto', 'original'].includes(code) ? undefined : code
}

function reminderOf(code?: string): ToastPayload | undefined {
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
