import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createStreamingTokens } from './streamingToken'

const request = vi.fn<typeof fetch>()
let count: number

const answerWithTokens = () => request.mockImplementation(async () => Response.json({ token: `token ${++count}` }))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('ASSEMBLYAI_API_KEY', ' key ')
  vi.stubGlobal('fetch', request)
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  count = 0
  request.mockClear()
  answerWithTokens()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

it('requests one token with the bare key, and renews it before it expires', async () => {
  const getToken = createStreamingTokens(() => false)
  expect([await getToken(), await getToken()]).toEqual(['token 1', 'token 1'])
  const [address, options] = request.mock.calls[0] ?? []
  expect(String(address)).toMatch(/^https:.*\/v3\/token\?expires_in_seconds=300&max_session_duration_seconds=600$/)
  expect(options?.headers).toEqual({ Authorization: 'key' })
  await vi.advanceTimersByTimeAsync(280_000)
  expect(await getToken()).toBe('token 2')
})

it('reuses a token until shortly before it expires when renewal fails', async () => {
  const getToken = createStreamingTokens(() => false)
  await getToken()
  request.mockImplementation(async () => new Response('busy', { status: 503 }))
  await vi.advanceTimersByTimeAsync(294_000)
  expect(await getToken()).toBe('token 1')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await getToken()).toBeUndefined()
  request.mockRejectedValue(new Error('offline'))
  expect(await getToken()).toBeUndefined()
  answerWithTokens()
  expect(await getToken()).toBe('token 2')
})

it('sends nothing in Local mode or without a key', async () => {
  expect(await createStreamingTokens(() => true)()).toBeUndefined()
  vi.stubEnv('ASSEMBLYAI_API_KEY', '')
  expect(await createStreamingTokens(() => false)()).toBeUndefined()
  expect(request).not.toHaveBeenCalled()
})
