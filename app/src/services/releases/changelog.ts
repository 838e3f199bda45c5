/** The published release notes, cached in memory and in the window storage so that they open at once. */
import { utcDay } from '../../utils/calendarDays'
import { getSupabaseClient } from '../account/supabaseClient'
import { type ChangelogEntry, normalizeReleaseVersion, selectChangelogEntries } from './whatsNewState'

const HISTORY_TTL = 6 * 60 * 60_000
/**
 * The cache lifetime of an empty response, since notes may be published after the update. Also the delay after a
 * failure.
 */
const SHORT_TTL = 60_000
const FETCH_TIMEOUT_MS = 5000
const MAX_ROWS = 100

interface ChangelogCache {
  version: string
  rows: unknown[]
  savedAt: number
}

const caches = new Map<string, ChangelogCache>()
/** By request key, on the `performance.now` clock. */
const failedAt = new Map<string, number>()
const inFlight = new Map<string, Promise<ChangelogEntry[]>>()

const storageKeyOf = (exact: boolean) => (exact ? 'vudedir_changelog_exact_v1' : 'vudedir_changelog_history_v1')

/** Null when nothing is cached for this version. It never fetches. */
export const getCachedChangelog = (version: string): ChangelogEntry[] | null =>
  readCache(version, false)?.entries ?? null

/** The notes up to this version, or with `exact` of this version alone. It rejects only when nothing is cached. */
export async function fetchChangelog(currentVersion: string, { exact = false } = {}): Promise<ChangelogEntry[]> {
  const version = normalizeReleaseVersion(currentVersion)
  if (!version) return []
  const requestKey = `${storageKeyOf(exact)}:${version}`
  const cached = readCache(version, exact)
  if (cached) {
    const isFresh = Date.now() - cached.savedAt < (cached.entries.length ? HISTORY_TTL : SHORT_TTL)
    const hasJustFailed = performance.now() - (failedAt.get(requestKey) ?? Number.NEGATIVE_INFINITY) < SHORT_TTL
    if (isFresh || hasJustFailed) return cached.entries
  }

  const request =
    inFlight.get(requestKey) ??
    fetchRows(version, exact)
      .then((rows) => {
        writeCache({ version, rows, savedAt: Date.now() }, exact)
        failedAt.delete(requestKey)
        return selectChangelogEntries(rows, version, { exact })
      })
      .catch((error) => {
        if (!cached) throw error
        failedAt.set(requestKey, performance.now())
        return cached.entries
      })
      .finally(() => inFlight.delete(requestKey))
  inFlight.set(requestKey, request)
  return request
}

async function fetchRows(version: string, exact: boolean): Promise<unknown[]> {
  const published = getSupabaseClient()
    .from('changelog_entries')
    .select('id, date, release_version, type, title, summary, details, is_published')
    .eq('is_published', true)
    .lte('date', utcDay())
  const { data, error } = await (exact ? published.in('release_version', [version, `v${version}`]) : published)
    .order('date', { ascending: false })
    .order('created_at', { ascending: false })
    .limit(MAX_ROWS)
    .abortSignal(AbortSignal.timeout(FETCH_TIMEOUT_MS))
  if (error) throw error
  return data ?? []
}

function readCache(version: string, exact: boolean) {
  const key = storageKeyOf(exact)
  const cache = caches.get(key) ?? readStored(key)
  if (cache?.version !== version || !Array.isArray(cache.rows)) return undefined
  // A record dated in the future predates a clock change, and would stay fresh for too long.
  if (!Number.isFinite(cache.savedAt) || cache.savedAt > Date.now()) return undefined
  caches.set(key, cache)
  return { entries: selectChangelogEntries(cache.rows, version, { exact }), savedAt: cache.savedAt }
}

function readStored(key: string): ChangelogCache | null {
  try {
    return JSON.parse(window.localStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

function writeCache(cache: ChangelogCache, exact: boolean): void {
  caches.set(storageKeyOf(exact), cache)
  try {
    window.localStorage.setItem(storageKeyOf(exact), JSON.stringify(cache))
  } catch {
    // The in-memory copy is used until the window closes.
  }
}
