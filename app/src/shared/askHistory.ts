/** How Ask questions and answers are stored in the history. */
import type { AskTurn, HistoryEntry } from './historyEntry'

/** A finished turn of Ask in Local mode, on its way from the main process to the history of the account that asked. */
export interface LocalAskTurnToSave {
  namespace: string
  sessionId: string
  previousTurnId?: string | null
  turn: AskTurn & { id: string; at: number }
}

const TURN_SEPARATOR = '\n\n———\n\n'
/** A separator that no question follows is part of an answer. */
const BETWEEN_TURNS = new RegExp(`${TURN_SEPARATOR}(?=Prompt: )`)
const TURN_TEXT = /^Prompt: (.*?)\n\n(?:Source text: (.*?)\n\n)?(?:Result|Answer): (.*)$/s

/** Stored texts have these labels in every language, because `TURN_TEXT` finds the turns by them. */
const STORED_LABELS = { question: 'Prompt:', selection: 'Source text:', answer: 'Answer:' }

/** The text of a conversation's entry. */
export const formatAskTurnsText = (turns: AskTurn[], labels = STORED_LABELS): string =>
  turns
    .map(({ question, selection, answer }) =>
      [`${labels.question} ${question}`, selection && `${labels.selection} ${selection}`, `${labels.answer} ${answer}`]
        .filter(Boolean)
        .join('\n\n'),
    )
    .join(TURN_SEPARATOR)

/** Null for an entry that holds no answered question. Entries of earlier versions and other devices may have the text only. */
export function getEntryConversationTurns(entry: HistoryEntry): AskTurn[] | null {
  const turns = entry.contextConversation?.turns
  if (Array.isArray(turns) && turns.length) return turns

  const { prompt, result, selection } = entry.contextAction ?? {}
  if (prompt && result) return [toTurn(prompt, result, selection)]

  return parseAskTurnsText(entry.text ?? '')
}

/** An entry's text, or the question that has no answer yet. */
export const textOrQuestion = ({ text, contextAction }: HistoryEntry): string => text || contextAction?.prompt || ''

/** The reverse of `formatAskTurnsText`. Null for a text that holds no answered question. */
export const parseAskTurnsText = (text: string): AskTurn[] | null =>
  readTurns(text.split(BETWEEN_TURNS)) ?? readTurns([text])

/** Null unless every text is an answered question. */
function readTurns(texts: string[]): AskTurn[] | null {
  const turns = texts.map((text) => {
    const [, question = '', source, answer = ''] = TURN_TEXT.exec(text) ?? []
    return toTurn(question, answer, source)
  })
  return turns.every(({ answer }) => answer.trim()) ? turns : null
}

const toTurn = (question: string, answer: string, selection?: string): AskTurn => ({
  question,
  answer,
  ...(selection && { selection }),
})

/** Whether Ask answered in Local mode. */
export const isLocalAskEntry = ({ kind, processedOn }: HistoryEntry): boolean =>
  kind === 'context_action' && processedOn === 'device'

/** A Local conversation gets an entry for each selection. These are its turns up to the end of the given entry. */
export const collectLocalConversationTurns = (history: HistoryEntry[], last: HistoryEntry): AskTurn[] =>
  history
    .filter((entry) => isLocalAskEntry(entry) && entry.timestamp <= last.timestamp)
    .filter((entry) => entry.contextConversation?.sessionId === last.contextConversation?.sessionId)
    .sort((one, other) => one.timestamp - other.timestamp)
    .flatMap((entry) => getEntryConversationTurns(entry) ?? [])

/** Whether the entry belongs to Ask. Those of earlier versions have no kind. */
export const isContextActionEntry = ({ kind, contextConversation, text }: HistoryEntry): boolean =>
  kind === 'context_action' || Boolean(contextConversation) || (text ?? '').startsWith('Prompt: ')
