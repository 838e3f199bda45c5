import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import type { Recogniser } from '../recogniser/recogniser'
import type { SocketInstruction } from '../steering'
import { createDictation, type Progress } from './dictation'
import { endpoint, tokensOf } from './tokens'

/** Speaks one service's protocol to a client whose socket has just opened. */
export type Protocol = (caller: Caller, redeemKey: (key: unknown) => boolean) => void

/** The recogniser's result for one utterance. Times are seconds since the start of the audio. */
export interface Heard {
  text: string
  isFinal: boolean
  start: number
  end: number
  words: { text: string; start: number; end: number }[]
}

type Caller = ReturnType<typeof createCaller>

/** The part of a live socket that is the same for every service. */
export function createCaller(
  socket: WebSocket,
  request: IncomingMessage,
  recogniser: Recogniser,
  told: SocketInstruction,
) {
  const send = (message: object) => socket.send(JSON.stringify(message))
  const sendLast = (message: object) => {
    send(message)
    socket.close()
  }

  /** Hands every binary frame to the recogniser. Returns the function that ends the audio. */
  function listen(report: (progress: Progress) => void, fail: (message: string) => void) {
    if (told.fails) sendLast(told.fails)
    const guess = told.guesses ?? told.hears
    const dictation = guess === undefined ? createDictation(recogniser, report) : recite(guess, told.hears, report)
    const watch = (work: Promise<void>) => void work.catch((error: Error) => fail(error.message))
    let hasEnded = Boolean(told.fails)
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary && data.length > 0 && !hasEnded) watch(dictation.push(samplesIn(data)))
    })
    return () => {
      if (!hasEnded) watch(dictation.end())
      hasEnded = true
    }
  }

  return {
    query: new URL(request.url ?? '', 'ws://localhost').searchParams,
    subprotocols: request.headers['sec-websocket-protocol']?.split(/\s*,\s*/) ?? [],
    bearerToken: /^Bearer (.+)$/.exec(request.headers.authorization ?? '')?.[1],
    send,
    sendLast,
    close: (code?: number, reason?: string) => socket.close(code, reason),
    listen,

    /** Like `listen`, for the services that report whole utterances instead of tokens. */
    listenToUtterances(onHeard: (heard: Heard) => void, onFinished: () => void) {
      const report = (progress: Progress) => {
        const heard = heardIn(progress)
        if (heard) onHeard(heard)
        if (progress.finished) onFinished()
      }
      return listen(report, () => socket.close(1011, 'The recogniser failed.'))
    },

    /** The message is undefined when the frame is not JSON. */
    onFirstMessage(listener: (message?: Record<string, unknown>) => void) {
      socket.once('message', (data) => listener(parse(String(data))))
    },
    onMessage(type: string, listener: () => void) {
      socket.on('message', (data, isBinary) => {
        if (!isBinary && parse(String(data))?.type === type) listener()
      })
    },
    onEmptyFrame(kind: 'text' | 'binary', listener: () => void) {
      socket.on('message', (data: Buffer, isBinary) => {
        if (data.length === 0 && isBinary === (kind === 'binary')) listener()
      })
    },
  }
}

/** Sends the results that a test specified: a partial after the first audio, and the final text, if any, at the end. */
function recite(guess: string, text: string | undefined, report: (progress: Progress) => void) {
  const progress = (said: string, isFinal: boolean): Progress => ({
    tokens: tokensOf(said, isFinal, { start: 0, end: 1 }),
    final_audio_proc_ms: isFinal ? 1000 : 0,
    total_audio_proc_ms: 1000,
  })
  let hasGuessed = false
  return {
    async push(_samples: Float32Array) {
      if (!hasGuessed) report(progress(guess, false))
      hasGuessed = true
    },
    async end() {
      if (text !== undefined) report({ ...progress(text, true), finished: true })
    },
  }
}

function heardIn({ tokens }: Progress): Heard | undefined {
  const spoken = tokens.filter((token) => token !== endpoint)
  const words = spoken
    .filter(({ text }) => /[\p{L}\p{N}]/u.test(text))
    .map(({ text, start_ms = 0, end_ms = 0 }) => ({ text: text.trim(), start: start_ms / 1000, end: end_ms / 1000 }))
  const [first, last] = [words[0], words.at(-1)]
  if (!first || !last) return undefined
  const text = spoken.map((token) => token.text).join('')
  return { text: text.trim(), isFinal: spoken[0]?.is_final === true, start: first.start, end: last.end, words }
}

function samplesIn(pcm: Buffer) {
  return Float32Array.from({ length: pcm.length >> 1 }, (_, i) => pcm.readInt16LE(i * 2) / 32_768)
}

function parse(text: string): Record<string, unknown> | undefined {
  try {
    return Object(JSON.parse(text))
  } catch {
    return undefined
  }
}
