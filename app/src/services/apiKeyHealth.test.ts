import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { ownKeyAddresses } from '../shared/serviceAddresses'
import { verifyGeminiKey, verifyOpenAiKey } from './apiKeyHealth'

let server: Server

beforeAll(async () => {
  server = createServer(({ url = '', headers }, response) => {
    const key = headers.authorization ?? new URL(url, 'http://localhost').searchParams.get('key')
    if (key === 'Bearer good' || key === 'a&b') response.end('{}')
    else if (key === 'Bearer broken') response.writeHead(503).end('no JSON')
    else response.writeHead(401).end('{"error":{"message":"Incorrect API key"}}')
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  Object.assign(ownKeyAddresses, { openAi: address, gemini: address })
})

afterAll(() => server.close())

it.each([
  ['OpenAI', ' good ', true, 'API key validated successfully.'],
  ['Gemini', 'a&b', true, 'API key validated successfully.'],
  ['Gemini', 'bad', false, 'Incorrect API key'],
  ['OpenAI', 'broken', false, 'Service Unavailable'],
])('%s checks the key "%s": %s, %s', async (provider, key, ok, message) => {
  expect(await (provider === 'OpenAI' ? verifyOpenAiKey(key) : verifyGeminiKey(key))).toEqual({ ok, message })
})

it('makes no request for an empty key, and reports a network failure', async () => {
  const fetch = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await verifyOpenAiKey(' ')).toEqual({ ok: false, message: 'No API key provided' })
  expect(fetch).not.toHaveBeenCalled()
  expect(await verifyOpenAiKey('good')).toEqual({ ok: false, message: 'Failed to fetch' })
  fetch.mockRestore()
})
