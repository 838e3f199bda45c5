/*
 * Checks how requests to the cloud are authorised, repeated, timed out and cancelled, and how
 * failed responses are read. The test cloud supplies the session mocks, the queued answers and the
 * list of requests sent; most tests count those requests to prove whether a retry took place. The
 * time-out test replaces `fetch` itself, since it needs a request that never ends.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { fetchCloudRunWithAuthRetry, getCloudErrorDetails, postToCloudRun } from './cloudRunClient'

let cloud: ReturnType<typeof openTestCloud>
beforeEach(() => {
  cloud = openTestCloud()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const post = () => postToCloudRun(cloud.client, 'https://us.test/any', { question: 1 })

describe('a rejected session', () => {
  it('is refreshed once, and the request sent again', async () => {
    // The second rejection proves that there is only one retry: its 401 is returned to the caller
    // instead of causing another refresh.
    for (const status of [401, 401]) cloud.answer({}, { status })
    expect((await post()).status).toBe(401)
    expect(cloud.requests.map(({ headers }) => headers.Authorization)).toEqual(['Bearer token-1', 'Bearer token-2'])
    expect(cloud.requests[1]).toMatchObject({
      headers: {
        'Content-Type': 'application/json',
        'X-Vudedir-Client': 'desktop-app',
        'X-Vudedir-Platform': 'electron',
      },
      body: { question: 1 },
    })
  })

  it("is not replaced by the next account's, which would get the recording", async () => {
    // The user's id doubles as the token. The refresh yields another user than the session that
    // was rejected, so the request must not be repeated.
    const sessionOf = (id: string) => ({ data: { session: { access_token: id, user: { id } } }, error: null }) as never
    cloud.getSession.mockResolvedValue(sessionOf('ada'))
    cloud.refreshSession.mockResolvedValue(sessionOf('bob'))
    cloud.answer({}, { status: 401 })
    expect((await post()).status).toBe(401)
    expect(cloud.requests).toHaveLength(1)
  })

  it.each([403, 429, 500])('is not refreshed after a %i', async (status) => {
    cloud.answer({}, { status })
    expect((await post()).status).toBe(status)
    expect(cloud.requests).toHaveLength(1)
  })

  it('sends nothing when there is no session at all', async () => {
    // Builds an answer without a session, with an error only if a message is given. The refresh
    // supplies the message that the caller finally sees.
    const none = (message?: string) => ({ data: { session: null }, error: message ? { message } : null }) as never
    cloud.getSession.mockResolvedValue(none())
    cloud.refreshSession.mockResolvedValue(none('Refresh Token Not Found'))
    await expect(post()).rejects.toMatchObject({ code: 'AUTH_SESSION_MISSING', message: 'Refresh Token Not Found' })
    expect(cloud.requests).toEqual([])
  })
})

it('gives each attempt its own time-out, and distinguishes a time-out from a cancel', async () => {
  const signals: AbortSignal[] = []
  vi.stubGlobal('fetch', async (_url: string, { signal }: RequestInit & { signal: AbortSignal }) => {
    signal.throwIfAborted()
    // Two entries mean two attempts. The list is never emptied, so the later send goes straight to
    // the branch that waits for its signal.
    signals.push(signal)
    if (signals.length === 1) return new Response(null, { status: 401 })
    return new Promise((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)))
  })
  const send = (options: object) => fetchCloudRunWithAuthRetry(cloud.client, 'https://us.test', () => ({}), options)
  await expect(send({ timeoutMs: 20 })).rejects.toMatchObject({ name: 'TimeoutError' })
  // The second attempt got a signal that was not yet aborted, and its own 20 ms ended it.
  expect(signals).toHaveLength(2)

  const user = new AbortController()
  const sending = send({ timeoutMs: 1000, signal: user.signal })
  // Follows without waiting, so the signal may already be aborted when `fetch` is called. No event
  // would fire then, which is why the stub checks the signal first.
  user.abort()
  await expect(sending).rejects.toMatchObject({ name: 'AbortError' })
})

// The first row has a JSON text inside `error`, and its inner status 429 wins over the outer 500.
// A plain 429 gets a default code, unless the answer brings its own. `message` is preferred to
// `error`, and an answer with neither gets a general text.
it.each([
  [
    { error: '{"error":{"code":429,"status":"RESOURCE_EXHAUSTED","message":"Slow down"}}' },
    500,
    { status: 429, code: 'RESOURCE_EXHAUSTED', message: 'Slow down' },
  ],
  [{ error: 'Busy' }, 429, { status: 429, code: 'resource-exhausted', message: 'Busy' }],
  [{ error: 'Busy', message: 'Later', code: 'own' }, 429, { status: 429, code: 'own', message: 'Later' }],
  ['Bad gateway', 502, { status: 502, code: undefined, message: 'Bad gateway' }],
  [undefined, 500, { status: 500, code: undefined, message: 'Text enhancement failed' }],
])('reads the failure %j with status %i', (answer, status, details) => {
  expect(getCloudErrorDetails(answer, status)).toMatchObject(details)
})
