import { saveLocalSpeechLanguage } from '../../../services/settings/languageSettings'
import { persistSnapshotNow } from '../../../services/settings/persistentSnapshot'
import { raise } from '../../../services/windowEvents'
import type { SettingsUpdateName } from '../../../shared/settingsUpdates'

/** These settings control the language models. Losing one would be noticeable, so they are written to disk at once. */
const AI_STATE_SETTING_KEYS = new Set<SettingsUpdateName>([
  'dictationStyleMode',
  'agentMode',
  'enableGpt',
  'localEnableGpt',
  'localActivePromptId',
  'localCleanupFilter',
  'language',
  'languageHints',
  'prompts',
  'gptPrompt',
  'preferredWhisperModel',
])

/** A setting was changed, in this window or another one. */
export function handleSettingsUpdate(
  key: SettingsUpdateName,
  value: unknown,
  logAnalyticsEvent: (name: string, properties: Record<string, unknown>) => unknown,
): void {
  if (key === 'localSpeechLanguage') {
    const language = saveLocalSpeechLanguage(value as string)
    raise('local-speech-language-changed', language)
  }
  if (AI_STATE_SETTING_KEYS.has(key)) void persistSnapshotNow()
  logAnalyticsEvent('settings_changed', { source: 'desktop', settings_key: key })
}
