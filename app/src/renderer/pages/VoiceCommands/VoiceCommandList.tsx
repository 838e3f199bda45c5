/*
 * Renders the given voice commands as rows, with the other phrases as badges and the replacement
 * text beneath, or an empty state when there are none. It holds no state of its own: a click on
 * edit hands the entire entry to the parent, and a click on delete hands over just the phrase,
 * which is enough to find the stored command.
 */
import { Command } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { excerpt } from '../../../utils/cutText'
import { Badge } from '../../components/ui/Badge'
import { EditableRow } from '../../components/ui/EditableRow'
import { EmptyState } from '../../components/ui/EmptyState'
import type { VoiceCommand } from './commandChanges'

interface VoiceCommandListProps {
  commands: VoiceCommand[]
  onEdit: (command: VoiceCommand) => void
  onDelete: (phrase: string) => void
}

export function VoiceCommandList({ commands, onEdit, onDelete }: VoiceCommandListProps) {
  const { t } = useTranslation('commands', { keyPrefix: 'list' })
  if (!commands.length) return <EmptyState icon={Command} title={t('empty')} />
  return (
    <ul className="divide-y">
      {commands.map((entry) => {
        const { replacement, aliases } = entry
        // Only what is shown or read aloud is shortened. The row key and both callbacks keep the
        // full phrase, because a shortened one would not match the stored key.
        const command = excerpt(entry.command)
        return (
          <EditableRow
            key={entry.command}
            className="py-3"
            edit={{ label: t('editAria', { command }), onClick: () => onEdit(entry) }}
            remove={{ label: t('deleteAria', { command }), onClick: () => onDelete(entry.command) }}
          >
            <div className="flex flex-wrap items-center gap-1.5">
              <span className="mr-1 font-medium">{command}</span>
              {aliases.map((alias) => (
                <Badge key={alias} variant="secondary" className="shrink whitespace-normal">
                  {excerpt(alias)}
                </Badge>
              ))}
            </div>
            <p className="mt-0.5 line-clamp-3 text-[0.8125rem] whitespace-pre-wrap text-muted">{replacement}</p>
          </EditableRow>
        )
      })}
    </ul>
  )
}
