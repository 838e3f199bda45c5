/*
 * Edits one prompt in a form that serves three cases: a new prompt, a saved one and the Default
 * prompt, which has an instruction but no name field. The text lives in local state until submit,
 * when `onSave` receives it and the parent decides where it is stored. Validity is worked out anew
 * on each render from that state and controls both the error texts and the submit button.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { DEFAULT_GPT_PROMPT, getGptPrompt, type Prompt } from '../../../services/settings/gptSettings'
import { isReservedPromptName } from '../../../services/settings/promptList'
import { DEFAULT_PROMPT } from '../../../services/settings/promptSelection'
import { Button } from '../../components/ui/Button'
import { FormDialog, type FormDialogProps } from '../../components/ui/FormDialog'
import { TextField } from '../../components/ui/TextField'

/** A saved prompt, the Default prompt, or nothing for a new one. */
export type EditedPrompt = Prompt | typeof DEFAULT_PROMPT | undefined

interface PromptEditDialogProps {
  open: boolean
  edited: EditedPrompt
  /** The longest instruction, in characters. */
  limit: number
  onClose: FormDialogProps['onClose']
  /**
   * Gets the text as typed, without trimming. For the Default prompt the name was never shown, so
   * the receiver should use the content alone.
   */
  onSave: (form: Pick<Prompt, 'name' | 'content'>) => void
}

/**
 * `edited` is read into state on mount and later changes to it are ignored, so the parent has to
 * give the dialog a new `key` to load another prompt.
 */
export function PromptEditDialog({ edited, limit, onSave, ...dialog }: PromptEditDialogProps) {
  const { t } = useTranslation('promptLibrary', { keyPrefix: 'editDialog' })
  const isDefault = edited === DEFAULT_PROMPT
  const [name, setName] = useState(isDefault ? '' : (edited?.name ?? ''))
  // Passed as a function so that the stored Default prompt is read once on mount and not on every
  // keystroke.
  const [content, setContent] = useState(() => (isDefault ? getGptPrompt() : (edited?.content ?? '')))

  const isReserved = isReservedPromptName(name)
  // The Default prompt passes without a name. Other prompts need one that is neither blank nor
  // reserved, so three spaces fail.
  const hasName = isDefault || (Boolean(name.trim()) && !isReserved)
  // Text that was stored under a higher limit can start out too long, although the field has a
  // `maxLength`. With a limit of 2000, 2000 characters pass and 2001 block the submit.
  const isTooLong = content.length > limit
  const title = edited ? 'editTitle' : 'addTitle'
  return (
    <FormDialog
      {...dialog}
      title={t(isDefault ? 'editDefaultTitle' : title)}
      description={t('description')}
      cancelText={t('cancel')}
      submitText={t(edited ? 'update' : 'add')}
      canSubmit={hasName && Boolean(content.trim()) && !isTooLong}
      onSubmit={() => onSave({ name, content })}
      extraAction={
        isDefault &&
        content !== DEFAULT_GPT_PROMPT && (
          <Button variant="ghost" onClick={() => setContent(DEFAULT_GPT_PROMPT)}>
            {t('restoreOriginal')}
          </Button>
        )
      }
    >
      {!isDefault && (
        <TextField
          label={t('nameLabel')}
          placeholder={t('namePlaceholder')}
          error={isReserved ? t('reservedName') : undefined}
          value={name}
          onChange={setName}
        />
      )}
      <TextField
        rows={isDefault ? 12 : 8}
        maxLength={limit}
        label={t('contentLabel')}
        placeholder={t('contentPlaceholder')}
        hint={`${t('charactersWithLimit', { count: content.length, limit })} · ${t('shorterHint')}`}
        error={isTooLong ? t('tooLong') : undefined}
        value={content}
        onChange={setContent}
      />
    </FormDialog>
  )
}
