import {
  addTranscriptionToHistory,
  getTranscriptionHistory,
  updateTranscriptionHistoryEntry,
} from '../../../services/settings/historySettings'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { formatAskTurnsText, isLocalAskEntry, type LocalAskTurnToSave } from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'

const turnsOf = (entry?: HistoryEntry) => entry?.contextConversation?.turns ?? []

/**
 * Ask in Local mode runs in the main process, which sends each finished turn here. A follow-up continues the entry of the turn
 * before it; a turn about a new selection starts an entry of its own.
 */
export function saveLocalAskTurn({ namespace, sessionId, previousTurnId, turn }: LocalAskTurnToSave): void {
  if (namespace !== getStorageNamespace()) return
  const history = getTranscriptionHistory()
  const session = history.filter(
    (entry) => isLocalAskEntry(entry) && entry.contextConversation?.sessionId === sessionId,
  )
  if (session.some((entry) => turnsOf(entry).some(({ id }) => id === turn.id))) return

  const { question, selection, answer, route, at } = turn
  const isFollowUp = !selection && previousTurnId
  const target = isFollowUp ? session.find((entry) => turnsOf(entry).at(-1)?.id === previousTurnId) : undefined
  const turns = [...turnsOf(target), turn]
  const changes = {
    text: formatAskTurnsText(turns),
    contextConversation: { sessionId, turns },
    updatedAt: at,
    status: 'completed' as const,
  }
  if (target) {
    updateTranscriptionHistoryEntry(target.timestamp, changes)
    return
  }

  let timestamp = at
  while (history.some((entry) => entry.timestamp === timestamp)) timestamp++
  const isRewrite = Boolean(selection && route && route.action !== 'chat')
  addTranscriptionToHistory({
    ...changes,
    timestamp,
    kind: 'context_action',
    processedOn: 'device',
    ...(isRewrite && { contextAction: { prompt: question, selection, result: answer, action: 'replace_selection' } }),
  })
}
