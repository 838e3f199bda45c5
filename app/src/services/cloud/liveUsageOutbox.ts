/**
 * Stores the requests that settle live sessions until the usage ledger accepts or permanently rejects them, so that
 * none is lost to a crash, restart or network failure. Holds one request per session; a finish never replaces a cancel.
 */
import type { CloudRunError } from './cloudRunClient'

export const LIVE_USAGE_OUTBOX_KEY = 'vudedir_live_usage_outbox_v1'
export const LIVE_USAGE_OUTBOX_MAX_AGE_MS = 7 * 24 * 60 * 60_000
/** A conflict with another request for the same session is retried for this long. */
const LIVE_USAGE_CONFLICT_RETRY_WINDOW_MS = 60_000

export const LIVE_USAGE_CANCEL_PATH = '/usage/live-session/cancel'

export interface LiveUsageRequest {
  path: string
  body: { liveSessionId?: string | null } & Record<string, unknown>
}

export interface LiveUsageEvent extends LiveUsageRequest {
  createdAt: number
}

type OutboxStorage = Pick<Storage, 'getItem' | 'setItem'> | undefined
/** By live session id. */
type Outbox = Map<string, LiveUsageEvent>

function read(storage: OutboxStorage): Outbox {
  try {
    const stored: unknown = JSON.parse(storage?.getItem(LIVE_USAGE_OUTBOX_KEY) ?? '{}')
    return new Map(Array.isArray(stored) ? [] : Object.entries(Object(stored)))
  } catch {
    return new Map()
  }
}

function write(storage: OutboxStorage, outbox: Outbox): void {
  try {
    storage?.setItem(LIVE_USAGE_OUTBOX_KEY, JSON.stringify(Object.fromEntries(outbox)))
  } catch {
    // A full storage must not stop the request from being sent.
  }
}

const sessionIdOf = ({ body }: LiveUsageRequest) => String(body.liveSessionId ?? '').trim()

/** Oldest first. Expired and corrupt events are removed. */
export function listPendingLiveUsageEvents(storage: OutboxStorage, now = Date.now()): LiveUsageEvent[] {
  const outbox = read(storage)
  const valid = [...outbox].filter(
    ([id, event]) =>
      id &&
      event?.path &&
      event.body?.liveSessionId === id &&
      Number.isFinite(event.createdAt) &&
      now - event.createdAt <= LIVE_USAGE_OUTBOX_MAX_AGE_MS,
  )
  if (valid.length < outbox.size) write(storage, new Map(valid))
  return valid.map(([, event]) => event).sort((one, other) => one.createdAt - other.createdAt)
}

/** Returns the event now stored for the session, or null if the request has no session id. */
export function enqueueLiveUsageEvent(
  storage: OutboxStorage,
  request: LiveUsageRequest,
  now = Date.now(),
): LiveUsageEvent | null {
  const liveSessionId = sessionIdOf(request)
  if (!liveSessionId || !request.path) return null
  const outbox = read(storage)
  const waiting = outbox.get(liveSessionId)
  if (waiting?.path === LIVE_USAGE_CANCEL_PATH && request.path !== LIVE_USAGE_CANCEL_PATH) return waiting
  const event = { path: request.path, body: { ...request.body, liveSessionId }, createdAt: now }
  write(storage, outbox.set(liveSessionId, event))
  return event
}

/** Does not remove a newer request for the same session. */
export function removePendingLiveUsageEvent(storage: OutboxStorage, event: LiveUsageEvent): void {
  const outbox = read(storage)
  const liveSessionId = sessionIdOf(event)
  const waiting = outbox.get(liveSessionId)
  if (waiting?.path !== event.path || waiting.createdAt !== event.createdAt) return
  outbox.delete(liveSessionId)
  write(storage, outbox)
}

/** Whether the rejection is permanent, so that a retry is pointless. */
export function shouldDiscardRejectedLiveUsageEvent(
  { createdAt }: Pick<LiveUsageEvent, 'createdAt'>,
  { status, code }: Pick<CloudRunError, 'status' | 'code'>,
  now = Date.now(),
): boolean {
  // This error is raised locally, so the ledger never saw the request.
  if (code === 'cloud-run-url-missing') return false
  if (status === 409) return now - createdAt > LIVE_USAGE_CONFLICT_RETRY_WINDOW_MS
  return status === 400 || status === 404
}
