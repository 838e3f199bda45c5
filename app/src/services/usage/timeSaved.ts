/** How much was dictated, and how much longer typing it would have taken. */
import { type HistoryEntry, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import type { ProviderMode } from '../../shared/providerMode'
import { countWords } from '../../shared/text/phrases'
import { localMidnight, utcDay } from '../../utils/calendarDays'
import type { DailyDictationRow } from '../account/supabaseUsageStats'
import type { UsageEntry } from './usageEntry'
import { dayOf, sumOf } from './usageRows'

export const TYPING_WORDS_PER_MINUTE = 42
/** Assumed where the length of the recordings is unknown. */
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

/** Counts the dictations that were made in this mode. `usage` is that of the user's own keys, if the mode uses them. */
export function insightsOfHistory(entries: HistoryEntry[], mode: ProviderMode, usage: UsageEntry[] = []): HomeInsights {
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
  const total = { words: totalWords, minutes: spokenMinutes(totalWords, usage) }
  return insightsOf(total, { words: wordsToday, minutes: wordsToday / SPEAKING_WORDS_PER_MINUTE })
}

function spokenMinutes(words: number, usage: UsageEntry[]): number {
  const recordedMinutes = sumOf(usage, 'totalAudioSeconds') / 60
  if (!recordedMinutes) return words / SPEAKING_WORDS_PER_MINUTE
  // The rest was spoken for words that are no longer in the history.
  const recordedWords = sumOf(usage, 'totalWords')
  return recordedWords > words ? (recordedMinutes * words) / recordedWords : recordedMinutes
}

export const wordCountOf = ({ status = 'completed', text }: HistoryEntry): number =>
  status === 'completed' && typeof text === 'string' ? countWords(text) : 0

/** Entries without a mode predate the managed cloud. */
const isDictationIn = (mode: ProviderMode, entry: HistoryEntry) =>
  !entry.kind && !isOnDeviceHistoryEntry(entry) && (entry.serviceMode ?? 'bring-your-key') === mode
