/** Takes the queued files one at a time, in page order, from the History check to their History entry. */
import { errorCode } from '../../shared/errors'
import { failureDetails, failureKind } from '../failureKind'
import type { FileRun } from '../settings/fileTranscriptionSettings'
import { type FileJob, LOCAL_JOB_PREFIX, throwIfCancelled } from './fileJob'
import { measuredSpeed, type TimedPart } from './progressEstimate'
import type { FileQueueDeps } from './queueDeps'
import { doneWith, type FileError, type FileQueueItem, type FileRoute, NO_PROGRESS } from './queueItem'
import type { QueueList } from './queueList'

/** What the page has chosen for the files that start from now on. */
export interface QueueChoices {
  targetLanguage: string
  verbatim: boolean
}

interface Run {
  /** As it was when the run began. */
  item: FileQueueItem
  route: FileRoute
  controller: AbortController
  job?: FileJob
  /** Its account is gone: nothing of the run may be saved any more. */
  isDiscarded?: boolean
}

const FILE_ERRORS = new Map<string | undefined, FileError>([
  ['file-empty', 'emptyFile'],
  ['file-missing', 'missing'],
  ['file-too-large', 'tooLarge'],
  ['file-too-long', 'over3Hours'],
  ['file-unreadable', 'unreadable'],
  ['file-without-speech', 'silent'],
  // OpenAI's. For a dictation, the same failure leads to the microphone's settings.
  ['audio_too_short', 'silent'],
])

function explain(error: unknown): Pick<FileQueueItem, 'error' | 'errorDetails'> {
  const fileError = FILE_ERRORS.get(errorCode(error))
  return fileError
    ? { error: fileError, errorDetails: '' }
    : { error: failureKind(error), errorDetails: failureDetails(error) }
}

/** A job stays on its route. Text made on the device would otherwise be sent as context, and synced with the finished file. */
const mayContinue = ({ jobId }: Pick<FileRun, 'jobId'>, route: FileRoute) =>
  Boolean(jobId?.startsWith(`${LOCAL_JOB_PREFIX}-`)) === (route === 'local')

export function createQueueRunner(deps: FileQueueDeps, list: QueueList, choices: Readonly<QueueChoices>) {
  /** Set while the queue is being worked through: the route that its files were started for. */
  let startedRoute: FileRoute | undefined
  let current: Run | undefined
  /**
   * The part texts of every unfinished file on the page, of which the storage keeps only the newest ten. The decoded audio is
   * not kept: it takes 230 MB an hour.
   */
  const unfinishedRuns = new Map<string, FileRun>()

  list.subscribe(() => {
    for (const id of unfinishedRuns.keys()) {
      const item = list.find(id)
      if (!item || item.status === 'done') unfinishedRuns.delete(id)
    }
  })

  /** Shows the item from History when that holds a transcript of the same recording, route and mode. */
  async function matchHistory(item: FileQueueItem): Promise<void> {
    if (item.skipHistoryMatch) return
    const hash = await list.hashFor(item)
    const now = list.find(item.id)
    if (!hash || now?.skipHistoryMatch || (now?.status !== 'ready' && now?.status !== 'queued')) return
    const found = deps.findTranscribed(hash, { verbatim: choices.verbatim && deps.currentProvider() !== 'byok' })
    if (found) list.update(item.id, doneWith(found.text, found.timestamp, true))
  }

  const nextQueued = () => list.getItems().find(({ status }) => status === 'queued')

  async function pump(): Promise<void> {
    const isPumping = startedRoute !== undefined
    startedRoute = deps.currentProvider()
    if (isPumping) return
    try {
      for (let next = nextQueued(); next; next = nextQueued()) {
        await matchHistory(next)
        stopIfRouteChanged()
        const item = list.find(next.id)
        if (item?.status === 'queued') await runItem(item)
        list.releaseFile(next.id)
      }
    } finally {
      startedRoute = undefined
    }
  }

  async function runItem(item: FileQueueItem): Promise<void> {
    const run: Run = { item, route: deps.currentProvider(), controller: new AbortController() }
    current = run
    list.update(item.id, { error: '', errorDetails: '', startedAt: performance.now() })
    try {
      const text = run.route === 'byok' ? await runWholeFile(run) : await runInParts(run)
      await finish(run, text.trim())
    } catch (error) {
      fail(run, error)
    } finally {
      current = undefined
    }
  }

  async function runWholeFile(run: Run): Promise<string> {
    const { id } = run.item
    list.update(id, { status: 'transcribing', progress: NO_PROGRESS })
    const file = await list.getFile(run.item)
    // The call below forgets every earlier cancellation.
    throwIfStopped(run)
    return deps.transcribeByok(file, {
      targetLanguage: choices.targetLanguage,
      onProgress: (done, total) => list.update(id, { progress: { ...NO_PROGRESS, done, total } }),
    })
  }

  async function runInParts(run: Run): Promise<string> {
    const { id } = run.item
    const job = await prepare(run)
    run.job = job
    throwIfStopped(run)

    const { done: baselineDone, partSeconds } = deps.jobProgress(job)
    const timedParts: TimedPart[] = []
    let inFlight = { startedAt: 0, audioSeconds: 0 }
    function showProgress(partStartedAt: number | null): void {
      const { text, ...parts } = deps.jobProgress(job)
      const progress = { ...parts, baselineDone, partStartedAt, speed: measuredSpeed(timedParts) }
      list.update(id, { status: 'transcribing', transcript: text, progress })
    }

    showProgress(null)
    return deps.runJob(job, {
      signal: run.controller.signal,
      onChunkStart(index) {
        inFlight = { startedAt: performance.now(), audioSeconds: partSeconds[index] ?? 0 }
        showProgress(inFlight.startedAt)
      },
      onChunkDone() {
        timedParts.push({
          tookSeconds: (performance.now() - inFlight.startedAt) / 1000,
          audioSeconds: inFlight.audioSeconds,
        })
        showProgress(null)
        saveParts(run, job)
      },
    })
  }

  async function prepare(run: Run): Promise<FileJob> {
    const { item, route } = run
    list.update(item.id, { status: 'preparing' })
    const earlier = unfinishedRuns.get(item.id) ?? deps.loadRun(item.fingerprint)
    const saved = earlier && mayContinue(earlier, route) ? earlier : undefined
    const file = await list.getFile(item)
    // After a mode change the file would be planned for the other route, and that plan would replace its saved parts.
    throwIfStopped(run)
    return deps.prepareJob(file, {
      savedTexts: saved?.chunkTexts,
      savedJobId: saved?.jobId,
      savedVerbatim: saved?.verbatim,
      verbatim: choices.verbatim,
      signal: run.controller.signal,
    })
  }

  function throwIfStopped({ controller }: Run): void {
    stopIfRouteChanged()
    throwIfCancelled(controller.signal)
  }

  function saveParts({ item, isDiscarded }: Run, { jobId, texts, verbatim }: FileJob): void {
    if (isDiscarded) return
    const saved = { jobId, chunkTexts: [...texts], name: item.name, verbatim }
    if (list.find(item.id)) unfinishedRuns.set(item.id, saved)
    deps.saveRun(item.fingerprint, saved)
  }

  async function finish(run: Run, text: string): Promise<void> {
    const { item, job, route } = run
    const { id, name } = item
    const sourceHash = await list.hashFor(item)
    if (run.isDiscarded) return

    const details = {
      name,
      sourceHash,
      durationSeconds: job?.durationSeconds ?? null,
      verbatim: job?.verbatim ?? false,
    }
    const timestamp = text ? deps.saveToHistory({ ...details, text, provider: route }) : null
    // Also without text: a retry would otherwise find every part finished and send nothing.
    unfinishedRuns.delete(id)
    deps.clearRun(item.fingerprint)
    if (text) list.update(id, { ...doneWith(text, timestamp, false), expanded: true })
    else list.update(id, { status: 'failed', error: 'empty', resume: null })
  }

  function fail(run: Run, error: unknown): void {
    const { item, job, route, controller } = run
    const changes: Partial<FileQueueItem> = controller.signal.aborted
      ? { status: 'stopped', error: '' }
      : { status: 'failed', ...explain(error) }
    // A run that ends while the file is prepared leaves the parts of earlier runs, which only an own key cannot continue.
    changes.resume = route === 'byok' ? null : item.resume
    if (job) {
      saveParts(run, job)
      const { done, total, text } = deps.jobProgress(job)
      changes.resume = done < total ? { done, total } : null
      changes.transcript = text
    }
    list.update(item.id, changes)
  }

  function cancel(): void {
    current?.controller.abort()
    deps.cancelByok()
  }

  function stop(): void {
    list.moveAll('queued', 'ready')
    cancel()
  }

  /** Files that were started on the device must not be uploaded because the service mode changed meanwhile. */
  function stopIfRouteChanged(): void {
    const route = deps.currentProvider()
    if (startedRoute && startedRoute !== route) stop()
    else if (current && current.route !== route) cancel()
  }

  return {
    pump,
    matchHistory,
    cancel,
    stop,
    stopIfRouteChanged,
    runningId: () => (current?.isDiscarded ? undefined : current?.item.id),
    discard(): void {
      if (current) current.isDiscarded = true
      cancel()
    },
  }
}
