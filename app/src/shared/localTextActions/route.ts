import { englishLanguageName, isLocalSpeechLanguage } from '../localSpeechLanguages'

/** The preset actions on a selection. */
export const ACTIONS = { fix: 'fix', email: 'email', list: 'list', translate: 'translate', custom: 'custom' } as const
export type LocalPreset = keyof typeof ACTIONS

export const MAX_SELECTION_CHARS = 6000
export const MAX_COMMAND_CHARS = 1000

/** What the user asked for. It is saved with each turn, so that the turn can be repeated. */
export interface LocalActionRoute {
  action: LocalPreset | 'chat'
  /** The language of a translation or an e-mail. */
  targetLanguage: string | null
  speechLanguage: string
  command: string
}

export interface LocalActionInput {
  button?: string | null
  command?: string | null
  speechLanguage?: string | null
  targetLanguage?: string | null
}

export const isPreset = (name: string): name is LocalPreset => Object.hasOwn(ACTIONS, name)

/** Only a button chooses a preset. Free text is always a chat, whatever it mentions. */
export function routeAction({ button, speechLanguage, targetLanguage, ...input }: LocalActionInput): LocalActionRoute {
  if (button && !isPreset(button)) throw new Error('Unknown action')
  const command = (input.command ?? '').trim()
  if (command.length > MAX_COMMAND_CHARS) throw new Error('command-too-long')
  if (targetLanguage && !isLocalSpeechLanguage(targetLanguage)) throw new Error('unsupported-language')
  return {
    action: button && isPreset(button) ? button : 'chat',
    targetLanguage: targetLanguage || null,
    speechLanguage: speechLanguage || 'auto',
    command,
  }
}

export const nameLanguage = (code?: string | null): string =>
  !code || code === 'auto' ? 'the original language of the text' : englishLanguageName(code)

const QUESTIONS = {
  fix: 'Fix punctuation and capitalization',
  email: 'Turn the selected text into an email',
  list: 'Turn the selected text into a list',
  custom: 'Edit the selected text',
  chat: '',
}

/** The user's side of a turn, as the conversation shows it and as the model sees it later. */
export function getLocalActionQuestion({ action, command, targetLanguage }: LocalActionRoute): string {
  if (command) return command
  return action === 'translate' ? `Translate the selected text into ${nameLanguage(targetLanguage)}` : QUESTIONS[action]
}
