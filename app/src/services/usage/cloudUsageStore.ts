/** The signed-in user's daily cloud usage, cached per account and fetched no more often than necessary. */
import { startAge } from '../../utils/startAge'
import { createStore } from '../../utils/store'
import { type DailyUsageRow, getDailyUsageSummary } from '../account/supabaseUsageStats'
import { getStorageNamespace, namespaceOf, storageGetOwnJSON, storageSetJSON } from '../settings/storageNamespace'
import { on } from '../windowEvents'

const CACHE_KEY = 'cloud-usage-summary-v1'
const DAYS = 35
/**
 * Rows younger than this are not fetched again on focus or on a new subscription, unless new usage
 * is pending.
 */
const FRESH_MS = 5 * 60_000
/** The minimum time between automatic requests. */
const PAUSE_MS = 60_000
/**
 * As a start time, it gives an infinite age: nothing counts as fresh and no pause remains.
 */
const NEVER = Number.NEGATIVE_INFINITY

interface CloudUsageSnapshot {
  cloudSummary: DailyUsageRow[]
  /** Whether the rows were loaded or taken from the cache. */
  hasSummary: boolean
  /**
   * A failed load sets this and keeps the earlier rows; the next success clears it.
   */
  error: unknown
}

export interface CloudUsageStore {
  getSnapshot(): CloudUsageSnapshot
  subscribe(listener: () => void): () => void
  /** Whether new rows were loaded. Null if the account changed or there are no subscribers. */
  refresh(): Promise<boolean | null>
}

const EMPTY: CloudUsageSnapshot = { cloudSummary: [], hasSummary: false, error: null }

/**
 * Stands in when there is no user or the user's account is not the active one, so callers need no
 * special case.
 */
const emptyCloudUsageStore: CloudUsageStore = {
  getSnapshot: () => EMPTY,
  subscribe: () => () => {},
  refresh: async () => null,
}

/**
 * Signing out does not clear it. If the same user returns, they get the same store with its rows;
 * another user's store replaces it for good.
 */
let current: { userId: string; store: CloudUsageStore } | undefined

const isActiveAccount = (userId: string) => getStorageNamespace() === namespaceOf(userId)

/** The window's store, kept until the account changes. */
export function cloudUsageStoreFor(userId: string | null | undefined): CloudUsageStore {
  if (!userId || !isActiveAccount(userId)) return emptyCloudUsageStore
  if (current?.userId !== userId) current = { userId, store: createCloudUsageStore(userId) }
  return current.store
}

function createCloudUsageStore(userId: string): CloudUsageStore {
  const cache = readCache(userId)
  const state = createStore(cache ? { ...EMPTY, cloudSummary: cache.summary, hasSummary: true } : EMPTY)
  let sinceSuccess = startAge(cache?.fetchedAt ?? NEVER)
  // A cached fetch also counts as the last attempt. With a cache 20 seconds old, new usage waits
  // another 40 seconds.
  let sinceAttempt = sinceSuccess
  let request: { abort: AbortController; result: Promise<boolean | null> } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** There has been new usage since the last request started. */
  let refetchPending = false
  let listeners = 0
  let stopFollowing = () => {}

  // A replaced store stays inactive even if its user signs in again, because that user then gets a
  // new store.
  const isCurrent = () => current?.store === store && isActiveAccount(userId)

  function cancelTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  // Every trigger comes through here. `force` skips the freshness check and the pause, but still
  // joins a running request and still needs an active account and a subscriber.
  async function load(force = false): Promise<boolean | null> {
    if (!isCurrent() || listeners === 0) return null
    if (request) return request.result
    if (!force && !refetchPending && sinceSuccess() < FRESH_MS) return true
    const pause = PAUSE_MS - sinceAttempt()
    cancelTimer()
    // With usage 9 seconds after the last attempt, the timer is set for 51 seconds. Further usage
    // replaces the timer with one for the same moment, so a burst ends in one request.
    if (!force && pause > 0) {
      if (refetchPending) timer = setTimeout(() => load(), pause)
      return false
    }

    // Cleared before the request starts, so that usage reported while it runs sets it again and is
    // not lost.
    refetchPending = false
    sinceAttempt = startAge()
    const abort = new AbortController()
    const result = fetchRows(abort.signal).finally(() => {
      // An abandoned request may settle after a newer one has started, and must not clear that
      // one.
      if (request?.abort !== abort) return
      request = undefined
      // The pause counts from the start of the request: if it took 5 seconds, the follow-up waits
      // 55.
      if (refetchPending) void load()
    })
    request = { abort, result }
    return result
  }

  async function fetchRows(signal: AbortSignal): Promise<boolean | null> {
    // A rejected call is given the shape of a reported error, so both take the same path below.
    const { summary, error } = await getDailyUsageSummary(DAYS, { userId, signal }).catch((error) => ({
      summary: null,
      error,
    }))
    // Must come before the cache is written, since the write goes to whichever account is active
    // now.
    if (signal.aborted || !isCurrent()) return null
    if (error || !summary) {
      console.error('Failed to load cloud usage summary', error)
      state.set({ error })
      return false
    }
    sinceSuccess = startAge()
    // Wall-clock time, because the age has to be worked out again after a restart.
    writeCache({ userId, summary, fetchedAt: Date.now() })
    state.set({ cloudSummary: summary, hasSummary: true, error: null })
    return true
  }

  function followWindow(): () => void {
    const loadIfStale = () => void load()
    const subscriptions = [
      on(['usage-stats-updated', 'cloud-usage-refresh'], () => {
        refetchPending = true
        void load()
      }),
      on('storage-namespace-changed', abandonRequest),
    ]
    window.addEventListener('focus', loadIfStale)
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      window.removeEventListener('focus', loadIfStale)
      cancelTimer()
    }
  }

  /** Called after an account switch. If the user returns, the store may fetch immediately. */
  function abandonRequest(): void {
    // The event also comes when the user returns to this account; then there is nothing to
    // abandon.
    if (isCurrent()) return
    cancelTimer()
    request?.abort.abort()
    request = undefined
    sinceAttempt = startAge(NEVER)
  }

  const store: CloudUsageStore = {
    getSnapshot: () => (isCurrent() ? state.get() : EMPTY),
    subscribe(listener) {
      const unsubscribe = state.subscribe(listener)
      // The count must rise before `load` runs, which does nothing without listeners.
      if (++listeners === 1) stopFollowing = followWindow()
      void load()
      return () => {
        unsubscribe()
        if (--listeners === 0) stopFollowing()
      }
    },
    refresh: () => load(true),
  }
  return store
}

interface Cache {
  userId: string
  summary: DailyUsageRow[]
  fetchedAt: number
}

function readCache(userId: string): Cache | undefined {
  try {
    const cache = storageGetOwnJSON(CACHE_KEY) as Cache | null
    const isUsable = cache?.userId === userId && Array.isArray(cache.summary) && Number.isFinite(cache.fetchedAt)
    // A fetch time in the future would give a negative age, and the rows would pass as fresh until
    // the clock caught up.
    return isUsable && cache.fetchedAt <= Date.now() ? cache : undefined
  } catch (error) {
    console.warn('Unable to read cached cloud usage', error)
    return undefined
  }
}

function writeCache(cache: Cache): void {
  // A failed write is only logged, so the loaded rows still reach the subscribers.
  try {
    storageSetJSON(CACHE_KEY, cache)
  } catch (error) {
    console.warn('Unable to cache cloud usage', error)
  }
}
