/*
 * Offers the model choices for two provider modes: the models of an own key, and the transcription
 * mode of the cloud. Both components are controlled by the settings form and write the same
 * `preferredWhisperModel` field through `change`. They also use the same element id for that
 * select, which works because the advanced panel mounts one or the other, depending on the mode.
 */
import { useTranslation } from 'react-i18next'
import { CLOUD_TRANSCRIPTION_MODES } from '../../../../services/settings'
import { chooseOwnKeyModel, ownKeyModelsOf } from '../../../../shared/ownKeyModels'
import { SettingsSection } from '../../../components/ui/SettingsSection'
import type { SettingsForm } from '../useSettingsForm'
import { ModelSelect } from './ModelSelect'

/** The models of the user's own key. */
export function ModelPreferences({ values, change, hasKey }: SettingsForm & { hasKey: boolean }) {
  const { t } = useTranslation('settings', { keyPrefix: 'advanced.models' })
  // With OpenAI there are two selects, one for writing and one for transcription; with Gemini the
  // transcription select stands alone. Without a key they stay visible but disabled, and the hint
  // below switches to the text for a missing key.
  const { byokProvider, preferredGptModel, preferredWhisperModel } = values

  return (
    <SettingsSection title={t('title')} className="gap-3">
      <div className="grid gap-4 sm:grid-cols-2">
        {byokProvider === 'openai' && (
          <ModelSelect
            id="gpt-model"
            label={t('promptModel')}
            disabled={!hasKey}
            value={preferredGptModel}
            options={ownKeyModelsOf('openai', 'write')}
            onChange={(preferredGptModel) => change({ preferredGptModel })}
          />
        )}
        <ModelSelect
          id="whisper-model"
          label={t('transcriptionModel')}
          disabled={!hasKey}
          // The provider may have changed a moment ago and not be stored yet.
          value={chooseOwnKeyModel(byokProvider, 'transcribe', preferredWhisperModel)}
          options={ownKeyModelsOf(byokProvider, 'transcribe')}
          onChange={(preferredWhisperModel) => change({ preferredWhisperModel })}
        />
      </div>
      <p className="text-[0.8125rem] text-muted">{t(hasKey ? `hints.${byokProvider}` : 'hints.noKey')}</p>
    </SettingsSection>
  )
}

/**
 * The shown mode is derived from two fields, so a choice may have to change both. With language
 * 'de' the select shows 'whisper-1' whatever model is stored. Picking another mode therefore also
 * sets the language to 'auto'; otherwise the select would jump back to 'whisper-1'. Picking
 * 'whisper-1' leaves the language alone, since spreading `false` adds no field.
 */
export function CloudTranscriptionMode({ values, change }: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'advanced.models' })
  // The cloud translates whenever a language is chosen, which the mic button's menu can do in either mode.
  const mode = values.language === 'auto' ? values.preferredWhisperModel : 'whisper-1'
  return (
    <SettingsSection title={t('cloudTitle')} className="gap-3">
      <div className="grid sm:grid-cols-2">
        <ModelSelect
          id="whisper-model"
          label={t('mode')}
          value={mode}
          options={CLOUD_TRANSCRIPTION_MODES.map((id) => ({
            id,
            label: t(`cloudModes.${id}.label`),
            description: t(`cloudModes.${id}.description`),
          }))}
          onChange={(preferredWhisperModel) =>
            change({ preferredWhisperModel, ...(preferredWhisperModel !== 'whisper-1' && { language: 'auto' }) })
          }
        />
      </div>
      <p role="status" className="text-[0.8125rem] text-muted">
        {t(mode === 'whisper-1' ? 'hints.cloudTranslation' : 'hints.cloud')}
      </p>
    </SettingsSection>
  )
}
