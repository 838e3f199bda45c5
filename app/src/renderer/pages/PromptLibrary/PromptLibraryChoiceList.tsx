/*
 * Shows the dictation prompts as one radio group: Off first, then Default, then the saved prompts
 * in the order given. It keeps no selection of its own: a click reports an id through `onChoose`,
 * and the radio moves when the parent passes that id back as `chosen`. Edit and delete requests go
 * up in the same way, so that the parent can open its dialogs.
 */
import { useTranslation } from 'react-i18next'
import type { Prompt } from '../../../services/settings/gptSettings'
import { DEFAULT_PROMPT, OFF_PROMPT } from '../../../services/settings/promptSelection'
import { excerpt } from '../../../utils/cutText'
import { EditableRow } from '../../components/ui/EditableRow'
import type { EditedPrompt } from './PromptEditDialog'

interface PromptLibraryChoiceListProps {
  prompts: Prompt[]
  /**
   * Id of the selected row. The Off and Default constants share one set of values with the saved
   * prompts' ids; a value that matches no row leaves the group without a checked radio.
   */
  chosen: string
  isDefaultEdited: boolean
  onChoose: (choice: string) => void
  onEdit: (prompt: EditedPrompt) => void
  onDelete: (id: string) => void
}

/**
 * Gives the first line that has text: '\n\n Talk like a pirate.\nAlways.' becomes 'Talk like a
 * pirate.'. The outer trim drops leading blank lines before the split, and the second trim removes
 * what is left at the line's end, such as a carriage return. Missing or blank content gives an
 * empty string.
 */
const firstLine = (content = '') => content.trim().split('\n', 1)[0]?.trim() ?? ''

export function PromptLibraryChoiceList({
  prompts,
  chosen,
  isDefaultEdited,
  onChoose,
  onEdit,
  onDelete,
}: PromptLibraryChoiceListProps) {
  const { t } = useTranslation(['promptLibrary', 'promptDropdown'])
  // Builds the props that tie a row to the group, so that the same id decides whether the row is
  // checked and what it reports when chosen.
  const choice = (id: string) => ({ id, isChosen: id === chosen, onChoose: () => onChoose(id) })
  return (
    <fieldset className="min-w-0">
      <legend className="sr-only">{t('list.legend')}</legend>
      <ul className="divide-y">
        <PromptLibraryChoiceRow
          {...choice(OFF_PROMPT)}
          name={t('promptDropdown:common.off')}
          description={t('list.offDescription')}
        />
        <PromptLibraryChoiceRow
          {...choice(DEFAULT_PROMPT)}
          name={t('promptDropdown:prompts.defaultName')}
          description={t(isDefaultEdited ? 'list.defaultEditedDescription' : 'list.defaultDescription')}
          onEdit={() => onEdit(DEFAULT_PROMPT)}
        />
        {prompts.map((prompt) => (
          <PromptLibraryChoiceRow
            key={prompt.id}
            {...choice(prompt.id)}
            name={prompt.name}
            description={firstLine(prompt.content)}
            onEdit={() => onEdit(prompt)}
            onDelete={() => onDelete(prompt.id)}
          />
        ))}
      </ul>
    </fieldset>
  )
}

interface ChoiceRowProps {
  id: string
  name: string
  description: string
  isChosen: boolean
  onChoose: () => void
  /**
   * Left out for the Off row, which has nothing to edit.
   */
  onEdit?: () => void
  /**
   * Passed for saved prompts only, so Off and Default offer no deletion.
   */
  onDelete?: () => void
}

/** A native radio button, since the group also holds buttons that the arrow keys must not take over. */
function PromptLibraryChoiceRow({ id, name, description, isChosen, onChoose, onEdit, onDelete }: ChoiceRowProps) {
  // The edit and delete labels take a shortened name, while the radio's `aria-label` keeps the
  // full one, which the visible text may cut off.
  const { t } = useTranslation('promptLibrary', { keyPrefix: 'item' })
  // Also the stem of the description's id, which `aria-describedby` points to. It must stay unique
  // on the page, or a screen reader could read out another row's description.
  const inputId = `prompt-choice-${id}`
  return (
    <EditableRow
      className="p-0 pr-3 transition-colors hover:bg-marked/50 has-checked:bg-accent/6"
      edit={onEdit && { label: t('edit', { name: excerpt(name) }), onClick: onEdit }}
      remove={onDelete && { label: t('delete', { name: excerpt(name) }), onClick: onDelete }}
    >
      <label className="flex items-center gap-3.5 py-3 pl-5">
        <input
          type="radio"
          id={inputId}
          name="dictation-prompt"
          value={id}
          checked={isChosen}
          onChange={onChoose}
          aria-label={name}
          aria-describedby={`${inputId}-description`}
          className="size-4 shrink-0 appearance-none rounded-full border border-muted/60 bg-surface checked:border-5 checked:border-accent checked:bg-white"
        />
        <span className="grid min-w-0 gap-0.5">
          <span className="truncate font-medium">{name}</span>
          <span id={`${inputId}-description`} title={description} className="truncate text-[0.8125rem] text-muted">
            {description}
          </span>
        </span>
      </label>
    </EditableRow>
  )
}
