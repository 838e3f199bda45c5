/** What the main process, the main window and the Ask window tell each other about Ask. */
import type { FailureKind } from './failures'
import type { AskTurn } from './historyEntry'

/** The context session without its content, which any window may see. */
export interface ContextSessionSnapshot {
  active: boolean
  id: string | null
  itemCount: number
  conversationTurnCount: number
  expiresAt: number | null
  createdAt: number | null
  /** An expired session can still be brought back. */
  restorable: boolean
  restorableItemCount: number
}

export interface ContextItem {
  id: string
  type: 'text_selection'
  text: string
}

export interface ConversationMessage {
  role: 'user' | 'assistant'
  content: string
}

/** The content of the context session, for one request. */
export interface ContextPayload {
  sessionId: string | null
  isActive: boolean
  contextItems: ContextItem[]
  conversation: ConversationMessage[]
  tokenEstimate: number
  sessionAgeMs: number
  restored: boolean
  /** Where the answer to this request may be inserted. */
  insertionTargetId?: string | null
}

export interface AnswerToRecord {
  question: string
  answer: string
  selectedText: string
  insertionTargetId?: string | null
  historyEntryTimestamp: number | null
}

export interface RecordedAnswer {
  contextAdded: boolean
  snapshot: ContextSessionSnapshot
  sessionId: string | null
  /** The history entry that holds the whole conversation. */
  conversationEntryTimestamp: number | null
}

export interface SavedConversation {
  sessionId: string | null
  turns: AskTurn[]
  historyEntryTimestamp: number | null
}

export interface InsertionState {
  /** Null until the target's window is known, and once an answer was inserted into it. */
  targetId: string | null
  inserting: boolean
}

export type InsertionResult = { ok: true } | { ok: false; reason: 'unavailable' | 'paste-manually' | 'insert-failed' }

export interface AskStatus {
  phase: 'idle' | 'thinking' | 'error'
  question?: string
  code?: AskErrorCode
}

export type AskErrorCode = FailureKind | 'selectionTooLong'

/** `forceShow` opens the window for a request that nothing else on screen reports. */
export type AskStatusReport = AskStatus & { forceShow?: boolean }

export interface AskAnswer {
  answerId: string
  sessionId: string | null
  question: string
  answer: string
  selectedText: string
  insertionTargetId: string | null
  insertionState: InsertionState
  contextAdded: boolean
  snapshot: ContextSessionSnapshot
}

export interface DisplayedTurn {
  id: string
  question: string
  answer: string
  selection: string
  insertionTargetId?: string | null
}

export interface AskConversation {
  sessionId: string
  turns: DisplayedTurn[]
  insertionState: InsertionState
  snapshot: ContextSessionSnapshot
}

export const RECENT_KINDS = ['conversation', 'rewrite', 'failed'] as const

/** One row of the Recent list. */
export interface AskRecentItem {
  /** The key of the history entry. */
  timestamp: number
  sessionId: string | null
  kind: (typeof RECENT_KINDS)[number]
  title: string
  turnCount: number
  lastActivityAt: number
}

/** "cloud" also serves the user's own key. */
export type AskMode = 'cloud' | 'local-actions'

export interface AskWindowLayout {
  /** The user resized the window, so it no longer follows its content. */
  userSized: boolean
  minimized: boolean
}

export const RESIZE_EDGES = ['n', 's', 'e', 'w', 'ne', 'nw', 'se', 'sw'] as const
export type ResizeEdge = (typeof RESIZE_EDGES)[number]
