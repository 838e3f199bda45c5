// Every live provider's client against its protocol, over real sockets and with the real ledger.

import { readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import type { LiveProviderId } from '../app/src/shared/liveTranscription'
import { openTestDevice, startTestBackend, type TestBackend } from '../app/testing/testBackend'
import { patiently } from '../app/testing/testRealTime'
import { installSpeechModel } from './recogniser/speechModel'
import { providerAddressesAt } from './speech/providerAddresses'

const EMAIL = 'ada@example.com'
const SENTENCE = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'
/**
 * 16,000 samples a second of two bytes each, so `silence(1)` is 32,000 bytes.
 */
const silence = (seconds: number) => Buffer.alloc(seconds * 32_000)

type Outcome = 'finished' | 'cancelled'

interface Provider {
  id: LiveProviderId
  /**
   * Starts the error codes of this provider, as in `wlk-live-socket-closed`; it differs from the
   * id for `whisperlivekit`.
   */
  prefix: string
  /** How the ledger entry of a run that failed after its socket opened is settled. Absent: there is no ledger. */
  afterFailure?: Outcome
  /** The outcome of a run that never gets a response. */
  unanswered: { code: string } | { text: '' }
}

const PROVIDERS: Provider[] = [
  { id: 'soniox', prefix: 'soniox', afterFailure: 'cancelled', unanswered: { code: 'soniox-live-result-timeout' } },
  { id: 'assemblyai', prefix: 'assemblyai', afterFailure: 'finished', unanswered: { text: '' } },
  { id: 'deepgram', prefix: 'deepgram', afterFailure: 'cancelled', unanswered: { text: '' } },
  { id: 'gladia', prefix: 'gladia', afterFailure: 'finished', unanswered: { code: 'gladia-live-cancelled' } },
  { id: 'whisperlivekit', prefix: 'wlk', unanswered: { text: '' } },
  { id: 'aws', prefix: 'aws', afterFailure: 'finished', unanswered: { text: '' } },
  { id: 'gemini', prefix: 'gemini', afterFailure: 'finished', unanswered: { text: '' } },
]

/**
 * The servers last for the whole run, while `device` and `live` are replaced before each test.
 */
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>
let live: typeof import('../app/src/services/live/liveTranscriptionClient')

beforeAll(async () => {
  await installSpeechModel()
  servers = await startTestBackend()
})
afterAll(() => servers.stop())

beforeEach(async () => {
  // Also records the calls, which the first test searches for words and tokens.
  for (const method of ['log', 'info', 'warn', 'table'] as const) vi.spyOn(console, method).mockReturnValue()
  device = openTestDevice(servers)
  Object.assign(device.page, { vudedirSecureStorage: { getGatewayToken: async () => 'wlk-secret' } })
  // Requests still go through; the spy records their addresses for `ledger`.
  vi.spyOn(globalThis, 'fetch')
  for (const region of ['US', 'EU']) vi.stubEnv(`VITE_${region}_CLOUD_RUN_URL`, servers.addresses.cloud)
  const addresses = providerAddressesAt(new URL(servers.addresses.pages).host)
  for (const [name, address] of Object.entries(addresses)) vi.stubEnv(name, address)
  // `expectSettled` compares the whole table, so rows from an earlier test would fail it.
  await servers.backend.database.query('delete from live_sessions')

  // The modules are loaded afresh after the page and the environment are in place, so no module
  // state survives from the last test. The sign-in and the live client then share these instances.
  vi.resetModules()
  const { ownSavedSession } = await import('../app/src/services/account/savedSession')
  ownSavedSession()
  const { sendEmailOtp, verifyEmailOtp } = await import('../app/src/services/account/supabase')
  await sendEmailOtp(EMAIL)
  await verifyEmailOtp({ email: EMAIL, token: servers.codeFor(EMAIL) })
  // Gemini is refused to accounts that keep their data in Europe.
  await servers.backend.database.query("update profiles set region_preference = 'global'")
  live = await import('../app/src/services/live/liveTranscriptionClient')
})
afterEach(() => {
  servers.steering.forget()
  // The fetch spy goes too, so the next test's count of reports starts at zero.
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/** Starts a recording. The test advances its timers manually, so machine load cannot affect the result. */
function record(provider: LiveProviderId, runId: string, audio: Buffer = silence(1)) {
  // Holds the pending timers under the objects given out as their ids. An entry leaves when it is
  // cleared or run, so the size is the number still pending.
  const timers = new Map<object, { delay: number; action: () => void }>()
  const timerApi = {
    setTimeout(action: () => void, delay: number) {
      const id = {}
      timers.set(id, { delay, action })
      return id
    },
    clearTimeout: (id: object) => timers.delete(id),
  } as unknown as typeof globalThis
  let socket: WebSocket | undefined
  // Keeps the socket that the client creates, so the test can watch its state and drop it. There
  // is none until the client connects, hence the optional chaining below.
  class WebSocketClass extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols)
      socket = this
    }
  }
  const onTranscriptActivity = vi.fn()
  live.startLiveTranscriptionSession(provider, { runId, timerApi, WebSocketClass, onTranscriptActivity })
  // 2,732 bytes are 1,366 whole samples, about 85 ms. One second of silence makes eleven full
  // chunks and a last one of 1,948 bytes. The loop is synchronous, so the audio is pushed before
  // the socket can open.
  for (let at = 0; at < audio.length; at += 2732) {
    live.pushLiveTranscriptionPcmChunk(Uint8Array.from(audio.subarray(at, at + 2732)), runId)
  }

  /** Runs the timers that are shorter than the limit. */
  function elapse(limitMs: number) {
    // No clock is kept: each delay is compared as it was given, whenever the timer was set.
    // Deleting comes before the action, so a timer runs once. A short timer that an action adds is
    // also run in this loop, because a map's iteration reaches entries added during it.
    for (const [id, { delay, action }] of timers) if (delay <= limitMs && timers.delete(id)) action()
  }

  return {
    elapse,
    isOpen: () => vi.waitFor(() => expect(socket?.readyState).toBe(WebSocket.OPEN), patiently),
    isClosed: () => vi.waitFor(() => expect(socket?.readyState).toBe(WebSocket.CLOSED), patiently),
    hasHeard: () => vi.waitFor(() => expect(onTranscriptActivity).toHaveBeenCalled(), patiently),
    dropConnection: () => socket?.close(4000),
    /** The outcome: the result, or the error's code. */
    outcome: () =>
      live.awaitLiveTranscriptionResult({ runId }).then(
        (result) => result,
        ({ code }) => ({ code }),
      ),
    stop() {
      live.markLiveTranscriptionStopped(runId)
      live.signalLiveTranscriptionAudioEnd({ runId, stopTapAt: Date.now() })
      // AssemblyAI's end message follows a short tail.
      elapse(120)
    },
    /** Deepgram resolves by a timer after its last result; the others by a message or the close. */
    async finish() {
      // Taken before the wait, so the run is already being awaited when the timer fires.
      const outcome = this.outcome()
      if (provider !== 'deepgram') return outcome
      // The 80 ms timer appears after the last result, so elapsing before it is set would leave
      // the run unresolved.
      await vi.waitFor(() => expect([...timers.values()].map(({ delay }) => delay)).toContain(80), patiently)
      elapse(80)
      return outcome
    },
    pendingTimers: () => timers.size,
  }
}

async function ledger() {
  await device.settle()
  const { rows } = await servers.backend.database.query<{ outcome: Outcome | null; reserved: boolean }>(
    'select outcome, reserved_at is not null as reserved, details from live_sessions order by issued_at',
  )
  const urls = vi.mocked(fetch).mock.calls.map(([url]) => String(url))
  // Lists the requests sent, whether or not the ledger accepted them. An address ending in
  // `live-session/start` does not match and is dropped.
  return { rows, reports: urls.flatMap((url) => /live-session\/(finish|cancel)$/.exec(url)?.[1] ?? []) }
}

describe.each(PROVIDERS)('$id', ({ id, prefix, afterFailure, unanswered }) => {
  const hasLedger = afterFailure !== undefined
  // Polls until that many sessions are reserved. Without a ledger it returns at once.
  const isReserved = async (count = 1) => {
    const reserved = async () => (await ledger()).rows.filter((row) => row.reserved)
    if (hasLedger) await vi.waitFor(async () => expect(await reserved()).toHaveLength(count), patiently)
  }
  async function expectSettled(...outcomes: Outcome[]) {
    const expected = hasLedger ? outcomes : []
    await vi.waitFor(async () => expect((await ledger()).rows.map((row) => row.outcome)).toEqual(expected), patiently)
    // A repeated report would be refused and leave the rows unchanged, so the requests are counted
    // as well.
    expect((await ledger()).reports).toHaveLength(expected.length)
  }

  it('transcribes real speech and reports its usage once, logging neither words nor tokens', async () => {
    // Skips the WAV header of 44 bytes, leaving raw samples.
    const run = record(id, 'one', readFileSync(SENTENCE).subarray(44))
    await Promise.all([run.hasHeard(), isReserved()])
    run.stop()
    expect(await run.finish()).toMatchObject({ text: 'He might even have been made amiable himself.' })
    await run.isClosed()
    await expectSettled('finished')
    if (hasLedger) expect((await ledger()).rows).toMatchObject([{ details: { provider: id, wordCount: 8 } }])
    expect(run.pendingTimers()).toBe(0)

    const logged = JSON.stringify([console.log, console.warn, console.table].map((log) => vi.mocked(log).mock.calls))
    // A `token=` is allowed in the log when `[redacted`, with its bracket URL-encoded, follows it.
    expect(logged).not.toMatch(/amiable|token=(?!%5Bredacted)/)
  })

  it('buffers the audio and the end signal for a socket that opens late', async () => {
    servers.steering.tell({ path: '/speech', delay: 300, socket: { hears: 'Please send the report.' } })
    const run = record(id, 'one')
    run.stop()
    await run.hasHeard()
    expect(await run.finish()).toMatchObject({ text: 'Please send the report.' })
    await vi.waitFor(async () => expect((await ledger()).reports).toEqual(hasLedger ? ['finish'] : []), patiently)
  })

  it('waits for the final that follows the stop, even when the next recording has begun', async () => {
    servers.steering.tell({ path: '/speech', times: 1, socket: { guesses: 'The fir', hears: 'The first one.' } })
    const first = record(id, 'one')
    await Promise.all([first.hasHeard(), isReserved()])
    // Marks the stop without signalling the end of the audio, so the first run is still waiting
    // for its final when the second starts.
    live.markLiveTranscriptionStopped('one')
    // Told after the first run was heard, so that each instruction, used once, meets its own
    // socket.
    servers.steering.tell({ path: '/speech', times: 1, socket: { guesses: 'The sec', hears: 'The second one.' } })
    const second = record(id, 'two')
    await Promise.all([second.hasHeard(), isReserved(2)])
    for (const run of [first, second]) run.stop()
    expect(await Promise.all([first.finish(), second.finish()])).toMatchObject([
      { text: 'The first one.' },
      { text: 'The second one.' },
    ])
    await expectSettled('finished', 'finished')
  })

  it('fails when the connection is lost', async () => {
    const run = record(id, 'one')
    await Promise.all([run.isOpen(), isReserved()])
    run.dropConnection()
    expect(await run.outcome()).toEqual({ code: `${prefix}-live-socket-closed` })
    // The fallback satisfies the type; without a ledger `expectSettled` expects no rows, whatever
    // it is given.
    await expectSettled(afterFailure ?? 'cancelled')
  })

  it('closes its socket and releases its reservation when cancelled', async () => {
    const run = record(id, 'one')
    await Promise.all([run.isOpen(), isReserved()])
    // Asked for before the cancel, so the rejection has a handler when it comes.
    const outcome = run.outcome()
    live.cancelLiveTranscriptionSession({ runId: 'one' })
    expect(await outcome).toEqual({ code: `${prefix}-live-${hasLedger ? 'cancelled' : 'socket-closed'}` })
    await run.isClosed()
    await expectSettled('cancelled')
    expect(run.pendingTimers()).toBe(0)
  })

  it('gives up twelve seconds after the stop if there is no response', async () => {
    servers.steering.tell({ path: '/speech', socket: { isSilent: true } })
    const run = record(id, 'one')
    await run.isOpen()
    run.stop()
    const outcome = run.outcome()
    run.elapse(11_999)
    // If the run were over, `outcome` would win the race with a value; undefined means it is still
    // waiting one millisecond before the limit.
    expect(await Promise.race([outcome, device.settle()])).toBeUndefined()
    run.elapse(12_000)
    expect(await outcome).toMatchObject(unanswered)
    await run.isClosed()
    // The count covers a finish or a cancel, and the test does not pin which.
    expect((await ledger()).reports).toHaveLength(hasLedger ? 1 : 0)
  })

  it.runIf(hasLedger)('fails in a way that allows a fallback when the reservation is refused', async () => {
    servers.steering.tell({ path: '/cloud/usage/live-session/start', answer: { status: 402, body: { code: 'quota' } } })
    const run = record(id, 'one')
    await run.isClosed()
    expect(await run.outcome()).toEqual({ code: `${prefix}-live-usage-reservation-failed` })
    // The session was never reserved, and the ledger lets such a session be cancelled but not
    // finished.
    await expectSettled('cancelled')
  })
})
