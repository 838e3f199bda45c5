import { useTranslation } from 'react-i18next'
import type { ProviderMode } from '../../services/providers'
import { TRANSCRIPTION_MODELS, type TranscriptionModel } from '../../shared/ownKeyModels'
import { ChoiceHeading, ChoiceList, ChoiceRow } from './ChoiceList'

interface PromptModelListProps {
  preferredModel: TranscriptionModel
  providerMode: ProviderMode
  handleModelSelect: (model: TranscriptionModel) => void
  maxHeight: number
}

/** Cloud mode offers two of the models, under names that describe their purpose. */
export function PromptModelList({ preferredModel, providerMode, handleModelSelect, maxHeight }: PromptModelListProps) {
  const { t } = useTranslation('promptDropdown', { keyPrefix: 'modelSelection' })
  const rows = TRANSCRIPTION_MODELS.flatMap((model) => {
    const { id } = model
    if (providerMode !== 'cloud') {
      return {
        id,
        label: t(`transcriptionModels.${id}.label`),
        description: t(`transcriptionModels.${id}.description`),
      }
    }
    if (!model.isOfferedInCloud) return []
    return { id, label: t(`cloudModels.${model.id}.label`), description: t(`cloudModels.${model.id}.description`) }
  })
  return (
    <div className="flex flex-col gap-2">
      <ChoiceHeading>{t('title')}</ChoiceHeading>
      <ChoiceList aria-label={t('title')} style={{ height: maxHeight }}>
        {rows.map(({ id, label, description }) => (
          <ChoiceRow
            key={id}
            isChosen={id === preferredModel}
            onChoose={() => handleModelSelect(id)}
            description={description}
          >
            {label}
          </ChoiceRow>
        ))}
      </ChoiceList>
    </div>
  )
}
