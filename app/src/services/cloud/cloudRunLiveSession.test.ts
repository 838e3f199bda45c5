/*
 * Exercises the live speech credential functions against a test cloud that hands back prepared
 * answers and records the requests it receives. The cases follow one path: choose an address and
 * region, post the request, check the answer for its required fields, then map it to camel-case
 * values or throw a coded error. An answer has to be prepared before the call that consumes it,
 * and the recorded requests show which regional address was used.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import {
  createAwsLiveSession,
  createDeepgramStreamingToken,
  createGeminiLiveSession,
  createGladiaLiveSession,
  createSonioxStreamingToken,
} from './cloudRunLiveSession'

// Without this, the spy on `AbortSignal.timeout` would stay in place for later tests.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const answer = { token: 'key', websocket_url: 'wss://speech.test', live_session_id: 'ledger-1' }

// Address and Soniox region are derived separately: 'EU-west' counts as European for Soniox, yet
// its request goes to us.test.
it.each([
  ['eu', 'https://eu.test/soniox/token', 'eu', 'https://api.eu.soniox.com'],
  ['EU-west', 'https://us.test/soniox/token', 'eu', 'https://api.eu.soniox.com'],
  ['global', 'https://us.test/soniox/token', 'global', 'https://api.soniox.com'],
])('requests a Soniox key for the region %s', async (region, url, sonioxRegion, sonioxApiOrigin) => {
  const cloud = openTestCloud({ region })
  // Zero is falsy, so the result falls back to the 30 seconds that were requested.
  cloud.answer({ ...answer, expires_in_seconds: 0 })
  expect(await createSonioxStreamingToken({ expiresInSeconds: 30 })).toEqual({
    token: 'key',
    websocketUrl: 'wss://speech.test',
    liveSessionId: 'ledger-1',
    expiresAt: null,
    expiresInSeconds: 30,
    maxSessionDurationSeconds: 600,
    sonioxRegion,
    sonioxApiOrigin,
  })
  expect(cloud.requests).toMatchObject([{ url, body: { expiresInSeconds: 30, maxSessionDurationSeconds: 600 } }])
})

it('does not wait for a key that would come too late', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout')
  openTestCloud().answer(answer)
  await createSonioxStreamingToken()
  expect(timeout.mock.calls).toEqual([[10_000]])
})

// The first case has status 200 but lacks `live_session_id`, so success depends on the fields as
// well as the status.
it.each([
  ['a response without a ledger id', { token: 'key', websocket_url: 'wss://speech.test' }, 200, 'soniox-token-failed'],
  ['a refusal', { code: 'no-minutes', request_id: 'r1' }, 402, 'no-minutes'],
  ['a body that is not JSON', 'Bad gateway', 502, 'soniox-token-failed'],
])('treats %s as a failure', async (_name, body, status, code) => {
  openTestCloud().answer(body, { status })
  await expect(createSonioxStreamingToken()).rejects.toMatchObject({ status, code })
})

it('refuses Gemini for the EU region, and always sends Amazon to the EU', async () => {
  const european = openTestCloud({ region: ' European ' })
  await expect(createGeminiLiveSession()).rejects.toMatchObject({ code: 'gemini-live-global-only', status: 400 })
  expect(european.requests).toEqual([])

  const cloud = openTestCloud({ region: 'global' })
  cloud.answer(answer)
  expect(await createGeminiLiveSession()).toMatchObject({ vertexLocation: 'global', token: 'key' })
  // The 800 characters are not JSON, so the first 500 become `details`, and the message is built
  // from the status.
  cloud.answer('x'.repeat(800), { status: 502, statusText: 'Bad Gateway' })
  await expect(createAwsLiveSession()).rejects.toMatchObject({
    message: 'AWS live session failed (502 Bad Gateway)',
    code: 'aws-live-session-failed',
    details: 'x'.repeat(500),
  })
  expect(cloud.requests.map(({ url }) => url)).toEqual(['https://us.test/gemini/live', 'https://eu.test/aws/live'])
})

it('does not require a ledger id for development-only providers', async () => {
  const cloud = openTestCloud()
  cloud.answer({ token: 'key' })
  expect(await createDeepgramStreamingToken()).toMatchObject({
    token: 'key',
    liveSessionId: null,
    expiresInSeconds: 60,
  })
  // A pause of 0 is a real setting and must survive, while the absent threshold becomes null.
  cloud.answer({ websocket_url: 'wss://speech.test', endpointing: 0 })
  expect(await createGladiaLiveSession()).toMatchObject({ endpointing: 0, speechThreshold: null, glossaryTerms: 0 })
})
