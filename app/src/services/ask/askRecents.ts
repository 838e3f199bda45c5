/** The rows of the Ask window's Recent list, built from the history. */
import type { AskRecentItem } from '../../shared/ask'
import { getEntryConversationTurns, isContextActionEntry, isLocalAskEntry } from '../../shared/askHistory'
import type { HistoryEntry } from '../../shared/historyEntry'
import { cutText } from '../../utils/cutText'
import { isInFlightHistoryEntry } from '../settings/historyEntryStatus'

/**
 * Applied after sorting, so a long-standing conversation with a recent turn stays in the list.
 */
const MAX_RECENTS = 8
/**
 * Counts the ellipsis: 141 letters become 139 and "…", while a title of exactly 140 is left alone.
 */
const MAX_TITLE_CHARS = 140

/** Conversations on the device and in the cloud never share a list. */
export function buildAskRecents(history: HistoryEntry[], localOnly: boolean): AskRecentItem[] {
  // A device entry without a session id appears in neither list. It could not be reopened, as
  // reopenLocalConversation needs that id.
  const isOfMode = (entry: HistoryEntry) =>
    localOnly ? isLocalAskEntry(entry) && entry.contextConversation?.sessionId : !isLocalAskEntry(entry)
  return history
    .filter((entry) => isContextActionEntry(entry) && isOfMode(entry) && !isInFlightHistoryEntry(entry))
    .map(toRow)
    .sort((one, other) => other.lastActivityAt - one.lastActivityAt)
    .slice(0, MAX_RECENTS)
}

/**
 * An entry without turns is listed as failed, titled by its saved prompt. Activity falls back from
 * the last turn to updatedAt and then to the timestamp, and a 0 is passed over like a missing
 * value.
 */
function toRow(entry: HistoryEntry): AskRecentItem {
  const turns = getEntryConversationTurns(entry) ?? []
  const title = (turns[0]?.question || entry.contextAction?.prompt || '').replace(/\s+/g, ' ').trim()
  return {
    timestamp: entry.timestamp,
    sessionId: (isLocalAskEntry(entry) ? turns.at(-1)?.id : entry.contextConversation?.sessionId) ?? null,
    kind: turns.length && (entry.status ?? 'completed') === 'completed' ? completedKind(entry) : 'failed',
    title: title.length > MAX_TITLE_CHARS ? `${cutText(title, MAX_TITLE_CHARS - 1)}…` : title,
    turnCount: turns.length,
    lastActivityAt: turns.at(-1)?.at || entry.updatedAt || entry.timestamp,
  }
}

/** A cloud rewrite that was reopened has become a conversation. */
function completedKind(entry: HistoryEntry): AskRecentItem['kind'] {
  const isContinued = entry.contextConversation?.turns?.length && !isLocalAskEntry(entry)
  return !isContinued && isRewriteAskEntry(entry) ? 'rewrite' : 'conversation'
}

/**
 * A recorded action decides alone, so "show_answer" with a result is no rewrite. Without one, a
 * stored result or text such as "Prompt: Old\n\nResult: form" marks a rewrite.
 */
const isRewriteAskEntry = ({ contextAction, text }: HistoryEntry): boolean =>
  contextAction?.action
    ? contextAction.action === 'replace_selection'
    : Boolean(contextAction?.result) || text.includes('\n\nResult: ')
