/** Spoken phrases and the text that they become. A failure here must not stop a dictation. */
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
 * Further phrases of a command, under its own phrase. They have a key of their own, so that earlier versions and backups can read
 * the commands.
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

/** Whether a period that a recogniser left behind a command is dropped. */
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
