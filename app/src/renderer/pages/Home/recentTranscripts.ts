import i18next from 'i18next'
import {
  formatAskTurnsText,
  getEntryConversationTurns,
  isContextActionEntry,
  textOrQuestion,
} from '../../../shared/askHistory'
import type { HistoryEntry } from '../../../shared/historyEntry'
import { localMidnight } from '../../../utils/calendarDays'
import { uiLocale } from '../../i18n/uiLocale'

/** `compact` groups are a single day, so their rows show no date. */
const GROUPS = [
  { key: 'today', daysAgo: 0, compact: true },
  { key: 'yesterday', daysAgo: 1, compact: true },
  { key: 'thisWeek', daysAgo: 6, compact: false },
  { key: 'older', daysAgo: undefined, compact: false },
] as const

/** By local calendar days. Groups without entries are left out. */
export function groupRecentTranscripts(entries: HistoryEntry[], now = new Date()) {
  const groupOf = ({ timestamp }: HistoryEntry) =>
    GROUPS.find(({ daysAgo }) => daysAgo === undefined || timestamp >= localMidnight(daysAgo, now).getTime())
  return GROUPS.map((group) => ({ ...group, items: entries.filter((entry) => groupOf(entry) === group) })).filter(
    ({ items }) => items.length > 0,
  )
}

/** An entry's text in the interface language: those of Ask are stored with English labels. */
export function textToShow(entry: HistoryEntry): string {
  const turns = isContextActionEntry(entry) ? getEntryConversationTurns(entry) : null
  if (!turns) return textOrQuestion(entry)
  return formatAskTurnsText(turns, i18next.t('homeRecentTranscripts:askLabels', { returnObjects: true }))
}

export const formatTranscriptTime = (timestamp: number, compact: boolean): string =>
  new Date(timestamp).toLocaleString(uiLocale(), {
    hour: '2-digit',
    minute: '2-digit',
    ...(!compact && { day: 'numeric', month: 'short' }),
  })
