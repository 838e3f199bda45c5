/** The main window's side of the context session, shared by spoken, typed and retried questions. */
import type { AskStatusReport, ContextPayload, RecordedAnswer } from '../../shared/ask'
import { formatAskTurnsText, getEntryConversationTurns } from '../../shared/askHistory'
import { EMPTY_CONTEXT_PAYLOAD } from '../../shared/contextSession'
import type { AskTurn } from '../../shared/historyEntry'
import {
  deleteTranscriptionHistoryItem,
  findHistoryEntry,
  updateTranscriptionHistoryEntry,
} from '../settings/historySettings'
import { getStorageNamespace } from '../settings/storageNamespace'
import { raise } from '../windowEvents'

/** The history entry of one question, in the account that asked it. */
export interface AskEntry {
  timestamp: number
  namespace: string
}

export const reportContextStatus = (report: AskStatusReport) => window.desktopAPI.contextSession.reportStatus(report)

/** A session that cannot be reached does not stop the request. */
export async function fetchContextPayload(runId?: string): Promise<ContextPayload> {
  try {
    return await window.desktopAPI.contextSession.getPayload(runId)
  } catch (error) {
    console.warn('[CONTEXT_ACTION] Context session unavailable; continuing without it.', error)
    return EMPTY_CONTEXT_PAYLOAD
  }
}

/** For analytics: counts only. */
export const describeContext = ({ contextItems, conversation, isActive, restored }: ContextPayload) => ({
  source: 'desktop',
  context_item_count: contextItems.length,
  conversation_turn_count: Math.floor(conversation.length / 2),
  is_followup: isActive && conversation.length > 0,
  restored_session: restored,
})

/** Shows the answer in the Ask window, and keeps the turn in the session and in the history. */
export async function showAnswer(
  { question, answer, selection = '' }: AskTurn,
  entry: AskEntry,
  insertionTargetId?: string | null,
): Promise<RecordedAnswer> {
  const recorded = await window.desktopAPI.contextSession.recordAnswer({
    question,
    answer,
    selectedText: selection,
    insertionTargetId,
    historyEntryTimestamp: entry.timestamp,
  })
  raise('ask-answer-shown')
  await appendAskTurnToHistory({ question, answer, ...(selection && { selection }), at: Date.now() }, entry, recorded)
  raise('cloud-usage-refresh')
  return recorded
}

/** A whole conversation stays in the entry of its first turn. The entries of later turns are removed. */
async function appendAskTurnToHistory(
  turn: AskTurn,
  { timestamp, namespace }: AskEntry,
  { sessionId, conversationEntryTimestamp }: RecordedAnswer,
): Promise<void> {
  // After an account switch the session is over, and the turn stays in its own entry.
  const isSameAccount = namespace === getStorageNamespace()
  const target =
    (isSameAccount && findHistoryEntry(conversationEntryTimestamp, namespace)) || findHistoryEntry(timestamp, namespace)
  if (!target) return

  const turns = [...(getEntryConversationTurns(target) ?? []), turn]
  const changes = { text: formatAskTurnsText(turns), contextConversation: { sessionId, turns }, updatedAt: turn.at }
  updateTranscriptionHistoryEntry(target.timestamp, { ...changes, status: 'completed', error: null }, namespace)
  if (target.timestamp !== timestamp) deleteTranscriptionHistoryItem(timestamp)
  // The user deleted the conversation's entry. Unless the session learns the new one, every later turn makes another.
  else if (isSameAccount && conversationEntryTimestamp !== timestamp) {
    await window.desktopAPI.contextSession.bindHistoryEntry(timestamp)
  }
}
