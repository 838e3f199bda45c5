/** On-device speech recognition for the rest of the main process: streaming sessions, whole recordings and the benchmark. */
import path from 'node:path'
import { errorMessage } from '../../shared/errors'
import type {
  LocalAsrBenchmark,
  LocalAsrLoad,
  LocalAsrPartial,
  LocalAsrResult,
  LocalAsrSessionError,
  LocalAsrSessionStart,
  RecognitionOptions,
} from '../../shared/localAsr'
import { backgroundTurn, pauseBackgroundWork } from '../workers/backgroundWork'
import { readBenchmarkClip } from './benchmarkClip'
import { getAsrThreadCount, interpretBenchmark } from './hardwareCheck'
import {
  type Configuration,
  configurationFor,
  createLoadedRecognizer,
  IN_USE,
  type SpeechWorker,
} from './loadedRecognizer'
import { resolveModelLanguage } from './localModelCatalog'
import { getModelDir } from './localModelStore'

interface Session {
  id: string
  release: () => void
  /** The audio that arrives while the model loads. */
  queue: Uint8Array[]
  /** Set once the worker was told to start the stream. */
  worker?: SpeechWorker
  /** Cleared when the session's end is requested, so that it cannot be ended twice. */
  start?: Promise<LocalAsrSessionStart>
}

type Options = RecognitionOptions & { modelId?: string }

const BYTES_PER_MS = 32
/** One second. A dictation waits at most this long for a recording that is being transcribed. */
const BLOCK_BYTES = 1000 * BYTES_PER_MS
/** By then a dictation's text is pasted, or its rewriting has begun, which pauses recordings itself. */
const FINISH_MS = 1000

const sessions = new Map<string, Session>()
let lastRecording = 0
const listeners = {
  partial: (_partial: LocalAsrPartial) => {},
  sessionError: (_failure: LocalAsrSessionError) => {},
}

const recognizer = createLoadedRecognizer({
  onLost: () => sessions.forEach(forget),
  onEvent(event) {
    const { sessionId } = event
    if (event.type === 'partial') return listeners.partial({ sessionId, text: event.text })
    console.warn('[localAsr] worker session error', { message: event.message })
    listeners.sessionError({ sessionId, message: event.message })
  },
})

export function setLocalAsrListeners(given: Partial<typeof listeners>): void {
  Object.assign(listeners, given)
}

/** Returns a promise of the worker's exit, or undefined when no worker is running. Never fails. */
export const unloadLocalAsr = recognizer.unload

/** While another glossary is in use, the load is left to the next dictation or recording. */
export async function ensureLocalModelLoaded(
  modelId?: string,
  glossaryTerms: readonly string[] = [],
): Promise<LocalAsrLoad | { deferred: true }> {
  try {
    return (await recognizer.load(configurationFor(modelId, glossaryTerms))).answer
  } catch (error) {
    if (errorMessage(error) === IN_USE) return { deferred: true }
    throw error
  }
}

/** The session exists before the first wait, so all audio that follows this call is kept. */
export async function startLocalAsrSession(options: Options & { sessionId: string }): Promise<LocalAsrSessionStart> {
  const wanted = configurationFor(options.modelId, options.glossaryTerms)
  if (sessions.has(options.sessionId)) throw new Error('Local transcription session was already started.')
  const { configuration, release } = recognizer.reserve(wanted)
  const resumeRecordings = pauseBackgroundWork()
  const session: Session = {
    id: options.sessionId,
    queue: [],
    release() {
      release()
      setTimeout(resumeRecordings, FINISH_MS).unref()
    },
  }
  sessions.set(session.id, session)
  session.start = beginSession(session, configuration, options.language)
  return session.start.catch((error) => {
    forget(session)
    throw error
  })
}

async function beginSession(
  session: Session,
  configuration: Configuration,
  languageCode?: string,
): Promise<LocalAsrSessionStart> {
  const sessionId = session.id
  const requestedAt = performance.now()
  const coldStart = !recognizer.isWarm(configuration)
  const { worker } = await recognizer.load(configuration)
  const modelLoadWaitMs = performance.now() - requestedAt
  if (sessions.get(sessionId) !== session) return { sessionId, cancelled: true }

  const language = resolveModelLanguage(configuration.model, languageCode)
  const queued = session.queue.splice(0)
  const queuedChunks = queued.length
  console.info('[localAsr] session started', { sessionId, model: configuration.model.id, language, queuedChunks })
  const started = worker.request('start', { sessionId, language })
  session.worker = worker
  for (const pcm of queued) worker.post({ type: 'audio', sessionId, pcm })
  await started

  const queuedAudioMs = queued.reduce((bytes, pcm) => bytes + pcm.length, 0) / BYTES_PER_MS
  const sessionStartMs = performance.now() - requestedAt
  const answer = { sessionId, sessionStartMs, modelLoadWaitMs, coldStart, queuedChunks, queuedAudioMs }
  console.info('[LOCAL_ASR_TIMING] native stream ready', answer)
  return answer
}

export function pushLocalAsrAudio(sessionId: string, pcm: Uint8Array): void {
  const session = sessions.get(sessionId)
  if (session?.worker) session.worker.post({ type: 'audio', sessionId, pcm })
  else session?.queue.push(pcm)
}

/** An end that arrives while the model still loads waits for the start, so the worker hears all of the audio. */
export async function endLocalAsrSession(sessionId: string): Promise<LocalAsrResult> {
  const session = sessions.get(sessionId)
  if (!session?.start) throw new Error('Local transcription session was not started.')
  const { start } = session
  session.start = undefined
  try {
    await start
    if (!session.worker) throw new Error('Local transcription cancelled.')
    recognizer.noteUse()
    const result = await session.worker.request('end', { sessionId })
    console.info('[localAsr] session finished', { sessionId, ...figuresOf(result), workerTailMs: result.tailMs })
    return result
  } finally {
    forget(session)
  }
}

export function cancelLocalAsrSession(sessionId: string): void {
  const session = sessions.get(sessionId)
  if (!session) return
  forget(session)
  session.worker?.post({ type: 'cancel', sessionId })
}

function forget(session: Session): void {
  session.release()
  if (sessions.get(session.id) === session) sessions.delete(session.id)
}

/** Has no time limit, because each dictation interrupts it. */
export async function transcribeLocalRecording({
  pcm,
  modelId,
  glossaryTerms,
  language: languageCode,
}: Options & { pcm: Uint8Array }): Promise<LocalAsrResult> {
  const { configuration, release } = recognizer.reserve(configurationFor(modelId, glossaryTerms))
  const { model } = configuration
  const language = resolveModelLanguage(model, languageCode)
  try {
    const { worker } = await recognizer.load(configuration)
    recognizer.noteUse()
    const result = await transcribeInBlocks(worker, pcm, language)
    console.info('[localAsr] recording transcribed', { model: model.id, language, ...figuresOf(result) })
    return result
  } finally {
    release()
  }
}

async function transcribeInBlocks(worker: SpeechWorker, pcm: Uint8Array, language: string): Promise<LocalAsrResult> {
  const sessionId = `recording-${++lastRecording}`
  await worker.request('start', { sessionId, language })
  try {
    for (let at = 0; at < pcm.length; at += BLOCK_BYTES) {
      await backgroundTurn()
      // A copy, because a view would be sent with the whole recording.
      await worker.request('decode', { sessionId, pcm: new Uint8Array(pcm.subarray(at, at + BLOCK_BYTES)) })
    }
    await backgroundTurn()
    return await worker.request('end', { sessionId })
  } catch (error) {
    worker.post({ type: 'cancel', sessionId })
    throw error
  }
}

/** Asks for no glossary, so that it measures the plain recogniser. */
export async function benchmarkLocalModel(modelId?: string): Promise<LocalAsrBenchmark> {
  const { model } = configurationFor(modelId, [])
  const pcm = await readBenchmarkClip(path.join(getModelDir(model), model.benchmarkClip))
  const { audioSeconds, computeRtf, text } = await transcribeLocalRecording({ pcm, modelId })
  const verdict = interpretBenchmark({ computeRtf })
  return { audioSeconds, computeRtf, textLength: text.length, ...verdict, threads: getAsrThreadCount() }
}

const figuresOf = ({ audioSeconds, computeRtf }: LocalAsrResult) => ({
  audioSeconds: Number(audioSeconds.toFixed(1)),
  computeRtf: computeRtf === null ? null : Number(computeRtf.toFixed(3)),
})
