/**
 * Owns the speech worker. A worker holds one configuration, a model with a glossary, for its whole life. Another
 * configuration needs a new worker, which starts only after the old one has exited, so that two sets of weights never exist
 * at once. So whatever begins while something else runs gets that one's configuration, and a changed glossary is loaded once
 * nothing runs.
 */
import { createError, errorMessage } from '../../shared/errors'
import type { LocalAsrLoad } from '../../shared/localAsr'
import { normalizeLocalGlossary } from '../../shared/localAsrGlossary'
import { withLimit } from '../../utils/withLimit'
import { createIdleTimer } from '../workers/idleTimer'
import { startWorker, type WorkerProcess } from '../workers/workerProcess'
import { getAsrThreadCount } from './hardwareCheck'
import type { LocalAsrProtocol } from './localAsrProtocol'
import { type LocalModel, requireModel } from './localModelCatalog'
import { getModelDir, getModelFilePaths, isModelInstalled } from './localModelStore'

export type SpeechWorker = WorkerProcess<LocalAsrProtocol>

export interface Configuration {
  model: LocalModel
  terms: string[]
  key: string
}

interface Load {
  key: string
  done: Promise<{ worker: SpeechWorker; answer: LocalAsrLoad }>
}

const STOPPED = 'Local ASR worker stopped.'
export const IN_USE = 'Another glossary is in use.'
const EXIT_WAIT_MS = 5000

export function configurationFor(modelId: string | undefined, glossaryTerms: unknown): Configuration {
  const model = requireModel(modelId)
  if (!isModelInstalled(model)) {
    // Only the message reaches a page, which recognises this failure by the words "not installed".
    throw createError('local-model-missing', 'The local model is not installed. Download it in Service Modes.')
  }
  const terms = normalizeLocalGlossary(glossaryTerms)
  return { model, terms, key: JSON.stringify([model.id, terms]) }
}

export function createLoadedRecognizer(listeners: {
  onEvent: (event: LocalAsrProtocol['events']) => void
  /** The worker crashed or was unloaded, and its streams went with it. */
  onLost: () => void
}) {
  let worker: SpeechWorker | undefined
  let current: Load | undefined
  /** Resolves when all earlier workers have exited. Once it has failed, no further model is loaded in this run. */
  let retirement: Promise<unknown> = Promise.resolve()
  /** Incremented by every unload, so that a load which began before it does not start a new worker. */
  let generation = 0
  /** One for each running operation. All have the same configuration. */
  const reservations = new Set<{ configuration: Configuration }>()

  const idleTimer = createIdleTimer(() => {
    if (reservations.size) return idleTimer.restart()
    console.info('[localAsr] unloading idle model')
    void unload()
  })

  const isOtherInUse = ({ key }: Configuration) => [...reservations].some((other) => other.configuration.key !== key)

  /** Returns the configuration to load, which is another one than wanted while that is in use. */
  function reserve(wanted: Configuration): { configuration: Configuration; release: () => void } {
    const [running] = reservations
    const reservation = { configuration: running?.configuration ?? wanted }
    reservations.add(reservation)
    return { ...reservation, release: () => void reservations.delete(reservation) }
  }

  /** Callers with the same configuration share one load. Fails with `IN_USE` while another one is reserved. */
  async function load(configuration: Configuration): Load['done'] {
    const startedIn = generation
    if (isOtherInUse(configuration)) throw new Error(IN_USE)
    idleTimer.restart()
    while (current && current.key !== configuration.key) {
      const other = current
      await other.done.catch(() => {})
      if (startedIn !== generation) throw new Error(STOPPED)
      // Check again before dropping the other load: an operation may have reserved it during the wait.
      if (isOtherInUse(configuration)) throw new Error(IN_USE)
      if (current === other) current = undefined
    }
    if (!current) {
      const started = { key: configuration.key, done: loadInNewWorker(configuration) }
      current = started
      started.done.catch(() => {
        if (current === started) current = undefined
      })
    }
    return current.done
  }

  async function loadInNewWorker({ model, terms }: Configuration): Load['done'] {
    const startedIn = generation
    await retireWorker()
    if (startedIn !== generation) throw new Error(STOPPED)
    const started = startWorker<LocalAsrProtocol>({
      script: 'localAsrWorker',
      serviceName: 'Vudedir Local ASR',
      stoppedMessage: STOPPED,
      onEvent: listeners.onEvent,
      onCrash(exitCode) {
        console.warn('[localAsr] worker exited', { exitCode })
        worker = undefined
        forgetLoad()
      },
    })
    worker = started
    const answer = await started.request('load', {
      modelDir: getModelDir(model),
      modelFiles: getModelFilePaths(model),
      threads: getAsrThreadCount(),
      glossaryTerms: terms,
    })
    console.info('[localAsr] model loaded', { modelId: model.id, ...answer })
    return { worker: started, answer }
  }

  function retireWorker(): Promise<unknown> {
    if (!worker) return retirement
    const exited = withLimit('The exit', EXIT_WAIT_MS, worker.stop()).catch(() => {
      throw new Error('Local ASR worker did not stop.')
    })
    worker = undefined
    retirement = Promise.all([retirement, exited])
    return retirement
  }

  function forgetLoad(): void {
    current = undefined
    listeners.onLost()
  }

  function unload(): Promise<unknown> | undefined {
    idleTimer.stop()
    generation++
    forgetLoad()
    if (!worker) return undefined
    return retireWorker().catch((error) => {
      console.warn('[localAsr] worker unload failed', { message: errorMessage(error) })
    })
  }

  return {
    reserve,
    load,
    unload,
    /** Whether a load of this configuration is done or under way. */
    isWarm: ({ key }: Configuration) => current?.key === key,
    noteUse: idleTimer.restart,
  }
}
