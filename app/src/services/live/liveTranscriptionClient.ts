/**
 * The one way to live transcription. It hands each recording to its provider and keeps recordings apart by their run ids: a
 * stopped one can still be finishing while the next one is spoken.
 */

import { createError } from '../../shared/errors'
import type {
  LiveAudioEndContext,
  LivePcmChunk,
  LiveProviderClient,
  LiveProviderId,
  LiveResult,
  LiveSessionOptions,
} from '../../shared/liveTranscription'
import { assertCloudProviderMode } from '../providers'
import { cloudLiveClients } from './cloudLiveClients'
import { createLiveConnectGuard, type LiveConnectGuard } from './liveConnectGuard'

/** Local mode adds its own client, which builds on the services and so is unknown here. */
export const liveProviders: { [Id in LiveProviderId]?: LiveProviderClient } = { ...cloudLiveClients }

/** Their runs report the opening of their socket. */
const CONNECT_GUARDED_PROVIDERS: ReadonlySet<LiveProviderId> = new Set([
  'deepgram',
  'soniox',
  'gladia',
  'aws',
  'gemini',
])

interface Recording {
  provider: LiveProviderId
  runId?: string
  guard?: LiveConnectGuard
  /** The user has pressed stop; the last audio may still be on its way. */
  isStopped: boolean
  /** Nothing more is handed to it, since its result is taken. */
  isOver: boolean
}

/** The newest one: what names no recording belongs to it. */
let current: Recording | undefined
/** By run id, those whose provider keeps stopped runs. They stay until their results are there. */
const routed = new Map<string | undefined, Recording>()

/** The recording that something is meant for. Late audio of one recording never reaches the next. */
function find(runId?: string): Recording | undefined {
  const recording = routed.get(runId)
  if (recording) return recording
  const isOutdated = runId && current?.runId && runId !== current.runId
  return isOutdated || current?.isOver ? undefined : current
}

/** Throws outside Cloud mode, except for Local mode's own provider. A recording that is not stopped yet is cancelled. */
export function startLiveTranscriptionSession(provider: LiveProviderId, options: LiveSessionOptions = {}): void {
  if (provider !== 'local') assertCloudProviderMode('Live transcription')
  cancelLiveTranscriptionSession({ keepStopped: true })

  const { runId } = options
  const client = liveProviders[provider]
  const guard = CONNECT_GUARDED_PROVIDERS.has(provider) ? createLiveConnectGuard() : undefined
  current = { provider, runId, guard, isStopped: false, isOver: false }
  if (runId && client?.markStopped) routed.set(runId, current)
  client?.start(guard ? watchOpening(options, guard) : options)
}

const watchOpening = (options: LiveSessionOptions, guard: LiveConnectGuard): LiveSessionOptions => ({
  ...options,
  onTimingEvent(name, payload) {
    if (name === 'LIVE_SOCKET_OPEN') guard.markOpen()
    options.onTimingEvent?.(name, payload)
  },
})

export function pushLiveTranscriptionPcmChunk(chunk: LivePcmChunk, runId?: string): void {
  const recording = find(runId)
  if (!recording) return
  recording.guard?.trackChunk(chunk)
  liveProviders[recording.provider]?.pushPcmChunk(chunk, recording.runId)
}

/** From now on the recording outlives the start of the next one, if its provider keeps stopped runs. */
export function markLiveTranscriptionStopped(runId: string): void {
  const recording = routed.get(runId)
  if (!recording) return
  recording.isStopped = true
  liveProviders[recording.provider]?.markStopped?.(runId)
}

export function signalLiveTranscriptionAudioEnd(context: LiveAudioEndContext = {}): void {
  const recording = find(context.runId)
  if (recording) liveProviders[recording.provider]?.signalAudioEnd(context)
}

/** Without a run id the result of the newest recording. */
export async function awaitLiveTranscriptionResult({ runId }: { runId?: string } = {}): Promise<LiveResult> {
  const recording = find(runId)
  if (!recording && current && !current.isOver) {
    throw createError('live-session-not-found', 'The live session of this recording is no longer available.')
  }
  const client = recording && liveProviders[recording.provider]
  if (!client) throw new Error('Live transcription session was not started.')

  const isRouted = routed.get(recording.runId) === recording
  if (isRouted && current === recording) current = undefined
  // Local results are asked for before the last audio is there.
  if (!isRouted && recording.provider !== 'local') recording.isOver = true
  try {
    return await resultOf(recording, client, isRouted)
  } finally {
    recording.isOver = true
    if (routed.get(recording.runId) === recording) routed.delete(recording.runId)
  }
}

/** Fails when the connection came too late for the whole recording, which is then better transcribed anew. */
async function resultOf(recording: Recording, client: LiveProviderClient, isRouted: boolean): Promise<LiveResult> {
  const { provider, runId, guard } = recording
  const result = client.awaitResult({ runId })
  if (!guard) return result
  // It may fail while the guard decides, or after it has.
  result.catch(() => {})
  const error = await guard.checkAfterStop(result)
  if (!error) return result

  const failure = { provider, bytesBeforeOpen: guard.getBytesBeforeOpen() }
  console.warn('[LIVE renderer] live transcription unusable; the recording goes to batch instead', {
    ...failure,
    code: error.code,
  })
  window.desktopAPI?.logLiveTiming?.('LIVE_CONNECT_GUARD_FAILED', { ...failure, runId, reason: error.code })
  // A newer recording has already ended a run that its provider does not keep.
  if (isRouted || current === recording) client.cancel({ runId })
  throw error
}

/** With a run id that recording alone, else all; with `keepStopped` only the one that is still spoken. */
export function cancelLiveTranscriptionSession({
  keepStopped = false,
  runId,
}: {
  keepStopped?: boolean
  runId?: string
} = {}): void {
  const recording = routed.get(runId)
  if (recording) {
    routed.delete(runId)
    if (current === recording) current = undefined
    liveProviders[recording.provider]?.cancel({ runId })
    return
  }
  if (runId && runId !== current?.runId) return

  // Beside the newest recording there are only stopped ones.
  const sparesStopped = keepStopped || Boolean(runId)
  for (const client of Object.values(liveProviders)) client.cancel({ keepStopped: sparesStopped })
  for (const [id, { isStopped }] of routed) if (!sparesStopped || !isStopped) routed.delete(id)
  current = undefined
}
