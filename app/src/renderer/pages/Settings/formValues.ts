/** The settings that the page's autosave stores. */
import * as settings from '../../../services/settings'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import { raise } from '../../../services/windowEvents'

/**
 * Reads every value afresh on each call. The form's types are derived from this object, so a
 * setting added here becomes part of them.
 */
export const readFormValues = () => ({
  byokProvider: settings.getByokProvider(),
  language: settings.getLanguage(),
  languageHints: settings.getLanguageHints(),
  enableContext: settings.getEnableContext(),
  soundVolume: settings.getSoundVolume(),
  audioDuckingEnabled: settings.getAudioDuckingEnabled(),
  warmMicrophoneEnabled: settings.getWarmMicrophoneEnabled(),
  preferredMicrophoneDevice: settings.getPreferredMicrophoneDevice() as settings.MicrophoneDevice | null,
  autoLaunchEnabled: settings.getAutoLaunchEnabled(),
  enablePersistentStorage: settings.getEnablePersistentStorage(),
  preferredGptModel: settings.getPreferredGptModel(),
  preferredWhisperModel: settings.getPreferredWhisperModel(),
})

export type FormValues = ReturnType<typeof readFormValues>
export type FormChanges = Partial<FormValues>

/** Stores the changes, then tells the main process and the other windows. */
export async function saveFormChanges(changes: FormChanges): Promise<void> {
  // Comes first, since the steps below announce what is stored. If it rejects, none of them runs
  // and the caller gets the error.
  await settings.saveSettings(changes)
  const { language, languageHints, autoLaunchEnabled } = changes
  // Compared with undefined because false is a change too: it turns auto launch off.
  if (autoLaunchEnabled !== undefined) await applyAutoLaunch(autoLaunchEnabled)
  raise('settings-changed')
  if (language) sendSettingsUpdate('language', language)
  if (languageHints) sendSettingsUpdate('languageHints', languageHints)
  // Read from the settings again, as applyAutoLaunch may have replaced the requested value. If
  // true was requested and the system answered false, false is sent.
  if (autoLaunchEnabled !== undefined) sendSettingsUpdate('autoLaunch', settings.getAutoLaunchEnabled())
}

/** The operating system can refuse, and the switch then shows what is in effect. */
async function applyAutoLaunch(isOn: boolean): Promise<void> {
  try {
    settings.saveAutoLaunchEnabled(await window.desktopAPI.setAutoLaunchEnabled(isOn))
  } catch (error) {
    // The error ends here, so saveFormChanges still announces the other changes.
    console.error('SettingsPage: Failed to apply auto launch setting via IPC', error)
  }
}
