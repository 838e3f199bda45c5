/**
 * Owns the conversation of Ask in Cloud and own-key mode. The main window performs the requests and the Ask window shows the
 * answers. No selection, question or answer may reach the log or analytics.
 */

import { randomUUID } from 'node:crypto'
import { clipboard } from 'electron'
import type {
  AnswerToRecord,
  AskStatusReport,
  ContextPayload,
  ContextSessionSnapshot,
  RecordedAnswer,
  SavedConversation,
} from '../shared/ask'
import { CONTEXT_SESSION_TTL_MS, type ContextSessionChange, createContextSessionStore } from '../shared/contextSession'
import {
  getIsRecording,
  getRecordingMode,
  getRecordingRunId,
  type RecordingStateListener,
  toggleIsRecording,
} from './appState'
import {
  captureInsertionTarget,
  clearInsertionContext,
  getInsertionState,
  getInsertionTargetId,
  insertAnswer,
  registerAnswer,
} from './contextSession/answerInsertion'
import { setHistoryNamespace } from './contextSession/historyNamespace'
import { asNumber, asText, clip, sanitizeStatus, sanitizeTurns } from './contextSession/sanitize'
import { dismissLocalActions, openLocalActions, stopAwaitingTranscript } from './localLlm/localActionsController'
import { isLocalNetworkLockEnabled } from './localMode/localNetworkLock'
import { sendToWindows } from './messaging/channels'
import { withSystemLineBreaks } from './utils/lineBreaks'
import {
  ensureAskWindow,
  hideAskWindow,
  isAskWindowVisible,
  sendToAskWindow,
  showAskWindow,
} from './windowManager/askWindowHandler'

const MIN_TTL_MS = 5000

export function resolveTtlMs(): number {
  const ttlMs = Number(process.env.VUDEDIR_CONTEXT_SESSION_TTL_MS)
  return Number.isFinite(ttlMs) && ttlMs >= MIN_TTL_MS ? ttlMs : CONTEXT_SESSION_TTL_MS
}

const store = createContextSessionStore({ ttlMs: resolveTtlMs(), isPinned: isAskWindowVisible, onChange })

function onChange(snapshot: ContextSessionSnapshot, change: ContextSessionChange): void {
  sendToAskWindow('context-session:state', snapshot)
  if (change.reason !== 'expired' && change.reason !== 'user') return
  clearInsertionContext()
  emitAnalytics(change.reason === 'expired' ? 'context_session_expired' : 'context_session_cleared', {
    context_item_count: change.contextItemCount,
    conversation_turn_count: change.conversationTurnCount,
    session_age_ms: change.sessionAgeMs,
  })
}

function emitAnalytics(event: string, props: Record<string, number>): void {
  if (!isLocalNetworkLockEnabled()) sendToWindows(['main'], 'context-session:analytics', { event, props })
}

export const followRecording: RecordingStateListener = ({ isRecording, mode }) => {
  if (isLocalNetworkLockEnabled()) return
  const isPrompt = mode === 'prompt'
  if (isRecording && isPrompt) {
    sendToAskWindow('ask:mode', 'cloud')
    // Keeps the session alive while the user speaks. It comes first: ending an expired session clears the targets.
    store.touchSession()
    captureInsertionTarget(getRecordingRunId())
    // The page loads while the user speaks.
    ensureAskWindow()
  }
  sendToAskWindow('ask:recording', { isRecording, isPrompt })
}

/** In Local mode the window holds the Local view, which would show nothing of this conversation. */
function showCloudView(): void {
  if (!isLocalNetworkLockEnabled()) showAskWindow()
}

export const getSessionState = () => ({ ...store.getSnapshot(), insertionState: getInsertionState() })

export function getPayload(runId?: string): ContextPayload {
  if (isLocalNetworkLockEnabled()) throw new Error('Cloud Ask is unavailable in Local')
  store.touchSession()
  return { ...store.getContextPayload(), insertionTargetId: getInsertionTargetId(runId) }
}

export function recordAnswer(record: AnswerToRecord): RecordedAnswer {
  const question = asText(record.question)
  const answer = asText(record.answer)
  const selectedText = asText(record.selectedText)
  if (!question.trim() || !answer.trim()) {
    return { contextAdded: false, snapshot: store.getSnapshot(), sessionId: null, conversationEntryTimestamp: null }
  }
  const { contextAdded, sessionId, historyEntryTimestamp } = store.recordExchange({
    question,
    answer,
    selectedText,
    historyEntryTimestamp: asNumber(record.historyEntryTimestamp),
  })
  const recorded = { contextAdded, sessionId, snapshot: store.getSnapshot() }
  showCloudView()
  sendToAskWindow('ask:answer', {
    ...recorded,
    ...registerAnswer(sessionId, clip(answer), record.insertionTargetId),
    question: clip(question),
    answer: clip(answer),
    selectedText: clip(selectedText),
    insertionState: getInsertionState(),
  })
  return { ...recorded, conversationEntryTimestamp: historyEntryTimestamp }
}

export const bindHistoryEntry = (timestamp: number): boolean => store.bindHistoryEntry(asNumber(timestamp))

/** The window shows every saved turn, even those that no longer fit the session. None of them can be inserted. */
export function reopenConversation(saved: SavedConversation): { sessionId: string | null } {
  const turns = sanitizeTurns(saved.turns)
  if (!turns.length) return { sessionId: null }
  clearInsertionContext()
  const sessionId = store.reopenSession({
    sessionId: asText(saved.sessionId) || null,
    turns,
    historyEntryTimestamp: asNumber(saved.historyEntryTimestamp),
  })
  showCloudView()
  sendToAskWindow('ask:conversation', {
    sessionId,
    turns: turns.map(({ question, answer, selection }) => ({
      id: randomUUID(),
      question: clip(question),
      answer: clip(answer),
      selection: clip(selection),
    })),
    insertionState: getInsertionState(),
    snapshot: store.getSnapshot(),
  })
  return { sessionId }
}

export function reportStatus(report: AskStatusReport): void {
  const status = sanitizeStatus(report)
  if (status.phase === 'idle') stopAwaitingTranscript()
  // "idle" also reaches a hidden window, whose page would otherwise wait for an answer that never comes.
  if (status.phase !== 'idle') {
    if (report.forceShow === true) showCloudView()
    else if (!isAskWindowVisible()) return
  }
  sendToAskWindow('ask:status', status)
}

export function insertIntoTarget(sessionId: string, answerId: string) {
  // The insertion hides the window, which alone may have kept the session from expiring while the computer was asleep.
  store.touchSession()
  return insertAnswer(
    sessionId,
    answerId,
    () => !isLocalNetworkLockEnabled() && !getIsRecording() && store.getSnapshot().id === sessionId,
  )
}

/** Starts or ends a spoken follow-up. A running dictation is left alone. */
export function toggleFollowUp(): void {
  if (!getIsRecording()) store.restoreExpiredSession()
  else if (getRecordingMode() !== 'prompt') return
  toggleIsRecording({ mode: 'prompt', triggerSource: 'ask_window' })
}

export function submitTextFollowUp(text: string): void {
  const question = asText(text).trim()
  if (!question || getIsRecording()) return
  store.restoreExpiredSession()
  sendToWindows(['main'], 'context-session:submit-text-followup', question)
}

export async function copyAnswer(text: string): Promise<void> {
  if (!asText(text)) return
  try {
    await clipboard.writeText(withSystemLineBreaks(text))
    emitAnalytics('context_answer_copied', { conversation_turn_count: store.getSnapshot().conversationTurnCount })
  } catch (error) {
    console.warn('contextSessionManager: copy failed', error)
  }
}

export function openAskRecents(): void {
  if (isLocalNetworkLockEnabled()) {
    openLocalActions({ recents: true })
    return
  }
  ensureAskWindow()
  sendToAskWindow('ask:mode', 'cloud')
  sendToAskWindow('ask:show-recents')
  showAskWindow()
}

export function startNewConversation(): void {
  if (isLocalNetworkLockEnabled()) {
    dismissLocalActions()
    openLocalActions()
  } else store.clearSession('user')
}

export function dismissAskWindow(): void {
  store.clearSession('user')
  dismissLocalActions()
  hideAskWindow()
  sendToAskWindow('ask:reset')
}

/** A conversation belongs to the account that began it. */
export function followHistoryNamespace(namespace: string): void {
  if (!setHistoryNamespace(namespace)) return
  // Not as "user": the new account's analytics would get the figures of this session.
  store.clearSession('account-changed')
  clearInsertionContext()
  dismissAskWindow()
}
