/*
 * Lists the user's prompts below two fixed rows, Off and Default, and reports the id of the
 * clicked row. Those two have ids of their own, so the caller receives a single string for all
 * three cases and has to tell them apart.
 */
import { useTranslation } from 'react-i18next'
import type { Prompt } from '../../services/settings/gptSettings'
import { DEFAULT_PROMPT, OFF_PROMPT } from '../../services/settings/promptSelection'
import { ChoiceHeading, ChoiceList, ChoiceRow } from './ChoiceList'

interface PromptsSubmenuProps {
  prompts: readonly Pick<Prompt, 'id' | 'name' | 'isActive'>[]
  promptsEnabled: boolean
  /** Receives a prompt's id, or the id of the Off or Default row. */
  onPromptSelect: (choice: string) => void
  maxHeight: number
}

export function PromptsSubmenu({ prompts, promptsEnabled, onPromptSelect, maxHeight }: PromptsSubmenuProps) {
  const { t } = useTranslation('promptDropdown')
  const active = prompts.find(({ isActive }) => isActive)?.id ?? DEFAULT_PROMPT
  // Off wins over an active prompt: with prompts switched off, the Off row is marked even if one
  // is still flagged active. Switched on without an active one, the Default row is marked.
  const chosen = promptsEnabled ? active : OFF_PROMPT
  const rows = [
    { id: OFF_PROMPT, name: t('common.off') },
    { id: DEFAULT_PROMPT, name: t('prompts.defaultName') },
    ...prompts,
  ]
  return (
    <div className="flex flex-col gap-2">
      <ChoiceHeading>{t('prompts.title')}</ChoiceHeading>
      <ChoiceList aria-label={t('prompts.title')} style={{ maxHeight }}>
        {rows.map(({ id, name }) => (
          <ChoiceRow key={id} isChosen={id === chosen} onChoose={() => onPromptSelect(id)}>
            {name}
          </ChoiceRow>
        ))}
      </ChoiceList>
    </div>
  )
}
