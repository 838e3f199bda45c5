/**
 * Every use of the on-device text model. One worker holds one model, and jobs and warm-ups take turns on it in the order in
 * which they came. The log gets times and counts, never a request or an answer.
 */
import { createError } from '../../shared/errors'
import type { LocalLlmModel, LocalLlmRequest, LocalLlmResult, LocalLlmScope } from '../../shared/localLlm'
import { createTurns } from '../../utils/inTurn'
import { threadsUpTo } from '../modelDownload/catalogOverride'
import { pauseBackgroundWork } from '../workers/backgroundWork'
import { createIdleTimer } from '../workers/idleTimer'
import { startWorker, type WorkerProcess } from '../workers/workerProcess'
import { getActiveLocalLlmId } from './localLlmPreferences'
import type { LoadPhases, LocalLlmProtocol } from './localLlmProtocol'
import { requireLlm, verifyInstalledLlm } from './localLlmStore'

type TextWorker = WorkerProcess<LocalLlmProtocol>

interface JobOptions {
  scope?: LocalLlmScope
  signal?: AbortSignal
  /** Ties the job's log line to a recording. */
  runId?: string | null
}

const CANCELLED = 'cancelled'
const MAX_THREADS = 8

const turns = createTurns()
const idleTimer = createIdleTimer(() => void unloadLocalLlm())
let worker: TextWorker | undefined
let loadedId: string | undefined
/** The scope of the job whose turn it is. A warm-up has none. */
let activeScope: LocalLlmScope | undefined
/** Incremented by every unload. Work from an earlier lifecycle is cancelled. */
let lifecycle = 0
/** Incremented by every cancel of Local Ask, which makes its earlier jobs stale. */
let generation = 0
let lastJobId = 0

export const isLogId = (id: unknown): id is string => typeof id === 'string' && /^[\w-]{1,100}$/.test(id)

/** A job of Local Ask supersedes the one before it. A dictation's job ends early only by its signal or by an unload. */
export function runLocalLlm(
  request: LocalLlmRequest,
  onToken?: ((text: string) => void) | null,
  modelId?: string | null,
  { scope = 'actions', signal, runId }: JobOptions = {},
): Promise<LocalLlmResult> {
  const submittedAt = performance.now()
  if (scope === 'actions') cancelLocalLlm()
  const job = {
    jobId: ++lastJobId,
    modelId: modelId || getActiveLocalLlmId(),
    scope,
    runId: isLogId(runId) ? runId : null,
  }
  const submitted = { lifecycle, generation }
  const isStale = () =>
    submitted.lifecycle !== lifecycle || (scope === 'actions' && submitted.generation !== generation)
  const isCancelled = () => isStale() || signal?.aborted === true
  function throwIfCancelled(): void {
    if (isStale()) throw createError(CANCELLED)
    signal?.throwIfAborted()
  }

  return turns.inTurn(async () => {
    throwIfCancelled()
    const model = requireLlm(job.modelId)
    const turnAt = performance.now()
    const queued = { ...job, queueMs: turnAt - submittedAt }
    let report: object = { ...queued, outcome: 'failed' }
    const cancelRun = () => worker?.post({ type: 'cancel' })
    signal?.addEventListener('abort', cancelRun)
    activeScope = scope
    idleTimer.stop()
    const resumeRecordings = pauseBackgroundWork()
    try {
      const { ready, phases, ...preparation } = await prepare(model, throwIfCancelled)
      report = { ...report, ...phases, ...preparation }
      const sentAt = performance.now()
      const result = await ready.request('run', { request }, ({ text }) => {
        if (!isCancelled()) onToken?.(text)
      })
      throwIfCancelled()
      const spans = { workerRoundTripMs: performance.now() - sentAt, totalMs: performance.now() - submittedAt }
      const timing = { ...queued, ...phases, ...preparation, ...result.timing, ...spans }
      report = { ...timing, outcome: 'completed' }
      return { ...result, timing }
    } catch (error) {
      if (isCancelled()) report = { ...report, outcome: 'cancelled' }
      // Replaces the runtime's own message for an aborted generation.
      throwIfCancelled()
      throw error
    } finally {
      const now = performance.now()
      console.info(
        '[LOCAL_LLM_TIMING]',
        JSON.stringify({ ...report, serviceMs: now - turnAt, totalMs: now - submittedAt }),
      )
      signal?.removeEventListener('abort', cancelRun)
      activeScope = undefined
      resumeRecordings()
      if (worker) idleTimer.restart()
    }
  })
}

/**
 * Loads the model and lets it read the instruction while the user is still speaking. Never fails: the real request repeats a
 * failed load and reports the error then.
 */
export function preloadLocalLlm(instruction?: string | null, modelId?: string | null): Promise<boolean> {
  const id = modelId || getActiveLocalLlmId()
  const submittedIn = lifecycle
  function throwIfUnloaded(): void {
    if (submittedIn !== lifecycle) throw createError(CANCELLED)
  }

  return turns.inTurn(async () => {
    const startedAt = performance.now()
    try {
      throwIfUnloaded()
      idleTimer.stop()
      const { ready, coldStart, phases } = await prepare(requireLlm(id), throwIfUnloaded)
      const primed = instruction?.trim() ? await ready.request('prime', { system: instruction }) : { primeMs: null }
      const totalMs = Math.round(performance.now() - startedAt)
      console.info(
        '[LOCAL_LLM_TIMING] preload',
        JSON.stringify({ modelId: id, coldStart, ...phases, ...primed, totalMs }),
      )
      return true
    } catch {
      return false
    } finally {
      if (worker) idleTimer.restart()
    }
  })
}

/** Verifies the model's file and has a worker load it, unless one holds it already. */
async function prepare(model: LocalLlmModel, throwIfCancelled: () => void) {
  const startedAt = performance.now()
  const modelPath = await verifyInstalledLlm(model)
  const verifiedAt = performance.now()
  throwIfCancelled()

  if (loadedId && loadedId !== model.id) void stopWorker()
  const coldStart = !loadedId
  const ready = ensureWorker()
  let phases: LoadPhases = {}
  if (coldStart) {
    const disableThinking = model.disableThinking === true
    phases = await ready.request('load', { modelPath, disableThinking, threads: threadsUpTo(MAX_THREADS) })
    if (worker === ready) loadedId = model.id
  }
  throwIfCancelled()
  return { ready, phases, coldStart, verifyMs: verifiedAt - startedAt, loadMs: performance.now() - verifiedAt }
}

function ensureWorker(): TextWorker {
  worker ??= startWorker<LocalLlmProtocol>({
    script: 'localLlmWorker',
    serviceName: 'Vudedir Local Text Actions',
    stoppedMessage: CANCELLED,
    onCrash(exitCode) {
      console.warn('[localLlm] worker exited', { exitCode })
      void unloadLocalLlm()
    },
  })
  return worker
}

function stopWorker(): Promise<void> | undefined {
  const exited = worker?.stop()
  idleTimer.stop()
  worker = undefined
  loadedId = undefined
  return exited
}

/** Cancels Local Ask's work only. */
export function cancelLocalLlm(): void {
  generation++
  if (activeScope === 'actions') worker?.post({ type: 'cancel' })
  if (worker && turns.isIdle()) idleTimer.restart()
}

/** Cancels all running and queued jobs. Returns a promise of the worker's exit, or undefined when none is running. */
export function unloadLocalLlm(): Promise<void> | undefined {
  lifecycle++
  return stopWorker()
}

/** Frees the memory without cancelling anybody's work. */
export function unloadLocalLlmIfIdle(): void {
  if (turns.isIdle()) void unloadLocalLlm()
}
