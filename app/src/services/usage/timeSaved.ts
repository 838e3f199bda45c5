/** How much was dictated, and how much longer typing it would have taken. */
import { type HistoryEntry, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import type { ProviderMode } from '../../shared/providerMode'
import { countWords } from '../../shared/text/phrases'
import { localMidnight, utcDay } from '../../utils/calendarDays'
import type { DailyDictationRow } from '../account/supabaseUsageStats'
import type { UsageEntry } from './usageEntry'
import { dayOf, sumOf } from './usageRows'

export const TYPING_WORDS_PER_MINUTE = 42
/** Assumed until a speed was measured. */
const SPEAKING_WORDS_PER_MINUTE = 150

export interface HomeInsights {
  totalWords: number
  wordsToday: number
  timeSavedMinutes: number
  timeSavedTodayMinutes: number
}

interface Dictated {
  words: number
  minutes: number
}

export const computeTimeSavedMinutes = (words: number, spokenMinutes: number): number =>
  Math.max(words / TYPING_WORDS_PER_MINUTE - spokenMinutes, 0)

export function insightsOf(total: Dictated, today: Dictated): HomeInsights {
  const timeSavedTodayMinutes = computeTimeSavedMinutes(today.words, today.minutes)
  return {
    totalWords: total.words,
    wordsToday: today.words,
    // Slow dictations of earlier days must not make the total less than today's part of it.
    timeSavedMinutes: Math.max(computeTimeSavedMinutes(total.words, total.minutes), timeSavedTodayMinutes),
    timeSavedTodayMinutes,
  }
}

/** The backend counts in UTC days, so "today" is a UTC day too. */
export function insightsOfCloudRows(rows: DailyDictationRow[], today = utcDay()): HomeInsights {
  const add = (days: DailyDictationRow[]) => ({
    words: sumOf(days, 'words_today'),
    minutes: sumOf(days, 'minutes_today'),
  })
  return insightsOf(add(rows), add(rows.filter((row) => dayOf(row) === today)))
}

/** Home recounts during each dictation. A changed entry is a new object, so a count never goes stale. */
const wordCounts = new WeakMap<HistoryEntry, number>()

/** Counts the dictations that were made in this mode on this computer. */
export function insightsOfHistory(
  entries: HistoryEntry[],
  mode: ProviderMode,
  wordsPerMinute = SPEAKING_WORDS_PER_MINUTE,
): HomeInsights {
  const midnight = localMidnight().getTime()
  let totalWords = 0
  let wordsToday = 0
  for (const entry of entries) {
    if (!isDictationIn(mode, entry)) continue
    const words = wordCounts.get(entry) ?? wordCountOf(entry)
    wordCounts.set(entry, words)
    totalWords += words
    if (entry.timestamp >= midnight) wordsToday += words
  }
  const dictated = (words: number) => ({ words, minutes: words / wordsPerMinute })
  return insightsOf(dictated(totalWords), dictated(wordsToday))
}

/**
 * How fast the user speaks. Undefined before the first words. The recorded minutes themselves cannot be compared with the history:
 * they include questions to Ask and dictations that were deleted since.
 */
export function speakingSpeedOf(usage: UsageEntry[]): number | undefined {
  const words = sumOf(usage, 'totalWords')
  const seconds = sumOf(usage, 'totalAudioSeconds')
  return words && seconds ? words / (seconds / 60) : undefined
}

export const wordCountOf = ({ status = 'completed', text }: HistoryEntry): number =>
  status === 'completed' && typeof text === 'string' ? countWords(text) : 0

/**
 * Sync does not say whether an entry from another computer was dictated or a transcribed file. Entries without a mode predate the
 * managed cloud.
 */
const isDictationIn = (mode: ProviderMode, entry: HistoryEntry) =>
  !entry.syncId && !entry.kind && !isOnDeviceHistoryEntry(entry) && (entry.serviceMode ?? 'bring-your-key') === mode
