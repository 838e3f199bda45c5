/** Each change starts from the stored commands, not from what the page shows: sync writes to them too. */
import {
  getCustomCommandAliases,
  getCustomCommands,
  saveCustomCommandAliases,
  saveCustomCommands,
} from '../../../services/settings/commandsSettings'
import { persistSnapshotNow } from '../../../services/settings/persistentSnapshot'
import { normalizeCommandAliases, normalizeTriggerKey } from '../../../services/textProcessor/voiceCommandMatcher'
import { normalizeTermKey } from '../../../shared/sync/syncPayloads'

export interface VoiceCommand {
  command: string
  replacement: string
  aliases: string[]
}

export function readCommands(): VoiceCommand[] {
  const aliases = getCustomCommandAliases()
  return Object.entries(getCustomCommands()).map(([command, replacement]) => ({
    command,
    replacement: String(replacement),
    aliases: normalizeCommandAliases(aliases[command]),
  }))
}

/** Finds the command that a phrase already starts. Main phrases take precedence, as in a dictation. */
export function findOwner(phrase: string, commands: VoiceCommand[]): VoiceCommand | undefined {
  const key = normalizeTriggerKey(phrase)
  const isSame = (other: string) => key !== '' && normalizeTriggerKey(other) === key
  return commands.find(({ command }) => isSame(command)) ?? commands.find(({ aliases }) => aliases.some(isSame))
}

/** Adds a command or replaces the one with its phrase. `edited` is the phrase that it had before. */
export function saveCommand({ command, replacement, aliases }: VoiceCommand, edited?: string): void {
  // Sync keeps one command for each of these keys.
  const phrase = normalizeTermKey(command)
  const commands = getCustomCommands()
  const allAliases = getCustomCommandAliases()
  if (edited !== undefined && edited !== phrase) {
    delete commands[edited]
    delete allAliases[edited]
  }
  commands[phrase] = replacement.trim().replaceAll('\r\n', '\n')
  const ownAliases = normalizeCommandAliases(aliases, phrase)
  if (ownAliases.length) allAliases[phrase] = ownAliases
  else delete allAliases[phrase]

  saveCustomCommands(commands)
  saveCustomCommandAliases(allAliases)
  void persistSnapshotNow()
}

export function deleteCommand(phrase: string): void {
  const commands = getCustomCommands()
  delete commands[phrase]
  saveCustomCommands(commands)

  const aliases = getCustomCommandAliases()
  if (phrase in aliases) {
    delete aliases[phrase]
    saveCustomCommandAliases(aliases)
  }
  void persistSnapshotNow()
}
