/**
 * Soniox, the live provider of Cloud mode. Each recording has a run of its own, and a run that the user has stopped finishes
 * while the next one is already recorded.
 */
import { createError } from '../../../shared/errors'
import type {
  LiveAudioEndContext,
  LivePcmChunk,
  LiveResult,
  LiveSessionOptions,
} from '../../../shared/liveTranscription'
import { SonioxRun } from './sonioxRun'

const MAX_KEPT_RUNS = 8

/** Receives the microphone's audio. */
let activeRun: SonioxRun | undefined
/** Those whose results nobody has taken yet, the oldest first. */
const runsById = new Map<string, SonioxRun>()

/** An id that is not kept finds nothing, so that late audio of one recording never reaches another. */
const findRun = (runId?: string) => (runId ? runsById.get(runId) : activeRun)

function forgetRun(run: SonioxRun): void {
  if (runsById.get(run.runId) === run) runsById.delete(run.runId)
  if (activeRun === run) activeRun = undefined
}

/** Ends a run that is still recording; a stopped one goes on. */
export function startSonioxLiveSession(options: LiveSessionOptions = {}): void {
  cancelSonioxLiveSession({ keepStopped: true })
  for (const run of runsById.values()) {
    if (runsById.size < MAX_KEPT_RUNS) break
    if (run.isSettled) forgetRun(run)
  }
  activeRun = new SonioxRun(options)
  runsById.set(activeRun.runId, activeRun)
  // Nobody may ever ask for the result.
  activeRun.awaitResult().catch(() => {})
}

export const pushSonioxLivePcmChunk = (chunk: LivePcmChunk, runId?: string): void => findRun(runId)?.pushChunk(chunk)

export const markSonioxLiveSessionStopped = (runId: string): void => findRun(runId)?.markStopped()

export const signalSonioxLiveAudioEnd = (context: LiveAudioEndContext = {}): void =>
  findRun(context.runId)?.signalAudioEnd(context)

export async function awaitSonioxLiveResult({ runId }: { runId?: string } = {}): Promise<LiveResult> {
  const run = findRun(runId)
  if (!run) throw createError('soniox-live-not-started', 'Soniox live session was not started.')
  return run.awaitResult().finally(() => forgetRun(run))
}

/** With a run id that run alone, else all; with `keepStopped` only the one that is still recording. */
export function cancelSonioxLiveSession({
  keepStopped = false,
  runId,
}: {
  keepStopped?: boolean
  runId?: string
} = {}) {
  if (runId) {
    cancelRun(runsById.get(runId))
    return
  }
  if (!keepStopped) for (const run of runsById.values()) cancelRun(run)
  else if (!activeRun?.isStopping) cancelRun(activeRun)
  activeRun = undefined
}

function cancelRun(run: SonioxRun | undefined): void {
  if (!run) return
  forgetRun(run)
  run.cancel()
}
