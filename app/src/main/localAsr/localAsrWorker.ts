/** The speech worker's process. It keeps one recogniser for its whole life and gives each dictation or recording a stream of its own. */
import type { OnlineRecognizer } from 'sherpa-onnx-node'
import { errorMessage } from '../../shared/errors'
import type { LocalAsrLoad, LocalAsrResult } from '../../shared/localAsr'
import { normalizeLocalGlossary } from '../../shared/localAsrGlossary'
import { createTurns } from '../../utils/inTurn'
import { connectToMainProcess } from '../workers/mainProcess'
import type { RequestMessage } from '../workers/protocol'
import type { LocalAsrProtocol, RecognizerSetup } from './localAsrProtocol'
import { createRecognizer, openStream, type Stream } from './worker/recognizer'

const main = connectToMainProcess<LocalAsrProtocol>()
/**
 * Requests and notices share this one queue, so audio is handled before an 'end' that was sent
 * after it.
 */
const turns = createTurns()
const sessions = new Map<string, { stream: Stream; lastText: string }>()
/**
 * Set only once the recogniser exists, so a failed load leaves it undefined and the next 'load'
 * starts afresh.
 */
let loaded: { key: string; recognizer: OnlineRecognizer } | undefined

main.onMessage((message) => {
  void turns.inTurn(async () => {
    // A message with a `requestId` gets an answer. The others have no caller waiting, which is why
    // `hear` reports its failures as an event.
    if ('requestId' in message) await main.answer(message.requestId, () => serve(message))
    else if (message.type === 'audio') hear(message.sessionId, message.pcm)
    else sessions.delete(message.sessionId)
  })
})

function serve(request: RequestMessage<LocalAsrProtocol>) {
  switch (request.type) {
    case 'load':
      return load(request)
    case 'start':
      sessions.set(request.sessionId, { stream: newStream(request.language), lastText: '' })
      return { sessionId: request.sessionId }
    case 'decode':
      // Returns nothing and sends no partial text. An unknown session throws here, whereas `hear`
      // ignores it.
      return requireSession(request.sessionId).stream.feed(request.pcm)
    case 'end':
      return end(request.sessionId)
  }
}

async function load(setup: RecognizerSetup): Promise<LocalAsrLoad> {
  const startedAt = performance.now()
  const measure = () => ({ loadMs: Math.round(performance.now() - startedAt), rssBytes: process.memoryUsage.rss() })
  const glossaryTerms = normalizeLocalGlossary(setup.glossaryTerms)
  const key = JSON.stringify([setup.modelDir, glossaryTerms])
  // The thread count is not part of the key, so a load that differs only in that gets the existing
  // recogniser.
  if (loaded?.key === key) return { ...measure(), reused: true }
  if (loaded) throw new Error('Restart the local worker before changing its glossary.')
  loaded = { key, recognizer: await createRecognizer({ ...setup, glossaryTerms }) }
  return {
    ...measure(),
    reused: false,
    glossaryTermCount: glossaryTerms.length,
    decodingMethod: glossaryTerms.length ? 'modified_beam_search' : 'greedy_search',
  }
}

function newStream(language: string): Stream {
  if (!loaded) throw new Error('Local model is not loaded.')
  return openStream(loaded.recognizer, language)
}

function hear(sessionId: string, pcm: Uint8Array): void {
  const session = sessions.get(sessionId)
  // Audio can still arrive after its session has ended or been dropped.
  if (!session) return
  try {
    session.stream.feed(pcm)
    const text = session.stream.text()
    // Most chunks need not change the text: if it reads "hello" after two chunks in a row, only
    // the first sends an event.
    if (text !== session.lastText) main.send({ type: 'partial', sessionId, text })
    session.lastText = text
  } catch (error) {
    main.send({ type: 'error', sessionId, message: errorMessage(error) })
  }
}

function end(sessionId: string): LocalAsrResult {
  const { stream } = requireSession(sessionId)
  // Removed before `finish`, because a finished stream must get no more audio. Later chunks then
  // find no session, even if `finish` throws.
  sessions.delete(sessionId)
  return stream.finish()
}

function requireSession(sessionId: string) {
  const session = sessions.get(sessionId)
  if (!session) throw new Error('Local transcription session was not started.')
  return session
}
