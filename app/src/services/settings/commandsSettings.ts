/** Voice commands: spoken phrases and their replacement text. A failure here must not stop a dictation. */
import { textKeyedRecord } from '../../shared/textKeyedRecord'
import { onOff, setting } from './setting'

const customCommands = setting<Record<string, string>>({
  key: 'custom_commands',
  scope: 'account',
  stored: 'json',
  fallback: {},
  read: textKeyedRecord<string>,
})
export const getCustomCommands = () =>
  guarded('Error loading custom commands:', customCommands.get, textKeyedRecord<string>())
export const saveCustomCommands = (commands: Record<string, string>): void =>
  guarded('Error saving custom commands:', () => void customCommands.save(commands), undefined)

/**
 * Each command's extra phrases, keyed by its main phrase. They are stored separately so that earlier versions and
 * backups can still read the commands.
 */
const customCommandAliases = setting<Record<string, string[]>>({
  key: 'custom_command_aliases',
  scope: 'account',
  stored: 'json',
  fallback: {},
  read: textKeyedRecord<string[]>,
})
export const getCustomCommandAliases = () =>
  guarded('Error loading custom command aliases:', customCommandAliases.get, textKeyedRecord<string[]>())
export const saveCustomCommandAliases = (aliases: Record<string, string[]>): void =>
  guarded('Error saving custom command aliases:', () => void customCommandAliases.save(aliases), undefined)

/** Whether to drop a period that the recogniser put after a command. */
const periodRemoval = setting<boolean>({
  key: 'voice_command_period_removal',
  scope: 'account',
  stored: 'json',
  fallback: true,
  ...onOff,
})
export const getVoiceCommandPeriodRemoval = () =>
  guarded('Error loading voice command period removal setting:', periodRemoval.get, true)
export const saveVoiceCommandPeriodRemoval = (isOn: boolean): void =>
  guarded('Error saving voice command period removal setting:', () => void periodRemoval.save(isOn), undefined)

function guarded<Result>(failure: string, action: () => Result, fallback: Result): Result {
  try {
    return action()
  } catch (error) {
    console.error(failure, error)
    return fallback
  }
}
