/**
 * The entry to live transcription. It routes each recording to its provider by run id, so that a stopped recording can
 * finish while the next one is being spoken.
 */
import { createError } from '../../shared/errors'
import type {
  LiveAudioEndContext,
  LivePcmChunk,
  LiveProviderClient,
  LiveProviderId,
  LiveResult,
  LiveRun,
  LiveSessionOptions,
} from '../../shared/liveTranscription'
import { assertCloudProviderMode } from '../providers'
import { cloudLiveClients } from './cloudLiveClients'
import { createLiveConnectGuard, type LiveConnectGuard } from './liveConnectGuard'

/** Local mode registers its own client, because it depends on the services and cannot be imported here. */
export const liveProviders: { [Id in LiveProviderId]?: LiveProviderClient } = { ...cloudLiveClients }

/** The providers whose runs report when their socket opens. */
const CONNECT_GUARDED_PROVIDERS: ReadonlySet<LiveProviderId> = new Set([
  'deepgram',
  'soniox',
  'gladia',
  'aws',
  'gemini',
])

const MAX_KEPT_RECORDINGS = 8

interface Recording {
  provider: LiveProviderId
  run: LiveRun
  guard?: LiveConnectGuard
  /** The user has pressed stop, but the last audio may not have arrived yet. */
  isStopped: boolean
}

/** By run id, oldest first. A recording stays until its result has been collected or it is cancelled. */
const recordings = new Map<string, Recording>()

/** Throws outside Cloud mode, except for Local mode's own provider. Cancels a recording that has not been stopped. */
export function startLiveTranscriptionSession(
  provider: LiveProviderId,
  options: LiveSessionOptions & { runId: string },
): void {
  if (provider !== 'local') assertCloudProviderMode('Live transcription')
  cancelLiveTranscriptionSession({ keepStopped: true })
  forgetUncollected()

  const startRun = liveProviders[provider]
  if (!startRun) return
  const guard = CONNECT_GUARDED_PROVIDERS.has(provider) ? createLiveConnectGuard() : undefined
  const run = startRun(guard ? watchOpening(options, guard) : options)
  // The result may never be collected.
  run.awaitResult().catch(() => {})
  recordings.set(options.runId, { provider, run, guard, isStopped: false })
}

/** Makes room by dropping the oldest finished recordings that nobody has asked for. */
function forgetUncollected(): void {
  for (const [runId, { run }] of recordings) {
    if (recordings.size < MAX_KEPT_RECORDINGS) return
    if (run.isSettled) recordings.delete(runId)
  }
}

const watchOpening = (options: LiveSessionOptions, guard: LiveConnectGuard): LiveSessionOptions => ({
  ...options,
  onTimingEvent(name, payload) {
    if (name === 'LIVE_SOCKET_OPEN') guard.markOpen()
    options.onTimingEvent?.(name, payload)
  },
})

export function pushLiveTranscriptionPcmChunk(chunk: LivePcmChunk, runId: string): void {
  const recording = recordings.get(runId)
  recording?.guard?.trackChunk(chunk)
  recording?.run.pushChunk(chunk)
}

/** After this call, starting the next recording does not cancel this one. */
export function markLiveTranscriptionStopped(runId: string): void {
  const recording = recordings.get(runId)
  if (recording) recording.isStopped = true
}

export function signalLiveTranscriptionAudioEnd(context: LiveAudioEndContext & { runId: string }): void {
  recordings.get(context.runId)?.run.signalAudioEnd(context)
}

export async function awaitLiveTranscriptionResult({ runId }: { runId: string }): Promise<LiveResult> {
  const recording = recordings.get(runId)
  if (!recording) {
    throw recordings.size > 0
      ? createError('live-session-not-found', 'The live session of this recording is no longer available.')
      : new Error('Live transcription session was not started.')
  }
  try {
    return await resultOf(runId, recording)
  } finally {
    recordings.delete(runId)
  }
}

/** Rejects if the socket opened too late to cover the recording, which is then transcribed from the saved audio. */
async function resultOf(runId: string, { provider, run, guard }: Recording): Promise<LiveResult> {
  const result = run.awaitResult()
  if (!guard) return result
  const error = await guard.checkAfterStop(result)
  if (!error) return result

  const failure = { provider, bytesBeforeOpen: guard.getBytesBeforeOpen() }
  console.warn('[LIVE renderer] live transcription unusable; the recording goes to batch instead', {
    ...failure,
    code: error.code,
  })
  window.desktopAPI?.logLiveTiming?.('LIVE_CONNECT_GUARD_FAILED', { ...failure, runId, reason: error.code })
  run.cancel()
  throw error
}

/** Cancels the recording with that run id, or else all of them; `keepStopped` spares those that the user has stopped. */
export function cancelLiveTranscriptionSession({
  keepStopped = false,
  runId,
}: {
  keepStopped?: boolean
  runId?: string
} = {}): void {
  for (const [id, { run, isStopped }] of recordings) {
    if (runId ? id !== runId : keepStopped && isStopped) continue
    recordings.delete(id)
    run.cancel()
  }
}
