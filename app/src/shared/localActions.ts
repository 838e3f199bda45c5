/** What the main process and the windows tell each other about Ask in Local mode. */
import type { AskTurn } from './historyEntry'
import type { LocalActionInput, LocalActionRoute } from './localTextActions'

export interface LocalAskTurn extends AskTurn {
  id: string
  /** -1 in a reopened conversation, whose selections are gone. */
  selectionVersion: number
}

export type LocalActionsPhase = 'idle' | 'listening' | 'transcribing' | 'thinking' | 'result' | 'inserting' | 'error'

/** The whole conversation. The Ask window gets it after every change. */
export interface LocalActionsState {
  id: string
  selection: string
  /** How many selections the conversation has been given. */
  selectionVersion: number
  /** The last selection was dropped for its length. */
  selectionTooLong: boolean
  /** The latest answer. */
  result: string
  /** What the running request has streamed so far. */
  draftResult: string
  turns: LocalAskTurn[]
  /** The request that runs, or the last one if it failed. */
  pendingRequest: { id: string; route: LocalActionRoute; question: string } | null
  phase: LocalActionsPhase
  /** The code of the last failure. */
  error: string | null
  /** Earlier turns go with the next request. */
  contextEnabled: boolean
  /** The window that the selection came from is known, and has not received an answer yet. */
  canInsert: boolean
}

export const isBusyPhase = (phase: LocalActionsPhase): boolean =>
  phase === 'thinking' || phase === 'transcribing' || phase === 'inserting'

export const isModelError = (error: string | null): boolean => error === 'model-missing' || error === 'model-checksum'

export interface LocalActionRequest extends LocalActionInput {
  sessionId: string
  /** Runs the turn with `turnId` again, or without one the request that failed. */
  repeat?: boolean
  turnId?: string
}

/** What became of a spoken question. */
export interface LocalVoiceResult {
  voiceId?: string | null
  command?: string
  speechLanguage?: string
  cancelled?: boolean
  error?: boolean
}

/** A conversation from the history of the account with this namespace. */
export interface SavedLocalConversation {
  namespace: string
  sessionId: string
  turns: AskTurn[]
}
