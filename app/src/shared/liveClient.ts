/** Keeps a provider's runs by their ids, so that a stopped recording finishes while the next one is being spoken. */
import type { LiveProviderClient, LiveRun, LiveSessionOptions } from './liveTranscription'

const MAX_KEPT_RUNS = 8

export interface KeptRun extends LiveRun {
  readonly runId: string
  readonly hasAudioEnded: boolean
  readonly isSettled: boolean
}

export function createLiveClient(
  createRun: (options: LiveSessionOptions) => KeptRun,
  notStarted: () => Error,
): LiveProviderClient {
  /** Receives audio that has no run id. */
  let activeRun: KeptRun | undefined
  /** The runs whose results have not been collected, oldest first. */
  const runsById = new Map<string, KeptRun>()
  const stoppedByUser = new WeakSet<KeptRun>()

  /** An unknown id matches no run, so that late audio from one recording never reaches another. */
  const find = (runId?: string) => (runId ? runsById.get(runId) : activeRun)

  function forget(run: KeptRun): void {
    if (runsById.get(run.runId) === run) runsById.delete(run.runId)
    if (activeRun === run) activeRun = undefined
  }

  function cancelRun(run: KeptRun | undefined): void {
    if (!run) return
    forget(run)
    run.cancel()
  }

  function cancelRecordingRun(): void {
    if (activeRun && !stoppedByUser.has(activeRun) && !activeRun.hasAudioEnded) cancelRun(activeRun)
    activeRun = undefined
  }

  return {
    start(options) {
      cancelRecordingRun()
      for (const run of runsById.values()) {
        if (runsById.size < MAX_KEPT_RUNS) break
        if (run.isSettled) forget(run)
      }
      activeRun = createRun(options)
      runsById.set(activeRun.runId, activeRun)
      // The result may never be collected.
      activeRun.awaitResult().catch(() => {})
    },

    pushPcmChunk: (chunk, runId) => find(runId)?.pushChunk(chunk),

    markStopped(runId) {
      const run = find(runId)
      if (run) stoppedByUser.add(run)
    },

    signalAudioEnd: (context = {}) => find(context.runId)?.signalAudioEnd(context),

    async awaitResult({ runId } = {}) {
      const run = find(runId)
      if (!run) throw notStarted()
      return run.awaitResult().finally(() => forget(run))
    },

    cancel({ keepStopped = false, runId } = {}) {
      if (runId) cancelRun(runsById.get(runId))
      else if (keepStopped) cancelRecordingRun()
      else for (const run of runsById.values()) cancelRun(run)
    },
  }
}
