/** The signed-in user's managed cloud usage, as counted by the backend. Failed reads return their error. */
import type { SupabaseClient } from '@supabase/supabase-js'
import { DAY_MS, localDay, localMidnight } from '../../utils/calendarDays'
import { ensureSupabaseSessionHydrated } from './supabaseClient'
import { getCurrentUser } from './supabaseUser'

/** The backend's maximum number of rows per response. */
const PAGE_SIZE = 1000

/** One UTC day. */
export interface DailyUsageRow {
  usage_day: string
  /** Dictation and files together. */
  minutes_today: number
  file_minutes_today: number
  files_today: number
  prompt_actions_today: number
}

/** One UTC day of dictation on all of the user's devices. */
export interface DailyDictationRow {
  usage_day: string
  minutes_today: number
  words_today: number
}

export interface DailyUserStats {
  user_id: string
  /** A local date. */
  date: string
  words_today: number
  time_saved_today_minutes: number
}

type Answer<Data> = { data: Data | null; error: Error | null }

/**
 * Hydrates the session, finds the user and only then runs `query`, which filters by the id that
 * was found. A failed lookup comes back as `error` with null data, but anything that `query`
 * throws rejects the promise.
 */
async function asUser<Data>(
  query: (client: SupabaseClient, userId: string) => PromiseLike<Answer<Data>> | Answer<Data>,
): Promise<Answer<Data>> {
  const client = await ensureSupabaseSessionHydrated()
  const { user, error } = await getCurrentUser()
  if (error || !user) return { data: null, error: error ?? new Error('Not authenticated') }
  return query(client, user.id)
}

/** Oldest day first. With `userId`, fails if a different account is signed in. */
export async function getDailyUsageSummary(
  days = 7,
  { userId, signal }: { userId?: string; signal?: AbortSignal } = {},
) {
  const { data, error } = await asUser<DailyUsageRow[]>((client, currentId) => {
    if (userId && userId !== currentId) return { data: null, error: new Error('Usage account changed') }
    // The lookups in `asUser` are not given the signal, so an abort during them is noticed here,
    // before a request is built. It rejects the call instead of being returned as `error`.
    signal?.throwIfAborted()
    // Today counts as one of the days: 7 asks for `localMidnight(6)`.
    const query = client
      .from('daily_usage_summary')
      .select('*')
      .eq('user_id', currentId)
      .gte('usage_day', localMidnight(days - 1).toISOString())
      .order('usage_day')
    return signal ? query.abortSignal(signal) : query
  })
  return { summary: data, error }
}

/** Every day of the account, oldest first. */
export async function getDailyUsageSummaryV2() {
  const { data, error } = await asUser<DailyDictationRow[]>(async (client, userId) => {
    const rows: DailyDictationRow[] = []
    // `range` includes both ends, so the first request is 0 to 999. With 1100 days the second,
    // 1000 to 1999, returns 100 rows, and that short page ends the loop. Exactly 1000 days cost
    // one more, empty request.
    for (;;) {
      const page = await client
        .from('daily_usage_summary_v2')
        .select('usage_day, minutes_today, words_today')
        .eq('user_id', userId)
        .order('usage_day')
        .range(rows.length, rows.length + PAGE_SIZE - 1)
      // An error on a later page drops the rows read so far, so a partial history is not taken for
      // a full one.
      if (page.error) return page
      rows.push(...page.data)
      if (page.data.length < PAGE_SIZE) return { data: rows, error: null }
    }
  })
  return { summary: data, error }
}

/** The individual usage records, newest first. */
export async function getUsageStats(days = 30) {
  // Counts back from this moment, not from a midnight: with 2, a record from 47 hours ago is
  // included and one from 49 hours ago is not.
  const since = new Date(Date.now() - days * DAY_MS).toISOString()
  const { data, error } = await asUser<Record<string, unknown>[]>((client, userId) =>
    client
      .from('usage_stats')
      .select('*')
      .eq('user_id', userId)
      .gte('created_at', since)
      .order('created_at', { ascending: false }),
  )
  return { stats: data, error }
}

/**
 * Without a date the spread adds no condition, and the rows are filtered by user alone.
 */
export async function getDailyUserStats(date?: Date) {
  const { data, error } = await asUser<DailyUserStats[]>((client, userId) =>
    client
      .from('daily_user_stats')
      .select('*')
      .match({ user_id: userId, ...(date && { date: localDay(date) }) })
      .order('date', { ascending: false }),
  )
  return { stats: data, error }
}

/**
 * The figures are the day's totals, not increments: saving 10 and then 20 words for one local day
 * leaves 20, because the account and date together identify the row.
 */
export async function upsertDailyUserStats(date: Date, wordsToday: number, timeSavedTodayMinutes: number) {
  const figures = { date: localDay(date), words_today: wordsToday, time_saved_today_minutes: timeSavedTodayMinutes }
  const { data, error } = await asUser<DailyUserStats>((client, userId) =>
    client
      .from('daily_user_stats')
      .upsert({ user_id: userId, ...figures }, { onConflict: 'user_id,date' })
      .select('*')
      .single(),
  )
  return { stats: data, error }
}
