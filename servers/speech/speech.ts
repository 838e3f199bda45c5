import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { Hono } from 'hono'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Recogniser } from '../recogniser/recogniser'
import { speechModelIsInstalled } from '../recogniser/speechModel'
import type { SocketInstruction } from '../steering'
import { createDictation } from './dictation'
import { createKeys } from './keys'
import { tokensOf } from './tokens'

const keyProtocol = 'soniox-api-key'

export type Speech = ReturnType<typeof createSpeech>

/** Live speech as Soniox's real-time service speaks it. */
export function createSpeech(recogniser: Recogniser) {
  const keys = createKeys()
  const sockets = new WebSocketServer({
    noServer: true,
    path: '/speech',
    handleProtocols: (offered) => offered.has(keyProtocol) && keyProtocol,
  })

  return {
    routes: new Hono().get('/health', (c) => c.json({ ok: true, model: speechModelIsInstalled() })),
    issueKey(...args: Parameters<typeof keys.issue>) {
      recogniser.prepare()
      return keys.issue(...args)
    },

    connect(request: IncomingMessage, socket: Duplex, head: Buffer, told: SocketInstruction = {}) {
      const [protocol, protocolKey] = request.headers['sec-websocket-protocol']?.split(/\s*,\s*/) ?? []
      sockets.handleUpgrade(request, socket, head, (client) => {
        client.on('error', () => client.terminate())
        if (told.closesAfter !== undefined) setTimeout(() => client.close(1011), told.closesAfter)
        if (told.isSilent) return
        client.once('message', (first) => {
          const problem = problemWith(String(first), protocol === keyProtocol ? protocolKey : undefined)
          if (problem) fail(client, ...problem)
          else if (told.fails) sayLast(client, told.fails)
          else if (told.hears !== undefined) recite(client, told.hears)
          else listen(client, recogniser)
        })
      })
    },

    stop() {
      for (const client of sockets.clients) client.terminate()
    },
  }

  function problemWith(message: string, protocolKey?: string): Problem | undefined {
    const configuration = parse(message)
    if (!configuration) return [400, 'invalid_request', 'The first message must be the configuration.']
    if (!keys.redeem(String(configuration.api_key ?? protocolKey))) {
      return [401, 'unauthenticated', 'Incorrect API key provided.']
    }
    if (configuration.audio_format !== 'pcm_s16le' || configuration.sample_rate !== 16_000) {
      return [400, 'invalid_request', 'Only pcm_s16le at 16000 Hz is understood here.']
    }
  }
}

type Problem = [code: number, type: string, message: string]

function fail(client: WebSocket, error_code: number, error_type: string, error_message: string) {
  sayLast(client, { tokens: [], error_code, error_type, error_message, request_id: randomUUID() })
}

function sayLast(client: WebSocket, message: object) {
  client.send(JSON.stringify(message))
  client.close()
}

/** Binary frames are audio, an empty text frame ends it. */
function listen(client: WebSocket, recogniser: Recogniser) {
  const dictation = createDictation(recogniser, (progress) => {
    if (progress.finished) sayLast(client, progress)
    else client.send(JSON.stringify(progress))
  })
  client.on('message', (data: Buffer, isBinary) => {
    const work = isBinary ? dictation.push(samplesIn(data)) : data.length === 0 ? dictation.end() : undefined
    work?.catch((error: Error) => fail(client, 503, 'unavailable', error.message))
  })
}

/** Says what a test put in the speaker's mouth, first as a guess and at the end for good. */
function recite(client: WebSocket, text: string) {
  const progress = (isFinal: boolean) => ({ tokens: tokensOf(text, isFinal, { start: 0, end: 1 }), finished: isFinal })
  client.once('message', () => client.send(JSON.stringify(progress(false))))
  client.on('message', (data: Buffer, isBinary) => {
    if (!isBinary && data.length === 0) sayLast(client, progress(true))
  })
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
