/*
 * Shows the switch for dropping periods and the list of voice commands, together with the dialogs
 * for editing and deleting them. The commands are read from the settings, and the list's edit and
 * delete clicks open a dialog with the clicked item as its target. Confirming a dialog calls
 * `saveCommand` or `deleteCommand`, which change the settings directly, so the page keeps no copy
 * of its own to update.
 */
import { Plus } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import {
  getVoiceCommandPeriodRemoval,
  saveVoiceCommandPeriodRemoval,
} from '../../../services/settings/commandsSettings'
import { excerpt } from '../../../utils/cutText'
import { Page } from '../../components/layout/Page'
import { Button } from '../../components/ui/Button'
import { ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { SettingsSection } from '../../components/ui/SettingsSection'
import { SwitchCard } from '../../components/ui/SwitchCard'
import { useDialog } from '../../hooks/useDialog'
import { useSetting } from '../../hooks/useSetting'
import { deleteCommand, readCommands, saveCommand, type VoiceCommand } from './commandChanges'
import { VoiceCommandDialog } from './VoiceCommandDialog'
import { VoiceCommandList } from './VoiceCommandList'

export function VoiceCommandsPage() {
  const { t } = useTranslation('commands')
  const commands = useSetting(readCommands)
  const dropsPeriods = useSetting(getVoiceCommandPeriodRemoval)
  // Each dialog remembers what it was opened for: the entire command for an edit, the phrase alone
  // for a deletion. The add button opens the edit dialog without a target, which makes the same
  // form add a command.
  const editDialog = useDialog<VoiceCommand>()
  const deleteDialog = useDialog<string>()

  // Saving also passes the phrase from before the edit, so that a rename from `my mail` to `work
  // mail` removes the first entry; for an added command it is undefined and no old entry is
  // removed. A changed `key` makes React build the edit dialog anew, which discards what was typed
  // before. The deletion gets the full phrase, and only its message is shortened.
  return (
    <Page
      title={t('page.title')}
      description={t('page.description')}
      help={
        <HelpPopover label={t('page.title')} docs="core/voice-commands">
          {t('page.helpTooltip')}
        </HelpPopover>
      }
    >
      <SwitchCard
        id="drop-periods"
        label={t('page.dropPeriodsLabel')}
        checked={dropsPeriods}
        onCheckedChange={saveVoiceCommandPeriodRemoval}
        help={
          <HelpPopover label={t('page.dropPeriodsLabel')} docs="core/voice-commands#drop-periods">
            {t('page.dropPeriodsTooltip')}
          </HelpPopover>
        }
      />
      <SettingsSection
        title={t('list.title')}
        className="p-0"
        actions={
          <Button size="sm" onClick={() => editDialog.open()}>
            <Plus />
            {t('page.addCommand')}
          </Button>
        }
      >
        <VoiceCommandList commands={commands} onEdit={editDialog.open} onDelete={deleteDialog.open} />
      </SettingsSection>

      <VoiceCommandDialog
        key={editDialog.key}
        open={editDialog.isOpen}
        initial={editDialog.target}
        commands={commands}
        onClose={editDialog.close}
        onSave={(command) => saveCommand(command, editDialog.target?.command)}
      />
      <ConfirmDialog
        destructive
        open={deleteDialog.isOpen}
        title={t('deleteDialog.title')}
        message={t('deleteDialog.description', { command: excerpt(deleteDialog.target ?? '') })}
        cancelText={t('deleteDialog.cancel')}
        confirmText={t('deleteDialog.confirm')}
        onClose={deleteDialog.close}
        onConfirm={() => deleteCommand(deleteDialog.target ?? '')}
      />
    </Page>
  )
}
