import { useTranslation } from 'react-i18next'
import { DEFAULT_GPT_MODEL, getEnableGpt } from '../../../../services/settings'
import { TEXT_MODELS, type TextModel, TRANSCRIPTION_MODELS } from '../../../../shared/ownKeyModels'
import { SettingsSection } from '../../../components/ui/SettingsSection'
import { useSetting } from '../../../hooks/useSetting'
import type { SettingsForm } from '../useSettingsForm'
import { ModelSelect } from './ModelSelect'

const TEXT_MODEL_NAMES: Record<TextModel, string> = {
  'gpt-4o': 'GPT-4o',
  'gpt-4o-mini': 'GPT-4o Mini',
  'gpt-4.1': 'GPT-4.1',
  'gpt-4.1-mini': 'GPT-4.1 Mini',
  'gpt-4.1-nano': 'GPT-4.1 Nano',
}

/** The models of the user's own key. */
export function ModelPreferences({ values, change, hasKey }: SettingsForm & { hasKey: boolean }) {
  const { t } = useTranslation('settings', { keyPrefix: 'advanced.models' })
  const { t: modelText } = useTranslation('promptDropdown', { keyPrefix: 'modelSelection.transcriptionModels' })
  const enableGpt = useSetting(getEnableGpt)
  const isGemini = values.byokProvider === 'gemini'
  const openAiHint = !hasKey ? 'noKey' : enableGpt ? 'promptsOn' : 'promptsOff'

  return (
    <SettingsSection title={t('title')} className="gap-3">
      <div className="grid gap-4 sm:grid-cols-2">
        {!isGemini && (
          <ModelSelect
            id="gpt-model"
            label={t('promptModel')}
            disabled={!hasKey}
            value={values.preferredGptModel}
            options={TEXT_MODELS.map((id) => ({
              id,
              label: id === DEFAULT_GPT_MODEL ? t('default', { model: TEXT_MODEL_NAMES[id] }) : TEXT_MODEL_NAMES[id],
            }))}
            onChange={(preferredGptModel) => change({ preferredGptModel })}
          />
        )}
        <ModelSelect
          id="whisper-model"
          label={t('transcriptionModel')}
          disabled={!hasKey}
          value={values.preferredWhisperModel}
          options={TRANSCRIPTION_MODELS.filter(({ provider }) => provider === values.byokProvider).map(({ id }) => ({
            id,
            label: modelText(`${id}.label`),
            description: modelText(`${id}.description`),
          }))}
          onChange={(preferredWhisperModel) => change({ preferredWhisperModel })}
        />
      </div>
      <p className="text-[0.8125rem] text-muted">{t(`hints.${isGemini ? 'gemini' : openAiHint}`)}</p>
    </SettingsSection>
  )
}

export function CloudTranscriptionMode({ values, change }: SettingsForm) {
  const { t } = useTranslation('settings', { keyPrefix: 'advanced.models' })
  return (
    <SettingsSection title={t('cloudTitle')} className="gap-3">
      <div className="grid sm:grid-cols-2">
        <ModelSelect
          id="whisper-model"
          label={t('mode')}
          value={values.preferredWhisperModel}
          options={TRANSCRIPTION_MODELS.filter((model) => model.isOfferedInCloud).map(({ id }) => ({
            id,
            label: t(`cloudModes.${id}.label`),
            description: t(`cloudModes.${id}.description`),
          }))}
          onChange={(preferredWhisperModel) => change({ preferredWhisperModel })}
        />
      </div>
      <p className="text-[0.8125rem] text-muted">{t('hints.cloud')}</p>
    </SettingsSection>
  )
}
