/*
 * Runs the whole speech service over real sockets, with clients that speak the Soniox protocol.
 * One set of servers is shared by all tests, while each run of the helper opens its own socket and
 * gathers messages until it closes. The first group covers transcripts and keys, the second the
 * faults that a test can steer into a connection.
 */
import { readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { isLinux } from '../../app/testing/platform'
import { installSpeechModel } from '../recogniser/speechModel'
import { type Servers, startServers } from '../start'
import type { Progress } from './dictation'

/**
 * Start of the file names: a part such as 0880 completes it to "-0880.wav".
 */
const folder = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb'
/**
 * 16,000 samples per second at two bytes each.
 */
const bytesPerSecond = 32_000

let servers: Servers

beforeAll(async () => {
  await installSpeechModel()
  servers = await startServers()
})
afterAll(() => servers.stop())
// Drops leftover instructions, which would otherwise hit the next test's connection.
afterEach(() => servers.steering.forget())

interface Handshake {
  protocols?: string[]
  headers?: Record<string, string>
}

const subprotocols = (key: string): Handshake => ({ protocols: ['soniox-api-key', key] })
const authorization = (key: string): Handshake => ({ headers: { Authorization: `Bearer ${key}` } })

/** One run as a page performs it: the configuration, audio in small chunks, then an empty frame. */
async function dictate(audio: Buffer, { protocols, headers }: Handshake = subprotocols(servers.speech.issueKey(60))) {
  const socket = new WebSocket(servers.addresses.speech, protocols, { headers })
  const messages: (Partial<Progress> & { error_code?: number })[] = []
  // Listens before the socket opens, so no early message or close is missed.
  socket.on('message', (data) => messages.push(JSON.parse(String(data))))
  const closed = new Promise<number>((resolve) => socket.once('close', resolve))
  // A refused upgrade emits an error instead of opening, which rejects the whole run.
  await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject))
  socket.send(JSON.stringify({ audio_format: 'pcm_s16le', sample_rate: 16_000 }))
  // 3200 bytes are a tenth of a second. The last chunk may be shorter.
  for (let at = 0; at < audio.length; at += 3200) socket.send(audio.subarray(at, at + 3200))
  socket.send('')
  const code = await closed
  // Error messages can come without tokens.
  const tokens = messages.flatMap((message) => message.tokens ?? [])
  const final = tokens.filter((token) => token.is_final)
  return { messages, tokens, code, text: final.map((token) => token.text).join(''), protocol: socket.protocol }
}

/**
 * Skips the 44-byte WAV header to leave bare samples.
 */
const speech = (part: string) => readFileSync(`${folder}-${part}.wav`).subarray(44)
const silence = (seconds: number) => Buffer.alloc(seconds * bytesPerSecond)

describe('live speech', () => {
  it.runIf(isLinux)('finalises text at pauses and ends with the full transcript', async () => {
    const audio = Buffer.concat([silence(0.5), speech('0880'), silence(1), speech('0930')])
    const { messages, tokens, text, code } = await dictate(audio)
    // Only the pause yields an end token. The second sentence is closed by the end of the audio
    // and has none.
    expect(text).toMatch(/^He was not an ill.+ young man\.<end> He might even have been made amiable himself\.$/)
    expect(messages.at(-1)).toMatchObject({ tokens: [], finished: true })
    // The client reports 1005 when the close frame carries no code.
    expect(code).toBe(1005)

    // End tokens have no start time. Counted as 0, they would break the order checked next.
    const times = tokens.filter((token) => token.is_final && token.text !== '<end>').map((token) => token.start_ms ?? 0)
    expect(times).toEqual([...times].sort((a, b) => a - b))
    expect(times.at(-1)).toBeGreaterThan(4500)
  })

  it('returns no text for silence', async () => {
    // The array must match in length too, so the finished message is the only one.
    expect(await dictate(silence(2))).toMatchObject({ text: '', messages: [{ finished: true }] })
  })

  // A colon is not allowed in a subprotocol name, so the second key can only travel in the header,
  // and no subprotocol is agreed on.
  it.each([
    { key: 'temp-key', handshake: subprotocols, protocol: 'soniox-api-key' },
    { key: 'temp:key', handshake: authorization, protocol: '' },
  ])('accepts the key $key once, with the handshake', async ({ key, handshake, protocol }) => {
    servers.speech.issueKey(60, key)
    const first = await dictate(silence(0.1), handshake(key))
    expect([first.protocol, first.messages.at(-1)?.finished]).toEqual([protocol, true])
    expect((await dictate(silence(0.1), handshake(key))).messages).toMatchObject([{ error_code: 401 }])
  })

  it('refuses a key that is sent in no way or in both', async () => {
    const key = servers.speech.issueKey(60)
    expect((await dictate(silence(0.1), {})).messages).toMatchObject([{ error_code: 401 }])
    const both = { ...subprotocols(key), ...authorization(key) }
    // Sending both is refused before the key is looked up, hence 400 and not 401.
    expect((await dictate(silence(0.1), both)).messages).toMatchObject([{ error_code: 400 }])
  })
})

describe('a test can make a socket', () => {
  // Applies to one connection unless the instruction says otherwise, since its fields override
  // these defaults.
  const tell = (instruction: object) => servers.steering.tell({ path: '/speech', times: 1, ...instruction })

  it('open late', async () => {
    tell({ delay: 300 })
    const start = performance.now()
    expect((await dictate(silence(0.1))).messages.at(-1)?.finished).toBe(true)
    // Ten milliseconds of slack, as timers and the clock may round differently.
    expect(performance.now() - start).toBeGreaterThan(290)
  })

  it('not open at all', async () => {
    tell({ answer: { status: 503 } })
    await expect(dictate(silence(0.1))).rejects.toThrow('503')
    tell({ refuse: true })
    await expect(dictate(silence(0.1))).rejects.toThrow('socket hang up')
  })

  it.runIf(isLinux)('close early, after going silent', async () => {
    // A silent socket opens but runs no protocol, so the audio goes unanswered until the close
    // with 1011.
    tell({ socket: { isSilent: true, closesAfter: 100 } })
    expect(await dictate(speech('0880'))).toMatchObject({ messages: [], code: 1011 })
  })

  it('return a given transcript', async () => {
    tell({ socket: { hears: 'Hello world!' } })
    const { text, tokens, messages } = await dictate(silence(0.2))
    // The text splits into "Hello", " world" and "!". Three final tokens form the text, and the
    // other three are the guess before it.
    expect([text, tokens.length, messages.at(-1)?.finished]).toEqual(['Hello world!', 6, true])
  })

  it('fail with a service error message', async () => {
    const fails = { error_code: 429, error_message: 'Too many requests' }
    tell({ socket: { fails } })
    expect((await dictate(silence(0.1))).messages).toEqual([fails])
  })
})
