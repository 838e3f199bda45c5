/*
 * Drives a whole run against a fake socket, mocked cloud calls and a fake clock. A test creates a
 * run, lets the key arrive, opens the socket and then plays the service's messages, closures or
 * delays. It checks both the outcome and the usage ledger, in which a run that got an entry must
 * be either recorded or cancelled, once. The mocks are shared by all tests and set up anew for
 * each.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { socket, WebSocketClass } from '../../../../testing/testSocket'
import type { LiveSessionOptions } from '../../../shared/liveTranscription'
import {
  cancelLiveTranscriptionUsage,
  createSonioxStreamingToken,
  recordLiveTranscriptionUsage,
  startLiveTranscriptionUsage,
} from '../../cloud/supabaseCloud'
import { SonioxRun } from './sonioxRun'

// Turns the module's functions into mocks, so no test requests a real key or books usage.
vi.mock('../../cloud/supabaseCloud')
const createToken = vi.mocked(createSonioxStreamingToken)
const reserve = vi.mocked(startLiveTranscriptionUsage)
const record = vi.mocked(recordLiveTranscriptionUsage)
const cancel = vi.mocked(cancelLiveTranscriptionUsage)

const credentials = {
  token: 'temp-key',
  websocketUrl: 'wss://speech.test/',
  liveSessionId: 'ledger-1',
  sonioxRegion: 'eu',
  sonioxApiOrigin: '',
  expiresAt: null,
  expiresInSeconds: 60,
  maxSessionDurationSeconds: 600,
}
/**
 * Spacing is part of the text, so a following word is passed as ' world'.
 */
const final = (text: string) => ({ text, is_final: true, language: 'en' })

beforeEach(() => {
  // Must come before a run exists, so that its timers are fake and ten minutes can pass at once.
  vi.useFakeTimers()
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  createToken.mockResolvedValue(credentials)
  // By default every ledger request succeeds; a test that needs a failure overrides it before it
  // opens the run.
  for (const request of [reserve, record, cancel]) request.mockResolvedValue({})
})
// The call counts must start at zero, since the tests check exact numbers of calls.
afterEach(() => {
  vi.useRealTimers()
  vi.resetAllMocks()
})

/**
 * `options` come last, so a test can replace any of these defaults.
 */
const createRun = (options: LiveSessionOptions = {}) => {
  return new SonioxRun({ runId: 'one', languageHints: [], glossaryTerms: [], WebSocketClass, ...options })
}

async function openRun(options?: LiveSessionOptions) {
  const run = createRun(options)
  // The key arrives through a promise. Advancing by zero lets that work finish, so that there is a
  // socket to open.
  await vi.advanceTimersByTimeAsync(0)
  socket.open()
  return run
}

describe('connecting', () => {
  // `early` is pushed before the key arrives and has to wait. The two bytes after the end are
  // dropped and the second end signal sends nothing, which leaves exactly two chunks and one empty
  // frame.
  it('sends the configuration, then the buffered audio, then the end frame', async () => {
    const run = createRun({ languageHints: ['de-DE', 'en'], glossaryTerms: ['Vudedir'] })
    const [early, late] = [new Uint8Array(320), new Uint8Array(320)]
    run.pushChunk(early)
    await vi.advanceTimersByTimeAsync(0)
    socket.open()
    run.pushChunk(late)
    run.signalAudioEnd()
    run.pushChunk(new Uint8Array(2))
    run.signalAudioEnd()

    const [configuration, ...frames] = socket.sent
    expect(JSON.parse(String(configuration))).toEqual({
      model: 'stt-rt-v6',
      audio_format: 'pcm_s16le',
      sample_rate: 16_000,
      num_channels: 1,
      language_hints: ['de', 'en'],
      enable_language_identification: true,
      enable_endpoint_detection: true,
      max_endpoint_delay_ms: 1000,
      endpoint_latency_adjustment_level: 1,
      context: { terms: ['Vudedir'] },
    })
    expect(frames).toEqual([early, late, ''])
  })

  // Word characters, dots and hyphens may stand in a subprotocol name. The colon may not, so that
  // key goes to the desktop bridge and the socket opens without protocols.
  it.each([
    { token: 'temp-key_1', protocols: ['soniox-api-key', 'temp-key_1'], handedOver: [] },
    { token: 'other.key', protocols: ['soniox-api-key', 'other.key'], handedOver: [] },
    { token: 'temp:key', protocols: [], handedOver: [['temp:key']] },
  ])('sends the key $token with the connection', async ({ token, protocols, handedOver }) => {
    const addKeyToNextHandshake = vi.fn(async () => {})
    vi.stubGlobal('window', { desktopAPI: { soniox: { addKeyToNextHandshake } } })
    createToken.mockResolvedValue({ ...credentials, token })
    await openRun()
    expect(socket.protocols).toEqual(protocols)
    expect(addKeyToNextHandshake.mock.calls).toEqual(handedOver)
  })

  it('hands over no key for a run that was cancelled before its key arrived', async () => {
    const addKeyToNextHandshake = vi.fn(async () => {})
    vi.stubGlobal('window', { desktopAPI: { soniox: { addKeyToNextHandshake } } })
    createToken.mockResolvedValue({ ...credentials, token: 'temp:key' })
    const run = createRun()
    // The cancellation rejects this promise; without a handler Vitest would report an unhandled
    // rejection.
    run.awaitResult().catch(() => {})
    run.cancel()
    await vi.advanceTimersByTimeAsync(0)
    // Proves that a key was requested, so that the missing handover is due to the cancellation and
    // not to a run that never began.
    expect(createToken).toHaveBeenCalled()
    expect(addKeyToNextHandshake).not.toHaveBeenCalled()
  })

  it('is given up when the run ends, since the next socket would have to wait for it', async () => {
    const run = createRun()
    await vi.advanceTimersByTimeAsync(0)
    // In the WebSocket API 0 means connecting and 3 closed, so the attempt is aborted before it
    // ever opened.
    expect(socket.readyState).toBe(0)
    run.cancel()
    await expect(run.awaitResult()).rejects.toMatchObject({ code: 'soniox-live-cancelled' })
    expect(socket.readyState).toBe(3)
  })
})

it('keeps final words and replaces provisional ones until the text is finished', async () => {
  const listeners = { onTranscriptActivity: vi.fn(), onProviderSpeechState: vi.fn(), onTurnFinalized: vi.fn() }
  const run = await openRun(listeners)
  socket.say({ tokens: [final('Hello'), { text: ' word' }], final_audio_proc_ms: 300 })
  // A message that cannot be parsed is skipped and does not end the run.
  socket.onmessage({ data: 'no JSON' })
  expect(run.isSettled).toBe(false)
  // ' word' was provisional and disappears, while 'Hello' stays. The endpoint reports the end of
  // speech and finalizes the turn, but leaves no trace in the text.
  socket.say({ tokens: [final(' world'), final('!'), final('<end>')], final_audio_proc_ms: 750, finished: true })
  expect(await run.awaitResult()).toMatchObject({
    text: 'Hello world!',
    languageCode: 'en',
    metrics: { resolveSource: 'finished', finalAudioProcMs: 750, sonioxRegion: 'eu', liveSessionId: 'ledger-1' },
  })
  expect(listeners.onTranscriptActivity.mock.calls.map(([{ isFinal }]) => isFinal)).toEqual([false, true])
  expect(listeners.onProviderSpeechState.mock.calls.map(([{ active }]) => active)).toEqual([true, false])
  expect(listeners.onTurnFinalized).toHaveBeenCalledTimes(1)
})

describe('a run that ends', () => {
  // Provisional on purpose: the cases that succeed show that such text is enough for a result.
  const speaks = () => socket.say({ tokens: [{ text: 'Hello' }] })
  const ends = (run: SonioxRun) => run.signalAudioEnd()
  const isCancelled = (run: SonioxRun) => run.cancel()
  const closes = () => socket.close(1011)
  // Returns a step instead of running it, so that the time passes only when its turn comes in the
  // case.
  const after = (seconds: number) => () => vi.advanceTimersByTimeAsync(seconds * 1000)

  // An end with `resolveSource` is a success, one with `code` a failure. The same closure gives
  // either: it succeeds only if there is text and the audio has ended.
  const cases: [name: string, steps: ((run: SonioxRun) => unknown)[], end: Record<string, unknown>][] = [
    ['with its socket, after the audio', [speaks, ends, closes], { resolveSource: 'socket_closed_after_audio_end' }],
    ['with its socket, without a text', [ends, closes], { code: 'soniox-live-socket-closed', closeCode: 1011 }],
    ['with its socket, during the audio', [speaks, closes], { code: 'soniox-live-socket-closed', closeCode: 1011 }],
    ['late, with provisional text', [speaks, ends, after(12)], { resolveSource: 'timeout_with_text' }],
    ['late, without a text', [ends, after(12)], { code: 'soniox-live-result-timeout' }],
    ['after ten minutes', [speaks, after(600)], { code: 'soniox-live-session-timeout' }],
    ['by the user', [speaks, ends, isCancelled], { code: 'soniox-live-cancelled', source: 'soniox-client-cancel' }],
    [
      'by a lost connection',
      [() => socket.onerror()],
      { code: 'soniox-live-socket-error', source: 'soniox-client-error' },
    ],
    [
      'by the service',
      [() => socket.say({ error_type: 'quota', message: 'Too much', request_id: 'r1', tokens: [final('x')] })],
      { code: 'soniox-quota', message: 'Too much', requestId: 'r1' },
    ],
    ['by an older service', [() => socket.say({ error_code: 503 })], { code: 'soniox-503' }],
  ]
  // `source` is taken out because it belongs to the ledger's cancellation, not to the outcome.
  it.each(cases)('%s settles its usage once', async (_name, steps, { source, ...end }) => {
    const run = await openRun()
    // Attached before the steps, so a rejection has a handler. The message is copied by name
    // because spreading an error leaves it out.
    const outcome = run.awaitResult().then(
      ({ metrics }) => ({ ...metrics }),
      (error) => ({ ...error, message: error.message }),
    )
    // The three extra steps arrive after the end and must change nothing, neither the outcome nor
    // the ledger.
    for (const step of [...steps, speaks, closes, isCancelled]) await step(run)
    expect(await outcome).toMatchObject(end)

    // A success is recorded once and not cancelled; a failure is the reverse.
    expect([record.mock.calls.length, cancel.mock.calls.length]).toEqual(end.resolveSource ? [1, 0] : [0, 1])
    if (source) expect(cancel).toHaveBeenCalledWith({ liveSessionId: 'ledger-1', source })
    // A timer left behind would still fire for a run that is over.
    expect(vi.getTimerCount()).toBe(0)
  })

  // A refused reservation ends the run, and the entry that came with the key is still released.
  it('because the reservation failed is cancelled', async () => {
    reserve.mockRejectedValue(new Error('No minutes left'))
    await expect((await openRun()).awaitResult()).rejects.toMatchObject({
      code: 'soniox-live-usage-reservation-failed',
    })
    expect(cancel).toHaveBeenCalledWith({
      liveSessionId: 'ledger-1',
      source: 'soniox-client-cancel',
    })
  })

  // A timeout is no refusal, so unlike the plain error above it does not stop the run.
  it('successfully needs no answer to its reservation', async () => {
    reserve.mockRejectedValue(new DOMException('Timed out', 'TimeoutError'))
    const run = await openRun()
    await vi.advanceTimersByTimeAsync(0)
    socket.say({ tokens: [final('Hello')], finished: true })
    expect((await run.awaitResult()).text).toBe('Hello')
  })

  // The entry's id comes with the key, so it can be released only after the key arrives, even
  // though the run is already over. Nothing may be reserved by then.
  it.each([
    ['was cancelled', (run: SonioxRun) => run.cancel(), 'soniox-live-cancelled'],
    ['timed out', () => vi.advanceTimersByTimeAsync(600_000), 'soniox-live-session-timeout'],
  ])('releases its ledger entry when the key arrives after it %s', async (_name, end, code) => {
    // Replaced by the promise's resolver below, which lets the test decide when the key arrives.
    let deliver = (_: typeof credentials) => {}
    createToken.mockReturnValue(
      new Promise((resolve) => {
        deliver = resolve
      }),
    )
    const run = createRun()
    // Not awaited yet: the handler must be in place before the run ends.
    const outcome = expect(run.awaitResult()).rejects.toMatchObject({ code })
    await end(run)
    deliver(credentials)
    await outcome
    // Gives the run time to react to the late key before the calls are counted.
    await vi.advanceTimersByTimeAsync(0)
    expect(cancel).toHaveBeenCalledTimes(1)
    expect(reserve).not.toHaveBeenCalled()
  })
})

it('reports totals of what was sent, and survives a listener that throws', async () => {
  const summaries: unknown[] = []
  const onTimingEvent = vi.fn((name: string, payload: object) => {
    // Stored before the throw, so the summary can be checked although this listener fails on every
    // event.
    if (name === 'SONIOX_SESSION_SUMMARY') summaries.push(payload)
    throw new Error('A fault of the listener')
  })
  const run = createRun({ onTimingEvent })
  // At 16,000 samples per second each chunk lasts one second. This one waits for the socket and
  // the next does not, yet both count as sent, which makes two seconds.
  run.pushChunk(new Int16Array(16_000).fill(1000))
  await vi.advanceTimersByTimeAsync(0)
  socket.open()
  run.pushChunk(new Int16Array(16_000))
  run.signalAudioEnd()
  socket.say({ tokens: [final('Hello')], finished: true })
  expect((await run.awaitResult()).text).toBe('Hello')
  // Half of the samples are 1000 and half are 0, so the mean square is 500,000 and its root about
  // 707.
  expect(summaries).toMatchObject([
    {
      runId: 'one',
      status: 'success',
      errorCode: null,
      region: 'eu',
      socketOpened: true,
      words: 1,
      chunksPushed: 2,
      chunksSent: 2,
      audioSecondsSent: 2,
      bytesDropped: 0,
      endFrameSent: true,
      peakSample: 1000,
      rmsSample: 707,
      messagesReceived: 1,
      finalTokenCount: 1,
    },
  ])
})
