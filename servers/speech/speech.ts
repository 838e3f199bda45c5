/*
 * Accepts socket upgrades, picks a protocol by URL path and hands it a caller built around the
 * shared recogniser. Keys issued here are redeemed by the protocols through a callback, so one
 * store serves every path. Steering instructions can silence a socket or close it early.
 */
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { Hono } from 'hono'
import { WebSocketServer } from 'ws'
import type { Recogniser } from '../recogniser/recogniser'
import { speechModelIsInstalled } from '../recogniser/speechModel'
import type { SocketInstruction } from '../steering'
import { createCaller, type Protocol } from './caller'
import { createKeys } from './keys'
import { assemblyAi } from './protocols/assemblyAi'
import { deepgram } from './protocols/deepgram'
import { gladia } from './protocols/gladia'
import { relay } from './protocols/relay'
import { soniox } from './protocols/soniox'
import { whisperLiveKit } from './protocols/whisperLiveKit'

const protocolsByPath = new Map<string | undefined, Protocol>([
  ['/speech', soniox],
  ['/speech/assemblyai', assemblyAi],
  ['/speech/deepgram', deepgram],
  ['/speech/gladia', gladia],
  ['/speech/asr', whisperLiveKit],
  ['/speech/relay', relay],
])

/** Each of these is followed by the key in a client's list of subprotocols. */
const keyProtocols = ['soniox-api-key', 'bearer', 'vudedir-aws', 'vudedir-gemini']

export type Speech = ReturnType<typeof createSpeech>

/** One recogniser behind the protocols of all live speech providers. */
export function createSpeech(recogniser: Recogniser) {
  const keys = createKeys()
  // Has no port of its own: the HTTP server passes upgrades to connect.
  const sockets = new WebSocketServer({
    noServer: true,
    // The list a client offers also contains its key, so only a known name is echoed. With none,
    // the handshake succeeds without a subprotocol.
    handleProtocols: (offered) => keyProtocols.find((name) => offered.has(name)) ?? false,
  })

  return {
    /** Soniox's guide has keys that a subprotocol can carry, and its reference has others, which begin with "temp:". */
    sonioxKeyPrefix: 'temp-',
    routes: new Hono().get('/health', (c) => c.json({ ok: true, model: speechModelIsInstalled() })),
    issueKey(...args: Parameters<typeof keys.issue>) {
      // A key announces a session, so the recogniser is told to prepare before the client
      // connects.
      recogniser.prepare()
      return keys.issue(...args)
    },

    connect(request: IncomingMessage, socket: Duplex, head: Buffer, told: SocketInstruction = {}) {
      const protocol = protocolsByPath.get(request.url?.split('?')[0])
      // An upgrade has no response object, so the refusal is written to the raw socket.
      if (!protocol) return void socket.end('HTTP/1.1 404 Not Found\r\n\r\n')
      sockets.handleUpgrade(request, socket, head, (client) => {
        // An error event without a listener would throw and could end the process.
        client.on('error', () => client.terminate())
        // Compared with undefined so that 0 still closes the socket.
        if (told.closesAfter !== undefined) setTimeout(() => client.close(1011), told.closesAfter)
        if (!told.isSilent) protocol(createCaller(client, request, recogniser, told), (key) => keys.redeem(String(key)))
      })
    },

    stop() {
      // Terminating does not wait for clients to answer a close frame.
      for (const client of sockets.clients) client.terminate()
    },
  }
}
