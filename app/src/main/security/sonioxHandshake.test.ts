/*
 * Plays the browser's part in a handshake: keys are queued through the module, then the captured
 * header listener is called with a URL and its answer inspected. The queue belongs to the module
 * and outlives a test, so each test must leave it empty.
 */
import type { Session } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { addKeyToNextSonioxHandshake, setupSonioxHandshakes } from './sonioxHandshake'

const SONIOX = 'wss://stt-rt.eu.soniox.com/transcribe-websocket'

const onBeforeSendHeaders = vi.fn()

beforeEach(() => {
  // Must come before a key is added, so that its expiry runs on the fake clock.
  vi.useFakeTimers()
  setupSonioxHandshakes({ webRequest: { onBeforeSendHeaders } } as unknown as Session)
})
afterEach(() => vi.useRealTimers())

/** The headers that the application sets on a request. */
function headersOf(url: string) {
  const respond = vi.fn()
  onBeforeSendHeaders.mock.lastCall?.[0]({ url, requestHeaders: { 'User-Agent': 'Vudedir' } }, respond)
  return respond.mock.lastCall?.[0].requestHeaders
}

it('adds each key to one Soniox handshake, and to no other request', () => {
  addKeyToNextSonioxHandshake('temp:one')
  addKeyToNextSonioxHandshake('temp:two')
  // The first address differs only in its scheme, the second in its host. Neither may use up a
  // key, so `temp:one` is still there for the next request.
  for (const other of ['https://stt-rt.eu.soniox.com/transcribe-websocket', 'wss://example.com/transcribe-websocket'])
    expect(headersOf(other)).toBeUndefined()
  expect(headersOf(SONIOX)).toEqual({ 'User-Agent': 'Vudedir', Authorization: 'Bearer temp:one' })
  expect(headersOf(SONIOX)).toMatchObject({ Authorization: 'Bearer temp:two' })
  expect(headersOf(SONIOX)).toBeUndefined()
})

it('forgets a key whose socket was never opened', () => {
  addKeyToNextSonioxHandshake('temp:one')
  // Exactly the time after which a waiting key is dropped.
  vi.advanceTimersByTime(5000)
  expect(headersOf(SONIOX)).toBeUndefined()
})
