// Tests the application's live speech and managed cloud clients over real sockets.

import { readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { isLinux } from '../app/testing/platform'
import { openTestDevice, startTestBackend, type TestBackend } from '../app/testing/testBackend'
import { patiently } from '../app/testing/testRealTime'
import { installSpeechModel } from './recogniser/speechModel'

const EMAIL = 'ada@example.com'
const sentence = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'
/**
 * Skips the 44 bytes of a plain WAV header, so that only samples are sent as sound.
 */
const pcm = () => readFileSync(sentence).subarray(44)

/**
 * Tests declared with this are skipped on other platforms, where the recording's fixed path cannot
 * be expected to exist.
 */
const it = test.runIf(isLinux)

/**
 * The servers are shared by all tests, while `device` is replaced before each one. Whatever a test
 * leaves in the servers has to be cleared by the hooks below.
 */
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>

beforeAll(async () => {
  await installSpeechModel()
  servers = await startTestBackend()
})
afterAll(() => servers.stop())

beforeEach(async () => {
  for (const method of ['log', 'info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  device = openTestDevice(servers)
  // A spy without a replacement still calls the function it wraps. It records the calls, which
  // `ledger` counts.
  vi.spyOn(globalThis, 'fetch')
  // Stubbed before `openWindow` imports the services, so they find the test address whether they
  // read it on loading or later.
  for (const region of ['US', 'EU']) vi.stubEnv(`VITE_${region}_CLOUD_RUN_URL`, servers.addresses.cloud)
  // The database outlives each test, and `ledger` reads the whole table.
  await servers.backend.database.query('delete from live_sessions')
  // This window serves only to sign in. Tests open their own with fresh modules, so nothing held
  // in this one's module state reaches them.
  const { sendEmailOtp, verifyEmailOtp } = await openWindow()
  await sendEmailOtp(EMAIL)
  await verifyEmailOtp({ email: EMAIL, token: servers.codeFor(EMAIL) })
})
afterEach(async () => {
  // The servers and the process carry over to the next test, so its instructions, mocks and stubs
  // must not.
  servers.steering.forget()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

/** Loads the services fresh, as in a newly opened main window. */
async function openWindow() {
  // Without the reset, the imports would return the modules already loaded, together with the
  // state of the previous window.
  vi.resetModules()
  const { ownSavedSession } = await import('../app/src/services/account/savedSession')
  ownSavedSession()
  const supabase = await import('../app/src/services/account/supabase')
  const live = await import('../app/src/services/live/liveTranscriptionClient')
  const cloud = await import('../app/src/services/cloud/supabaseCloud')
  return { ...supabase, ...live, ...cloud }
}
type Window = Awaited<ReturnType<typeof openWindow>>

/** Feeds the audio of one dictation in chunks, as a microphone would. */
function speak(window: Window, runId: string, audio: Buffer = pcm()) {
  // The last chunk may be shorter: 6000 bytes give 2732, 2732 and 536. The loop does not pause, so
  // the whole recording is handed over at once.
  for (let at = 0; at < audio.length; at += 2732) {
    // `Uint8Array.from` copies the bytes, so the client does not receive a view of the file's
    // buffer.
    window.pushLiveTranscriptionPcmChunk(Uint8Array.from(audio.subarray(at, at + 2732)), runId)
  }
}

/**
 * Starts a dictation and waits for its socket. One that is stopped earlier gives the socket only 2.5 seconds to open,
 * which a busy machine can miss. Returns the names of the run's timing events.
 */
async function dictate(window: Window, runId: string) {
  // The caller gets this same array, which keeps growing after `dictate` returns. Events that
  // arise on stopping can therefore be checked in it too.
  const events: string[] = []
  const onTimingEvent = (name: string) => void events.push(name)
  window.startLiveTranscriptionSession('soniox', { runId, startTapAt: Date.now(), onTimingEvent })
  // The audio is handed over before the socket is known to be open, so the client has to keep it
  // until it can be sent.
  speak(window, runId)
  await expect.poll(() => events, patiently).toContain('LIVE_SOCKET_OPEN')
  return events
}

/**
 * Returns the pending result without waiting for it, so that two runs can be stopped together.
 */
function stop(window: Window, runId: string) {
  window.markLiveTranscriptionStopped(runId)
  window.signalLiveTranscriptionAudioEnd({ runId, stopTapAt: Date.now() })
  return window.awaitLiveTranscriptionResult({ runId })
}

/**
 * Combines what the server recorded with how often the client tried to settle it. The rows alone
 * would not reveal a repeated request that changed nothing. Unsettled rows come last, since
 * Postgres puts nulls at the end of an ascending order.
 */
async function ledger() {
  await device.settle()
  const { rows } = await servers.backend.database.query<{ outcome: string; reserved: boolean; details: object }>(
    'select outcome, reserved_at is not null as reserved, details from live_sessions order by settled_at',
  )
  // Refused requests count as well, because the spy records a call whatever its outcome.
  const settling = vi.mocked(fetch).mock.calls.filter(([url]) => /live-session\/(finish|cancel)$/.test(String(url)))
  return { rows, requests: settling.length }
}

describe('a dictation', () => {
  it('is transcribed live and counted once', async () => {
    const window = await openWindow()
    const events = await dictate(window, 'one')
    expect(await stop(window, 'one')).toMatchObject({
      text: 'He might even have been made amiable himself.',
      languageCode: 'en',
      metrics: { resolveSource: 'finished' },
      liveMetadata: { provider: 'soniox', turnCount: 1, wordMetadataCount: 8 },
    })
    expect(await ledger()).toMatchObject({
      rows: [{ outcome: 'finished', reserved: true, details: { provider: 'soniox', wordCount: 8 } }],
      requests: 1,
    })
    expect(events).toContain('SONIOX_SESSION_SUMMARY')
  })

  it('finishes while the next one is being recorded', async () => {
    const window = await openWindow()
    // Each of the two sockets hears its own sentence, so a result delivered to the wrong run would
    // be noticed.
    servers.steering.tell({ path: '/speech', times: 1, socket: { hears: 'The first.' } })
    await dictate(window, 'one')
    // The second dictation begins only after the ledger shows the first as reserved.
    await vi.waitFor(async () => expect((await ledger()).rows).toMatchObject([{ reserved: true }]), patiently)
    // The first run is only marked as stopped here. The end of its audio is signalled by `stop`
    // further down, once the second socket is open, so the two runs overlap.
    window.markLiveTranscriptionStopped('one')
    servers.steering.tell({ path: '/speech', times: 1, socket: { hears: 'The second.' } })
    await dictate(window, 'two')
    const [first, second] = await Promise.all([stop(window, 'one'), stop(window, 'two')])
    expect([first.text, second.text]).toEqual(['The first.', 'The second.'])
    expect(await ledger()).toMatchObject({ rows: [{ outcome: 'finished' }, { outcome: 'finished' }], requests: 2 })
  })

  it('continues after a rejected token', async () => {
    const window = await openWindow()
    // Only the first request for a token is rejected, so a client that tries again can succeed.
    servers.steering.tell({ path: '/cloud/soniox', times: 1, answer: { status: 401, body: { code: 'unauthorized' } } })
    servers.steering.tell({ path: '/speech', socket: { hears: 'Hello.' } })
    const before = device.kept.session?.refresh_token
    await dictate(window, 'one')
    expect((await stop(window, 'one')).text).toBe('Hello.')
    // A new refresh token shows that the session was renewed and the request not merely repeated.
    expect(device.kept.session?.refresh_token).not.toBe(before)
    expect(await ledger()).toMatchObject({ rows: [{ outcome: 'finished' }], requests: 1 })
  })

  it('that was cancelled before its socket opened leaves no trace', async () => {
    const window = await openWindow()
    // Holds the socket back for a minute, far longer than the test needs to cancel.
    servers.steering.tell({ path: '/speech', delay: 60_000 })
    window.startLiveTranscriptionSession('soniox', { runId: 'one' })
    speak(window, 'one')
    // Requested before the cancellation, to show that a caller who is already waiting is rejected.
    const result = window.awaitLiveTranscriptionResult({ runId: 'one' })
    // Waits for the session's row, so that there is something for the cancellation to settle.
    await vi.waitFor(async () => expect((await ledger()).rows).toHaveLength(1), patiently)
    window.cancelLiveTranscriptionSession({ runId: 'one' })
    await expect(result).rejects.toMatchObject({ code: 'soniox-live-cancelled' })
    // The row itself remains, as cancelled and never reserved.
    expect(await ledger()).toMatchObject({ rows: [{ outcome: 'cancelled', reserved: false }], requests: 1 })
  })

  it('fails when the connection is lost', async () => {
    const window = await openWindow()
    servers.steering.tell({ path: '/speech', socket: { isSilent: true, closesAfter: 100 } })
    window.startLiveTranscriptionSession('soniox', { runId: 'one' })
    speak(window, 'one')
    await expect(window.awaitLiveTranscriptionResult({ runId: 'one' })).rejects.toMatchObject({
      code: 'soniox-live-socket-closed',
      closeCode: 1011,
    })
    // This socket did open before it was lost, so the run is reserved, unlike one cancelled before
    // that point.
    expect(await ledger()).toMatchObject({
      rows: [{ outcome: 'cancelled', reserved: true, details: { source: 'soniox-client-error' } }],
      requests: 1,
    })
  })

  it('reports why the speech service rejected it', async () => {
    const window = await openWindow()
    // The service's number becomes part of the client's code, 429 giving `soniox-429`, and its
    // message is passed on unchanged.
    servers.steering.tell({
      path: '/speech',
      socket: { fails: { error_code: 429, error_message: 'Too many requests' } },
    })
    window.startLiveTranscriptionSession('soniox', { runId: 'one' })
    await expect(window.awaitLiveTranscriptionResult({ runId: 'one' })).rejects.toMatchObject({
      code: 'soniox-429',
      message: 'Too many requests',
    })
    expect(await ledger()).toMatchObject({ rows: [{ outcome: 'cancelled' }], requests: 1 })
  })

  it('is counted after a restart if the ledger was unreachable', async () => {
    const window = await openWindow()
    servers.steering.tell({ path: '/speech', socket: { hears: 'Hello.' } })
    // The returned function withdraws the instruction, and calling it later makes the ledger
    // reachable again.
    const reach = servers.steering.tell({ path: '/cloud/usage/live-session/finish', refuse: true })
    await dictate(window, 'one')
    expect((await stop(window, 'one')).text).toBe('Hello.')
    // The text arrives although settling failed, and the row stays open without an outcome.
    expect((await ledger()).rows).toMatchObject([{ outcome: null, reserved: true }])

    reach()
    // The fresh modules remember nothing, so the pending event has to come from what was saved
    // outside them.
    const restarted = await openWindow()
    // Two passes at once must not both send the event. The total of 2 requests below is the
    // refused one plus a single retry; a second retry would make it 3.
    const passes = await Promise.all([restarted.flushPendingLiveUsageEvents(), restarted.flushPendingLiveUsageEvents()])
    expect(passes[0]).toMatchObject([{ ok: true }])
    expect(await restarted.flushPendingLiveUsageEvents()).toEqual([])
    expect(await ledger()).toMatchObject({ rows: [{ outcome: 'finished' }], requests: 2 })
  })
})

it('a recording falls back to batch transcription when its socket opens too late', async () => {
  const window = await openWindow()
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  // `dictate` is of no use here, because it waits for the socket to open.
  window.startLiveTranscriptionSession('soniox', { runId: 'one' })
  speak(window, 'one')
  await expect(stop(window, 'one')).rejects.toMatchObject({ code: 'live-connect-timeout' })
  const settled = { rows: [{ outcome: 'cancelled', reserved: false }], requests: 1 }
  // Polled, since the cancellation may reach the ledger after the result has been rejected.
  await vi.waitFor(async () => expect(await ledger()).toMatchObject(settled), patiently)
})

describe('the managed cloud', () => {
  it('transcribes a recording that was saved', async () => {
    const { transcribeWithSupabase } = await openWindow()
    // Sends the complete file with its header, unlike the live tests, which send bare samples.
    const { text } = await transcribeWithSupabase(new Blob([readFileSync(sentence)]))
    expect(text).toBe('He might even have been made amiable himself.')
  })

  it('fails within seconds if an expired session cannot be refreshed', async () => {
    const { transcribeWithSupabase, createSonioxStreamingToken } = await openWindow()
    const { setPreferredRegion } = await import('../app/src/services/settings/cloudSettings')
    setPreferredRegion('global')
    // One request succeeds while the servers are still connected, so the failure below comes from
    // what changes after it.
    await createSonioxStreamingToken()
    // Moves the clock two hours ahead to expire the session. Only `Date` is faked: timers must
    // keep running, or the client's own time limit would never fire.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 3_600_000 })
    onTestFinished(() => void vi.useRealTimers())
    servers.disconnect()
    // `performance.now` is not faked, so this measures real time despite the moved clock.
    const startedAt = performance.now()
    await expect(transcribeWithSupabase(new Blob([readFileSync(sentence)]))).rejects.toThrow('The session timed out')
    expect(performance.now() - startedAt).toBeLessThan(12_000)
  })

  it('times out when a cleanup takes too long', async () => {
    const { cleanupTranscriptWithSupabase } = await openWindow()
    // Shows that the same cleanup succeeds without a delay, which leaves the delay as the cause of
    // the failure below.
    expect(await cleanupTranscriptWithSupabase('so hello')).toMatchObject({ text: 'so hello' })
    // The answer takes 500 ms against a limit of 50 ms, so the limit is reached first.
    servers.steering.tell({ path: '/cloud/process-text', delay: 500 })
    const cleanup = cleanupTranscriptWithSupabase('so hello', { timeoutMs: 50 })
    await expect(cleanup).rejects.toMatchObject({ name: 'TimeoutError' })
  })
})
