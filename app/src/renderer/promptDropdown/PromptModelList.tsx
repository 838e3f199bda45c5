/*
 * Lists the models that can be chosen for transcription and reports the id of the clicked one. The
 * marked choice comes from `preferredModel`, so the list keeps no state; an id that is not among
 * the rows leaves all of them unmarked.
 */
import { useTranslation } from 'react-i18next'
import { OWN_KEY_MODELS } from '../../shared/ownKeyModels'
import { ChoiceHeading, ChoiceList, ChoiceRow } from './ChoiceList'

interface PromptModelListProps {
  preferredModel: string
  handleModelSelect: (model: string) => void
  maxHeight: number
}

/** The transcription models of both providers. A choice also selects the provider. */
export function PromptModelList({ preferredModel, handleModelSelect, maxHeight }: PromptModelListProps) {
  const { t } = useTranslation('promptDropdown', { keyPrefix: 'modelSelection' })
  // A model can have several abilities, so it is kept if transcription is among them.
  const models = OWN_KEY_MODELS.filter(({ abilities }) => abilities.includes('transcribe'))
  return (
    <div className="flex flex-col gap-2">
      <ChoiceHeading>{t('title')}</ChoiceHeading>
      <ChoiceList aria-label={t('title')} style={{ height: maxHeight }}>
        {models.map(({ id, label }) => (
          <ChoiceRow key={id} isChosen={id === preferredModel} onChoose={() => handleModelSelect(id)}>
            {label}
          </ChoiceRow>
        ))}
      </ChoiceList>
    </div>
  )
}
