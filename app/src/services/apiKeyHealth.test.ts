/*
 * Runs the two key checks against a local HTTP server that picks its reply from the credential
 * header it receives. Before the tests, the base addresses of both providers are pointed at that
 * server, so the real request, header and parsing code runs without leaving the machine. The last
 * two tests replace the timeout or fetch itself, to reach outcomes in which no reply arrives.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { ownKeyAddresses } from '../shared/serviceAddresses'
import { verifyGeminiKey, verifyOpenAiKey } from './apiKeyHealth'

let server: Server

beforeAll(async () => {
  server = createServer(({ headers }, response) => {
    // OpenAI's key arrives as "Bearer <key>" and Gemini's as the bare key in its own header, so
    // one lookup serves both.
    const key = headers.authorization ?? headers['x-goog-api-key']
    if (key === 'Bearer good' || key === 'AQ.good') response.end('{}')
    else if (key === 'Bearer unanswered') return
    else if (key === 'Bearer unlucky') response.writeHead(503).end('{"error":{"message":"Overloaded"}}')
    else if (key === 'Bearer blocked') response.writeHead(403).end('<p>Sign in to this network.</p>')
    else if (key === 'Bearer restricted')
      response.writeHead(403).end('{"error":{"message":"Missing scopes: api.model.read."}}')
    else response.writeHead(401).end('{"error":{"message":"Incorrect API key"}}')
  })
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  // Changed in place: the checks read these fields at each call, so they pick up the new address.
  Object.assign(ownKeyAddresses, { openAi: address, gemini: address })
})

afterAll(() => server.close())

it.each([
  ['OpenAI', ' good ', { ok: true, isRejected: false, message: 'API key validated successfully.' }],
  ['Gemini', 'AQ.good', { ok: true, isRejected: false, message: 'API key validated successfully.' }],
  ['Gemini', 'bad', { ok: false, isRejected: true, message: 'Incorrect API key' }],
  ['OpenAI', 'unlucky', { ok: false, isRejected: false, message: 'Overloaded' }],
  ['OpenAI', 'restricted', { ok: false, isRejected: false, message: 'Missing scopes: api.model.read.' }],
  ['OpenAI', 'blocked', { ok: false, isRejected: false, message: 'Forbidden' }],
])('%s checks the key "%s": %o', async (provider, key, verdict) => {
  expect(await (provider === 'OpenAI' ? verifyOpenAiKey(key) : verifyGeminiKey(key))).toEqual(verdict)
})

it('gives no verdict when the provider never answers', async () => {
  // The argument already calls the spy, which passes through to the real timeout. The 100 ms
  // signal is then handed to the next call, the check's own, in place of 15 seconds.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.timeout(100))
  expect(await verifyOpenAiKey('unanswered')).toMatchObject({ ok: false, isRejected: false })
})

it('makes no request for an empty key, and gives no verdict without a connection', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await verifyOpenAiKey(' ')).toMatchObject({ ok: false, message: 'No API key provided' })
  // Must come before the next check, which does call fetch.
  expect(fetch).not.toHaveBeenCalled()
  expect(await verifyOpenAiKey('good')).toEqual({ ok: false, isRejected: false, message: 'Failed to fetch' })
  fetch.mockRestore()
})
