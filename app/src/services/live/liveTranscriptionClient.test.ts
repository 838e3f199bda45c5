/*
 * Drives the live client through its exported functions, with fake providers put into the shared
 * `liveProviders` registry. The fakes log the calls that reach them, and a test decides when a
 * socket opens and when a result is ready. The first group covers routing by run id and how long a
 * recording is kept; the second, on fake timers, covers the connect guard that sends a recording
 * to batch. Recordings live in module state, so they must be cleared after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import type { LivePcmChunk, LiveProviderId, LiveResult, LiveSessionOptions } from '../../shared/liveTranscription'
import { setProviderMode } from '../providers'
import * as live from './liveTranscriptionClient'

/**
 * Kept so that the real client can be put back after `offer` has overwritten its entry.
 */
const { soniox } = live.liveProviders
const logLiveTiming = vi.fn()

/** A fake provider that records its calls and resolves when the test tells it to. */
function offer(provider: LiveProviderId) {
  const heard: string[] = []
  const finishers = new Map<string, () => void>()
  // Holds the options of the run started last, so `open` reports the socket of that run and no
  // other.
  let options: LiveSessionOptions = {}
  // Replacing the entry is enough, because the client looks the provider up at every start.
  live.liveProviders[provider] = (given) => {
    options = given
    const { runId = '' } = given
    const result = new Promise<LiveResult>((resolve) => {
      finishers.set(runId, () => {
        // Set before resolving, because the client reads this flag synchronously when it makes
        // room for a new recording.
        run.isSettled = true
        resolve({ text: runId } as LiveResult)
      })
    })
    const run = {
      isSettled: false,
      pushChunk: (chunk: LivePcmChunk) => void heard.push(`${runId} hears ${chunk.byteLength}`),
      signalAudioEnd: () => void heard.push(`end ${runId}`),
      awaitResult: () => result,
      cancel: () => void heard.push(`cancel ${runId}`),
    }
    return run
  }
  return {
    heard,
    open: () => options.onTimingEvent?.('LIVE_SOCKET_OPEN', {}),
    finish: (runId: string) => finishers.get(runId)?.(),
  }
}

const chunk = (bytes: number) => new Uint8Array(bytes)
const text = async (runId: string) => (await live.awaitLiveTranscriptionResult({ runId })).text

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue()
  openTestPage({ desktopAPI: { logLiveTiming } })
})
afterEach(() => {
  // Without a run id or `keepStopped` this removes all recordings, stopped ones included, so none
  // leaks into the next test.
  live.cancelLiveTranscriptionSession()
  for (const provider of ['deepgram', 'local'] as const) delete live.liveProviders[provider]
  live.liveProviders.soniox = soniox
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

describe('a provider', () => {
  it('finishes one recording while receiving the next', async () => {
    const provider = offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    live.markLiveTranscriptionStopped('a')
    live.startLiveTranscriptionSession('soniox', { runId: 'b' })
    // Opens the socket of b. The socket of a is never reported as open, yet a succeeds, since its
    // result is ready before it is requested.
    provider.open()
    provider.heard.length = 0
    live.pushLiveTranscriptionPcmChunk(chunk(1), 'a')
    live.pushLiveTranscriptionPcmChunk(chunk(2), 'b')
    live.pushLiveTranscriptionPcmChunk(chunk(4), 'unknown')
    live.signalLiveTranscriptionAudioEnd({ runId: 'a' })
    live.signalLiveTranscriptionAudioEnd({ runId: 'unknown' })
    expect(provider.heard).toEqual(['a hears 1', 'b hears 2', 'end a'])
    provider.finish('a')
    expect(await text('a')).toBe('a')
    live.pushLiveTranscriptionPcmChunk(chunk(5), 'b')
    expect(provider.heard.at(-1)).toBe('b hears 5')
  })

  it('drops a recording that was replaced before it was stopped', async () => {
    offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    live.startLiveTranscriptionSession('soniox', { runId: 'b' })
    // b is still in the map, so the error carries a code. Once the map is empty, the plain "not
    // started" error is thrown instead.
    await expect(text('a')).rejects.toMatchObject({ code: 'live-session-not-found' })
    live.cancelLiveTranscriptionSession()
    await expect(text('b')).rejects.toThrow('Live transcription session was not started.')
  })

  it('cancels one recording and finishes the others', async () => {
    const provider = offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    live.markLiveTranscriptionStopped('a')
    live.startLiveTranscriptionSession('soniox', { runId: 'b' })
    live.markLiveTranscriptionStopped('b')
    provider.heard.length = 0
    live.cancelLiveTranscriptionSession({ runId: 'unknown' })
    live.cancelLiveTranscriptionSession({ runId: 'b' })
    expect(provider.heard).toEqual(['cancel b'])
    provider.finish('a')
    expect(await text('a')).toBe('a')
  })

  it('drops the oldest uncollected results, but no recording that is still finishing', async () => {
    const provider = offer('local')
    // Before i starts, eight recordings are kept. a is unfinished and is passed over, b is
    // finished and dropped, and with seven left the clean-up ends, so c survives.
    for (const runId of 'abcdefghi') {
      live.startLiveTranscriptionSession('local', { runId })
      live.markLiveTranscriptionStopped(runId)
      if (runId !== 'a') provider.finish(runId)
    }
    await expect(text('b')).rejects.toMatchObject({ code: 'live-session-not-found' })
    provider.finish('a')
    expect([await text('a'), await text('c')]).toEqual(['a', 'c'])
  })

  it('is not called when a replaced recording is cancelled or gets more audio', () => {
    const provider = offer('deepgram')
    live.startLiveTranscriptionSession('deepgram', { runId: 'a' })
    live.startLiveTranscriptionSession('deepgram', { runId: 'b' })
    // Starting b has already cancelled a; clearing the log leaves the calls that follow.
    provider.heard.length = 0
    live.pushLiveTranscriptionPcmChunk(chunk(1), 'a')
    live.signalLiveTranscriptionAudioEnd({ runId: 'a' })
    live.cancelLiveTranscriptionSession({ runId: 'a' })
    expect(provider.heard).toEqual([])
    live.cancelLiveTranscriptionSession({ runId: 'b' })
    expect(provider.heard).toEqual(['cancel b'])
  })

  it('on the device, still receives audio after the result was requested', async () => {
    setProviderMode('local')
    const provider = offer('local')
    expect(() => live.startLiveTranscriptionSession('soniox', { runId: 'a' })).toThrow('only in Vudedir Cloud mode')
    live.startLiveTranscriptionSession('local', { runId: 'a' })
    // Requesting the result leaves the recording in the map until it settles, so the next chunk
    // still reaches the run. After collection the entry is gone and chunk(2) is ignored.
    const result = text('a')
    live.pushLiveTranscriptionPcmChunk(chunk(1), 'a')
    live.signalLiveTranscriptionAudioEnd({ runId: 'a', provider: 'local' })
    expect(provider.heard.slice(-2)).toEqual(['a hears 1', 'end a'])
    provider.finish('a')
    expect(await result).toBe('a')
    live.pushLiveTranscriptionPcmChunk(chunk(2), 'a')
    expect(provider.heard.at(-1)).toBe('end a')
  })
})

describe('a recording falls back to batch', () => {
  beforeEach(() => vi.useFakeTimers())

  // The first socket opens after 3000 ms, too late even for a single byte. The second opens in
  // time, but 200,000 bytes are more than the 192,000 that a run buffers, so the beginning is
  // lost.
  it.each([
    ['opens too late', 1, 3000, 'live-connect-timeout'],
    ['has missed the start', 200_000, 1000, 'live-audio-incomplete'],
  ])('when its socket %s', async (_name, bytes, opensAfter, code) => {
    const provider = offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    live.pushLiveTranscriptionPcmChunk(chunk(bytes), 'a')
    // The expectation is attached before the timers advance; otherwise the rejection would have no
    // handler when it occurs.
    const outcome = expect(text('a')).rejects.toMatchObject({ code })
    setTimeout(provider.open, opensAfter)
    await vi.advanceTimersByTimeAsync(3000)
    await outcome
    expect(provider.heard.at(-1)).toBe('cancel a')
    expect(logLiveTiming).toHaveBeenCalledWith('LIVE_CONNECT_GUARD_FAILED', {
      runId: 'a',
      provider: 'soniox',
      reason: code,
      bytesBeforeOpen: bytes,
    })
  })

  // A full second is 16,000 samples of 2 bytes, or 32,000 bytes. At 90 % each chunk has 28,800
  // bytes and the live result is used; at 60 % it has 19,200 and the recording is rejected.
  it.each([
    [90, undefined],
    [60, 'live-audio-incomplete'],
  ])('when a busy computer has captured only %i %% of it: %s', async (percent, code) => {
    const provider = offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    provider.open()
    for (let second = 0; second <= 10; second++) {
      live.pushLiveTranscriptionPcmChunk(chunk(320 * percent), 'a')
      await vi.advanceTimersByTimeAsync(1000)
    }
    // Turns a rejection into its code, so that one assertion serves both rows.
    const outcome = text('a').catch((error) => error.code)
    provider.finish('a')
    expect(await outcome).toBe(code ?? 'a')
  })

  it('but not when its socket opens in time', async () => {
    const provider = offer('soniox')
    live.startLiveTranscriptionSession('soniox', { runId: 'a' })
    // Exactly the six seconds that fit the buffer: 16,000 * 2 * 6. The byte sent after opening
    // does not count against it.
    live.pushLiveTranscriptionPcmChunk(chunk(192_000), 'a')
    const result = text('a')
    await vi.advanceTimersByTimeAsync(2000)
    provider.open()
    live.pushLiveTranscriptionPcmChunk(chunk(1), 'a')
    // Once the socket is open, a slow result is no connect timeout.
    await vi.advanceTimersByTimeAsync(5000)
    provider.finish('a')
    expect(await result).toBe('a')
  })
})
