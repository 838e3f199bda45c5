/*
 * Counts how often OpenAI's real client sends an upload when each answer is a 429.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { getCachedOpenAIClient } from './ownKeyClients'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

// Three tries are the first one and the client's two default retries.
it.each([
  [1, 'there is no credit', { type: 'insufficient_quota', code: 'credit_balance_exhausted', message: 'None left.' }],
  [1, 'it is too large', { code: 'rate_limit_exceeded', message: 'Request too large for the model.' }],
  [3, 'there were too many requests', { code: 'rate_limit_exceeded', message: 'Rate limit reached.' }],
])('uploads a recording %i times if OpenAI says that %s', async (tries, _reason, error) => {
  const cloud = openTestCloud()
  // More answers than the client can use, with pauses of 1 ms to keep the test fast.
  for (let index = 0; index < 5; index++) cloud.answer({ error }, { status: 429, headers: { 'retry-after-ms': '1' } })
  // A new key bypasses the cached client, which would keep the `fetch` of an earlier test.
  const client = await getCachedOpenAIClient(`sk-${crypto.randomUUID()}`)
  const file = new File(['sound'], 'recording.webm')
  await expect(client.audio.transcriptions.create({ model: 'm', file })).rejects.toMatchObject({ code: error.code })
  expect(cloud.requests).toHaveLength(tries)
})
