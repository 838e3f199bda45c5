/** Ask's short working memory: the selections asked about and the conversation about them. It is never written to disk. */
import type { ContextItem, ContextPayload, ContextSessionSnapshot, ConversationMessage, SavedConversation } from './ask'

export const CONTEXT_SESSION_TTL_MS = 300_000
const CONTEXT_RESTORE_WINDOW_MS = 600_000
const MAX_CONTEXT_SESSION_TOKENS = 6000
const MAX_CONTEXT_ITEMS = 20
const MAX_CONVERSATION_MESSAGES = 20

export const EMPTY_CONTEXT_PAYLOAD: ContextPayload = {
  sessionId: null,
  isActive: false,
  contextItems: [],
  conversation: [],
  tokenEstimate: 0,
  sessionAgeMs: 0,
  restored: false,
}

export const estimateTokensFromText = (text: string): number => Math.ceil(text.trim().length / 4)

/** Drops older selections first, then the oldest exchanges. The newest selection goes only when it alone is too long. */
function trimToTokenBudget(items: ContextItem[], messages: ConversationMessage[], budget: number) {
  const contextItems = [...items]
  const conversation = [...messages]
  const total = () =>
    [...contextItems.map(({ text }) => text), ...conversation.map(({ content }) => content)].reduce(
      (sum, text) => sum + estimateTokensFromText(text),
      0,
    )
  while (total() > budget && contextItems.length > 1) contextItems.shift()
  while (total() > budget && conversation.length) dropOldestExchange(conversation)
  if (total() > budget) contextItems.shift()
  return { contextItems, conversation, tokenEstimate: total() }
}

function dropOldestExchange(conversation: ConversationMessage[]): void {
  conversation.shift()
  if (conversation[0]?.role === 'assistant') conversation.shift()
}

interface ContextSession {
  id: string
  createdAt: number
  expiresAt: number
  contextItems: ContextItem[]
  conversation: ConversationMessage[]
  historyEntryTimestamp: number | null
  /** It was brought back after it expired, or rebuilt from the history. */
  restored: boolean
}

type EndReason = 'expired' | 'user' | 'account-changed'

export type ContextSessionChange =
  | { reason: 'created' | 'exchange' | 'restored' | 'reopened' | 'restore-discarded' | 'restore-window-ended' }
  | { reason: EndReason; sessionAgeMs: number; contextItemCount: number; conversationTurnCount: number }

interface Exchange {
  selectedText?: string
  question: string
  answer: string
}

interface Options {
  ttlMs?: number
  maxTokens?: number
  restoreWindowMs?: number
  onChange?: (snapshot: ContextSessionSnapshot, change: ContextSessionChange) => void
  /** A conversation that is on screen does not expire. */
  isPinned?: () => boolean
}

const createId = (prefix: string) => `${prefix}_${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}`
const collapseSpace = (text: string) => text.replace(/\s+/g, ' ').trim()
const countTurns = ({ conversation }: ContextSession) => Math.floor(conversation.length / 2)

export function createContextSessionStore({
  ttlMs = CONTEXT_SESSION_TTL_MS,
  maxTokens = MAX_CONTEXT_SESSION_TOKENS,
  restoreWindowMs = CONTEXT_RESTORE_WINDOW_MS,
  onChange,
  isPinned,
}: Options = {}) {
  // An active session and an expired one never exist together, so one timer serves both.
  let session: ContextSession | undefined
  let expired: ContextSession | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const notify = (change: ContextSessionChange) => onChange?.(getSnapshot(), change)
  const isSessionActive = () => session !== undefined && (Date.now() < session.expiresAt || Boolean(isPinned?.()))

  function schedule(action: () => void, delayMs: number): void {
    clearTimeout(timer)
    timer = setTimeout(action, delayMs)
    timer.unref?.()
  }

  /** Makes it the active session, for one more time to live. */
  function renew(next: ContextSession): ContextSession {
    session = next
    expired = undefined
    next.expiresAt = Date.now() + ttlMs
    schedule(() => (isPinned?.() ? renew(next) : clearSession('expired')), ttlMs)
    return next
  }

  /** The timer is late after the computer has slept, so the clock is checked as well. */
  function getActiveSession(): ContextSession | undefined {
    if (session && !isSessionActive()) clearSession('expired')
    return session
  }

  const createSession = (): ContextSession =>
    renew({
      id: createId('ctxs'),
      createdAt: Date.now(),
      expiresAt: 0,
      contextItems: [],
      conversation: [],
      historyEntryTimestamp: null,
      restored: false,
    })

  function applyLimits(target: ContextSession): void {
    while (target.conversation.length > MAX_CONVERSATION_MESSAGES) dropOldestExchange(target.conversation)
    const trimmed = trimToTokenBudget(target.contextItems.slice(-MAX_CONTEXT_ITEMS), target.conversation, maxTokens)
    target.contextItems = trimmed.contextItems
    target.conversation = trimmed.conversation
  }

  /** Returns false for a blank selection, and for a repeat of the newest one. */
  function addContextItem(target: ContextSession, text: string): boolean {
    const collapsed = collapseSpace(text)
    if (!collapsed || collapsed === collapseSpace(target.contextItems.at(-1)?.text ?? '')) return false
    target.contextItems.push({ id: createId('ctx'), type: 'text_selection', text })
    applyLimits(target)
    return true
  }

  function addConversationMessage(target: ContextSession, message: ConversationMessage): void {
    if (!message.content.trim()) return
    target.conversation.push(message)
    applyLimits(target)
  }

  function addExchange(target: ContextSession, { selectedText = '', question, answer }: Exchange): boolean {
    const contextAdded = addContextItem(target, selectedText)
    addConversationMessage(target, { role: 'user', content: question })
    addConversationMessage(target, { role: 'assistant', content: answer })
    return contextAdded
  }

  /** The first answered turn's history entry becomes the entry of the whole conversation. */
  function recordExchange(exchange: Exchange & { historyEntryTimestamp?: number | null }) {
    const active = getActiveSession()
    const target = active ? renew(active) : createSession()
    const contextAdded = addExchange(target, exchange)
    target.historyEntryTimestamp ??= exchange.historyEntryTimestamp ?? null
    notify({ reason: active ? 'exchange' : 'created' })
    return { contextAdded, sessionId: target.id, historyEntryTimestamp: target.historyEntryTimestamp }
  }

  function touchSession(): void {
    const active = getActiveSession()
    if (active) renew(active)
  }

  /** Only an expired session stays restorable. Returns whether anything was ended or forgotten. */
  function clearSession(reason: EndReason): boolean {
    const ended = session
    if (!ended) return reason !== 'expired' && forgetExpired('restore-discarded')
    clearTimeout(timer)
    session = undefined
    if (reason === 'expired') {
      expired = ended
      schedule(() => forgetExpired('restore-window-ended'), restoreWindowMs)
    }
    notify({
      reason,
      sessionAgeMs: Date.now() - ended.createdAt,
      contextItemCount: ended.contextItems.length,
      conversationTurnCount: countTurns(ended),
    })
    return true
  }

  function forgetExpired(reason: 'restore-discarded' | 'restore-window-ended'): boolean {
    if (!expired) return false
    clearTimeout(timer)
    expired = undefined
    notify({ reason })
    return true
  }

  function restoreExpiredSession(): boolean {
    if (getActiveSession() || !expired) return false
    renew(expired).restored = true
    notify({ reason: 'restored' })
    return true
  }

  /** Continues the conversation if it is still in memory, and otherwise rebuilds it from its turns. Returns its id. */
  function reopenSession({ sessionId, turns, historyEntryTimestamp }: SavedConversation): string {
    const active = getActiveSession()
    const known = active ?? expired
    if (known?.id === sessionId) {
      known.historyEntryTimestamp = historyEntryTimestamp ?? known.historyEntryTimestamp
      if (!restoreExpiredSession()) {
        renew(known)
        notify({ reason: 'reopened' })
      }
      return known.id
    }
    const rebuilt = createSession()
    Object.assign(rebuilt, { id: sessionId || rebuilt.id, historyEntryTimestamp, restored: true })
    for (const turn of turns) addExchange(rebuilt, { ...turn, selectedText: turn.selection })
    notify({ reason: 'reopened' })
    return rebuilt.id
  }

  function bindHistoryEntry(timestamp: number | null): boolean {
    const active = getActiveSession()
    if (!active || !timestamp) return false
    active.historyEntryTimestamp = timestamp
    return true
  }

  function getSnapshot(): ContextSessionSnapshot {
    const active = isSessionActive() ? session : undefined
    return {
      active: active !== undefined,
      id: active?.id ?? null,
      itemCount: active?.contextItems.length ?? 0,
      conversationTurnCount: active ? countTurns(active) : 0,
      expiresAt: active?.expiresAt ?? null,
      createdAt: active?.createdAt ?? null,
      restorable: expired !== undefined,
      restorableItemCount: expired?.contextItems.length ?? 0,
    }
  }

  function getContextPayload(): ContextPayload {
    const active = getActiveSession()
    if (!active) return EMPTY_CONTEXT_PAYLOAD
    return {
      sessionId: active.id,
      isActive: true,
      ...trimToTokenBudget(active.contextItems, active.conversation, maxTokens),
      sessionAgeMs: Date.now() - active.createdAt,
      restored: active.restored,
    }
  }

  return {
    recordExchange,
    touchSession,
    clearSession,
    restoreExpiredSession,
    reopenSession,
    bindHistoryEntry,
    getSnapshot,
    getContextPayload,
  }
}
