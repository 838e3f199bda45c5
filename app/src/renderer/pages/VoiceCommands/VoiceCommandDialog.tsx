import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { normalizeTriggerKey } from '../../../services/textProcessor/voiceCommandMatcher'
import { excerpt } from '../../../utils/cutText'
import { FormDialog, type FormDialogProps } from '../../components/ui/FormDialog'
import { TextField } from '../../components/ui/TextField'
import { findCommand, findOwner, type VoiceCommand } from './commandChanges'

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
  const [command, setCommand] = useState(initial?.command ?? '')
  const [aliases, setAliases] = useState(initial?.aliases.join(', ') ?? '')
  const [replacement, setReplacement] = useState(initial?.replacement ?? '')
  const otherPhrases = aliases.split(/[,\n]/)

  // While the form fades out, the command that it saved is among the others.
  const others = dialog.open ? commands.filter((other) => other.command !== initial?.command) : []
  const duplicate = findCommand(command, others)
  function noticeOf(phrase: string) {
    const owner = findOwner(phrase, others)
    return owner && t('taken', { phrase: excerpt(phrase.trim()), command: excerpt(owner.command) })
  }

  return (
    <FormDialog
      {...dialog}
      title={t(initial ? 'editTitle' : 'addTitle')}
      description={t('description')}
      cancelText={t('cancel')}
      submitText={t('save')}
      canSubmit={Boolean(normalizeTriggerKey(command) && !duplicate && replacement.trim())}
      onSubmit={() => onSave({ command, replacement, aliases: otherPhrases })}
    >
      <TextField
        label={t('commandLabel')}
        placeholder={t('commandPlaceholder')}
        value={command}
        onChange={setCommand}
        error={duplicate && t('exists', { command: excerpt(duplicate.command) })}
        notice={(!duplicate && noticeOf(command)) || ''}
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
