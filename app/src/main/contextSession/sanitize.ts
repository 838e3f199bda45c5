/** Cleans what the main window sends before the Ask window gets it. History entries can come from a backup or another device. */
import { type AskRecentItem, type AskStatus, RECENT_KINDS } from '../../shared/ask'
import type { AskTurn } from '../../shared/historyEntry'

/**
 * Counted in UTF-16 units. A clipped text ends up one longer than this, because the ellipsis is
 * added after the cut.
 */
const MAX_DISPLAY_CHARS = 20_000
const MAX_RECENTS = 20
const MAX_TITLE_CHARS = 200

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/**
 * Number.isFinite does not convert its argument, so the string '5' gives null just as NaN and
 * Infinity do.
 */
export const asNumber = (value: unknown): number | null => (Number.isFinite(value) ? (value as number) : null)

/**
 * Falsy entries such as null are dropped too, because the callers destructure every entry and
 * would throw on null.
 */
const asList = <Item>(value: Item[]): Item[] => (Array.isArray(value) ? value.filter(Boolean) : [])

export function clip(value: unknown): string {
  const text = asText(value)
  return text.length > MAX_DISPLAY_CHARS ? `${text.slice(0, MAX_DISPLAY_CHARS)}…` : text
}

/**
 * A turn without a text question and answer is dropped whole, while a missing selection only
 * becomes an empty string. Texts keep their full length here.
 */
export const sanitizeTurns = (turns: AskTurn[]): AskTurn[] =>
  asList(turns)
    .filter(({ question, answer }) => typeof question === 'string' && typeof answer === 'string')
    .map(({ question, answer, selection }) => ({ question, answer, selection: asText(selection) }))

export function sanitizeStatus({ phase, question, code }: AskStatus): AskStatus {
  if (phase === 'thinking') return { phase, question: clip(question) }
  if (phase !== 'error') return { phase: 'idle' }
  return { phase, code }
}

/**
 * Rows without a finite timestamp are removed before the cut, so they use up none of the 20
 * places.
 */
export const sanitizeRecents = (rows: AskRecentItem[]): AskRecentItem[] =>
  asList(rows)
    .filter(({ timestamp }) => Number.isFinite(timestamp))
    .slice(0, MAX_RECENTS)
    .map(({ timestamp, sessionId, kind, title, turnCount, lastActivityAt }) => ({
      timestamp,
      sessionId: asText(sessionId) || null,
      kind: RECENT_KINDS.includes(kind) ? kind : 'conversation',
      title: asText(title).slice(0, MAX_TITLE_CHARS),
      turnCount: asNumber(turnCount) ?? 0,
      lastActivityAt: asNumber(lastActivityAt) ?? timestamp,
    }))
