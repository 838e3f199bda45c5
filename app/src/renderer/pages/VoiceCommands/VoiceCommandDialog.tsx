/*
 * A form to add or edit a voice command: the phrase, its aliases and the text that replaces them.
 * While the user types, it compares the phrases with the other commands and shows a notice if one
 * is taken or if saving would replace a command. The notices do not block saving; that needs only
 * a command and a replacement that are not blank.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { normalizeTermKey } from '../../../shared/sync/syncPayloads'
import { excerpt } from '../../../utils/cutText'
import { FormDialog, type FormDialogProps } from '../../components/ui/FormDialog'
import { TextField } from '../../components/ui/TextField'
import { findOwner, type VoiceCommand } from './commandChanges'

interface VoiceCommandDialogProps {
  open: boolean
  /** Absent when adding. */
  initial?: VoiceCommand
  commands: VoiceCommand[]
  onClose: FormDialogProps['onClose']
  onSave: (command: VoiceCommand) => void
}

export function VoiceCommandDialog({ initial, commands, onSave, ...dialog }: VoiceCommandDialogProps) {
  const { t } = useTranslation('commands', { keyPrefix: 'entryDialog' })
  // The initial values are read only when the component mounts, so another command needs a new
  // instance of the dialog.
  const [command, setCommand] = useState(initial?.command ?? '')
  const [aliases, setAliases] = useState(initial?.aliases.join(', ') ?? '')
  const [replacement, setReplacement] = useState(initial?.replacement ?? '')
  // Commas and line breaks both separate aliases. The pieces are neither trimmed nor filtered, so
  // "a, b" reaches `onSave` as "a" and " b".
  const otherPhrases = aliases.split(/[,\n]/)

  // While the form fades out, the command that it saved is among the others.
  const others = dialog.open ? commands.filter((other) => other.command !== initial?.command) : []
  // Only the typed phrase is normalised here, so the comparison relies on the stored commands
  // being in that form already.
  const replaced = others.find((other) => other.command === normalizeTermKey(command))
  // The command about to be replaced is left out, so its phrases do not count as taken.
  const kept = others.filter((other) => other !== replaced)
  // Gives the notice for a phrase that belongs to another command, and a falsy value for a free
  // one. The alias field shows the first notice found.
  function noticeOf(phrase: string) {
    const owner = findOwner(phrase, kept)
    return owner && t('taken', { phrase: excerpt(phrase.trim()), command: excerpt(owner.command) })
  }

  return (
    <FormDialog
      {...dialog}
      title={t(initial ? 'editTitle' : 'addTitle')}
      description={t('description')}
      cancelText={t('cancel')}
      submitText={t('save')}
      canSubmit={Boolean(command.trim() && replacement.trim())}
      onSubmit={() => onSave({ command, replacement, aliases: otherPhrases })}
    >
      <TextField
        label={t('commandLabel')}
        placeholder={t('commandPlaceholder')}
        value={command}
        onChange={setCommand}
        notice={(replaced ? t('replaces', { command: excerpt(replaced.command) }) : noticeOf(command)) ?? ''}
      />
      <TextField
        label={t('aliasesLabel')}
        placeholder={t('aliasesPlaceholder')}
        hint={t('aliasesHint')}
        value={aliases}
        onChange={setAliases}
        notice={otherPhrases.map(noticeOf).find(Boolean) ?? ''}
      />
      <TextField
        rows={4}
        label={t('replacementLabel')}
        placeholder={t('replacementPlaceholder')}
        value={replacement}
        onChange={setReplacement}
      />
    </FormDialog>
  )
}
