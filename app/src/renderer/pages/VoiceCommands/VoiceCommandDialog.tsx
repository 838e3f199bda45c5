import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { FormDialog, type FormDialogProps } from '../../components/ui/FormDialog'
import { TextField } from '../../components/ui/TextField'
import type { VoiceCommand } from './commandChanges'

interface VoiceCommandDialogProps {
  open: boolean
  /** Absent when adding. */
  initial?: VoiceCommand
  onClose: FormDialogProps['onClose']
  onSave: (command: VoiceCommand) => void
}

export function VoiceCommandDialog({ initial, onSave, ...dialog }: VoiceCommandDialogProps) {
  const { t } = useTranslation('commands', { keyPrefix: 'entryDialog' })
  const [command, setCommand] = useState(initial?.command ?? '')
  const [aliases, setAliases] = useState(initial?.aliases.join(', ') ?? '')
  const [replacement, setReplacement] = useState(initial?.replacement ?? '')
  return (
    <FormDialog
      {...dialog}
      title={t(initial ? 'editTitle' : 'addTitle')}
      description={t('description')}
      cancelText={t('cancel')}
      submitText={t('save')}
      canSubmit={Boolean(command.trim() && replacement.trim())}
      onSubmit={() => onSave({ command, replacement, aliases: aliases.split(/[,\n]/) })}
    >
      <TextField
        label={t('commandLabel')}
        placeholder={t('commandPlaceholder')}
        value={command}
        onChange={setCommand}
      />
      <TextField
        label={t('aliasesLabel')}
        placeholder={t('aliasesPlaceholder')}
        hint={t('aliasesHint')}
        value={aliases}
        onChange={setAliases}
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
