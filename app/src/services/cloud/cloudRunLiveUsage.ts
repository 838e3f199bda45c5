/**
 * The usage ledger for live speech. A run reserves its session when its socket opens and settles it once, with a finish
 * or a cancel. Both are stored before sending, and removed once the ledger accepts or permanently rejects them.
 */
import { ensureSupabaseSessionHydrated } from '../account/supabaseClient'
import { assertCloudProviderMode } from '../providers'
import { getActiveCloudRunUrl, getPreferredRegion } from '../settings/cloudSettings'
import { raise } from '../windowEvents'
import {
  type CloudRunError,
  createCloudRunError,
  fieldsOf,
  isCloudRunConfigured,
  missingAddressError,
  missingAddressText,
  postToCloudRun,
  readCloudAnswer,
} from './cloudRunClient'
import {
  enqueueLiveUsageEvent,
  LIVE_USAGE_CANCEL_PATH,
  type LiveUsageRequest,
  listPendingLiveUsageEvents,
  removePendingLiveUsageEvent,
  shouldDiscardRejectedLiveUsageEvent,
} from './liveUsageOutbox'

const LIVE_USAGE_EVENT_TIMEOUT_MS = 5000

export interface RunIdentity {
  liveSessionId: string | null
  /** The provider's own id of the session; only AssemblyAI has one. */
  assemblyAiSessionId?: string | null
  provider?: string
  model?: string
  region?: string | null
}

export interface FinishedRun extends RunIdentity {
  sessionDurationSeconds: number
  audioDurationSeconds?: number | null
  wordCount?: number
  /** How the durations were measured. */
  source?: string
}

/** Not stored for a retry: a run ends if its reservation fails. */
export async function startLiveTranscriptionUsage({
  liveSessionId,
  assemblyAiSessionId = null,
  provider = 'assemblyai',
  model = 'whisper-rt',
  region = null,
}: RunIdentity): Promise<unknown> {
  assertCloudProviderMode('Managed live transcription usage')
  const body = { liveSessionId, assemblyAiSessionId, provider, model, region }
  return postLiveSessionEvent({ path: '/usage/live-session/start', body })
}

export const recordLiveTranscriptionUsage = ({
  liveSessionId,
  assemblyAiSessionId = null,
  provider = 'assemblyai',
  model = 'whisper-rt',
  sessionDurationSeconds,
  audioDurationSeconds = null,
  wordCount = 0,
  source = 'assemblyai-termination',
  region = null,
}: FinishedRun): Promise<unknown> =>
  sendDurableLiveSessionEvent({
    path: '/usage/live-session/finish',
    body: {
      liveSessionId,
      assemblyAiSessionId,
      provider,
      model,
      sessionDurationSeconds,
      audioDurationSeconds,
      wordCount,
      source,
      region,
    },
  })

/** `source` says why the run ended without a result. */
export const cancelLiveTranscriptionUsage = ({
  liveSessionId,
  source = 'client-cancel',
}: {
  liveSessionId: string | null
  source?: string
}): Promise<unknown> => sendDurableLiveSessionEvent({ path: LIVE_USAGE_CANCEL_PATH, body: { liveSessionId, source } })

async function postLiveSessionEvent({ path, body }: LiveUsageRequest, timeoutMs?: number): Promise<unknown> {
  const supabase = await ensureSupabaseSessionHydrated()
  const cloudRunUrl = await getActiveCloudRunUrl()
  if (!isCloudRunConfigured(cloudRunUrl)) throw missingAddressError(missingAddressText(await getPreferredRegion()))
  const response = await postToCloudRun(supabase, cloudRunUrl + path, body, { timeoutMs })
  const answer = fieldsOf(await readCloudAnswer(response)) as { code?: string; error?: string }
  if (!response.ok) {
    const { code, error } = answer
    throw createCloudRunError(code || error || 'LIVE_SESSION_EVENT_FAILED', {
      status: response.status,
      code: code || 'live-session-event-failed',
      details: error || null,
    })
  }
  raise('cloud-usage-refresh')
  return answer
}

/**
 * Sent in every service mode, since the usage happened in Cloud mode. On failure, `liveUsagePending` says whether it
 * was stored.
 */
async function sendDurableLiveSessionEvent(request: LiveUsageRequest): Promise<unknown> {
  const storage = window.localStorage
  const stored = enqueueLiveUsageEvent(storage, request)
  try {
    const answer = await postLiveSessionEvent(request, LIVE_USAGE_EVENT_TIMEOUT_MS)
    if (stored) removePendingLiveUsageEvent(storage, stored)
    return answer
  } catch (error) {
    throw Object.assign(error as CloudRunError, { liveUsagePending: Boolean(stored) })
  }
}

interface FlushedEvent {
  liveSessionId: string
  ok: boolean
  /** Permanently rejected. */
  discarded?: boolean
  code?: string | null
}

let flushing: Promise<FlushedEvent[]> | undefined

/** Sends the stored events, oldest first. Concurrent calls share one pass. */
export function flushPendingLiveUsageEvents(): Promise<FlushedEvent[]> {
  flushing ??= flush().finally(() => {
    flushing = undefined
  })
  return flushing
}

async function flush(): Promise<FlushedEvent[]> {
  const storage = window.localStorage
  const flushed: FlushedEvent[] = []
  for (const event of listPendingLiveUsageEvents(storage)) {
    const liveSessionId = event.body.liveSessionId as string
    try {
      await postLiveSessionEvent(event, LIVE_USAGE_EVENT_TIMEOUT_MS)
      removePendingLiveUsageEvent(storage, event)
      flushed.push({ liveSessionId, ok: true })
    } catch (reason) {
      const error = reason as CloudRunError
      const { status = null, code = null } = error
      const discarded = shouldDiscardRejectedLiveUsageEvent(event, error)
      if (discarded) {
        removePendingLiveUsageEvent(storage, event)
        const refused = { liveSessionId, path: event.path, status, code }
        console.warn('[LIVE usage] discarded terminal pending session event', refused)
      }
      flushed.push({ liveSessionId, ok: false, discarded, code })
    }
  }
  return flushed
}
