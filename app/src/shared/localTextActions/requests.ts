/*
 * Builds the requests for the on-device model, one kind for free chat and one for the presets that
 * rework selected text. Both builders send a system instruction first, then recent turns as pairs
 * of user and assistant messages, and the current question last. The preset builder first trims
 * and checks the selection, and throws before it assembles anything. Nothing is stored here, so
 * callers pass the earlier turns in each time.
 */
import type { AskTurn } from '../historyEntry'
import type { LocalLlmRequest } from '../localLlm'
import { isLocalSpeechLanguage } from '../localSpeechLanguages'
import { CHAT_INSTRUCTION, ENGLISH_EMAIL_EXAMPLE, LIST_GRAMMAR, PRESET_INSTRUCTIONS } from './instructions'
import { getLocalActionQuestion, isPreset, type LocalActionRoute, MAX_SELECTION_CHARS, nameLanguage } from './route'

/**
 * Counted in turns, each of which becomes two messages: of seven turns the last five are sent, as
 * ten messages.
 */
const MAX_CHAT_CONTEXT_TURNS = 5
const MAX_CHAT_TOKENS = 768
const MAX_PRESET_TOKENS = 300

const withReference = (text: string, selection?: string) =>
  selection ? `${text}\n\nSelected text (reference):\n${selection}` : text

/** A selection that the current request carries anyway is not repeated. */
const buildChatHistory = (turns: readonly AskTurn[], currentSelection: string): LocalLlmRequest['messages'] =>
  turns.slice(-MAX_CHAT_CONTEXT_TURNS).flatMap(({ question, answer, route, selection }) => [
    {
      role: 'user',
      content: withReference(
        question || (route ? getLocalActionQuestion(route) : ''),
        selection === currentSelection ? undefined : selection,
      ),
    },
    { role: 'assistant', content: answer },
  ])

/** @param selection the text to attach to this question, or an empty string */
export function buildLocalChatRequest(
  command: string,
  selection = '',
  turns: readonly AskTurn[] = [],
): LocalLlmRequest {
  return {
    messages: [
      { role: 'system', content: CHAT_INSTRUCTION },
      ...buildChatHistory(turns, selection),
      { role: 'user', content: withReference(command, selection) },
    ],
    maxTokens: MAX_CHAT_TOKENS,
    trimHistory: true,
  }
}

/** Throws an error whose message is the code when the preset cannot run on this selection. */
export function buildActionRequest(
  { action, command, speechLanguage, targetLanguage }: LocalActionRoute,
  selection: string,
  turns: readonly AskTurn[] = [],
): LocalLlmRequest {
  // The limit applies to the trimmed text, so surrounding blanks do not count: 6000 characters
  // pass and 6001 throw. The preset check also narrows the type, which keeps "chat" away from the
  // instruction table below.
  const text = selection.trim()
  if (!text) throw new Error('no-selection')
  if (text.length > MAX_SELECTION_CHARS) throw new Error('selection-too-long')
  if (!isPreset(action)) throw new Error('Unknown action')
  if (action === 'translate' && !isLocalSpeechLanguage(targetLanguage ?? '')) throw new Error('choose-language')

  // A fix stays in the spoken language even if a target is set. An email spoken in "de" with
  // target "en" is written in English, but gets no English example, because that needs "en" on
  // both sides.
  const language = action === 'fix' ? speechLanguage : targetLanguage || speechLanguage
  const isEnglishEmail = action === 'email' && speechLanguage === 'en' && language === 'en'
  const history = buildChatHistory(turns, text)
  // A false condition spreads to nothing, so the optional keys are absent rather than false.
  return {
    messages: [
      { role: 'system', content: PRESET_INSTRUCTIONS[action](nameLanguage(language)).join('\n') },
      ...(isEnglishEmail ? ENGLISH_EMAIL_EXAMPLE : []),
      ...history,
      { role: 'user', content: `${command ? `Instruction: ${command}\n\n` : ''}Text:\n${text}` },
    ],
    maxTokens: MAX_PRESET_TOKENS,
    temperature: 0,
    ...(history.length > 0 && { trimHistory: true }),
    ...(action === 'list' && { grammar: LIST_GRAMMAR }),
  }
}
