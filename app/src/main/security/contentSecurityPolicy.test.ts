import type { Session } from 'electron'
import { expect, it, vi } from 'vitest'
import { buildCsp, setupContentSecurityPolicy } from './contentSecurityPolicy'

const sourcesOf = (policy: string, directive: string) =>
  policy
    .split('; ')
    .find((part) => part.startsWith(`${directive} `))
    ?.split(' ')
    .slice(1)

it('allows the live speech services, and localhost only in development', () => {
  const live = [
    "'self'",
    'https:',
    'wss://streaming.eu.assemblyai.com',
    'wss://streaming.assemblyai.com',
    'wss://api.deepgram.com',
    'wss://api.eu.deepgram.com',
    'wss://stt-rt.soniox.com',
    'wss://stt-rt.eu.soniox.com',
    'wss://api.gladia.io',
    'wss://*.gladia.io',
  ]
  const local = ['http://localhost:3000', 'ws://localhost:3000', 'ws://0.0.0.0:3000']
  expect(sourcesOf(buildCsp(false), 'connect-src')).toEqual(live)
  expect(sourcesOf(buildCsp(true), 'connect-src')).toEqual([...live, ...local])
  expect(sourcesOf(buildCsp(false), 'script-src')).toEqual(["'self'"])
  expect(sourcesOf(buildCsp(true), 'script-src')).toEqual(["'self'", "'unsafe-eval'"])
})

it('replaces the policy of a response, and leaves other headers unchanged', () => {
  const onHeadersReceived = vi.fn()
  setupContentSecurityPolicy({ webRequest: { onHeadersReceived } } as unknown as Session)
  const respond = vi.fn()
  onHeadersReceived.mock.lastCall?.[0](
    { responseHeaders: { 'content-security-policy': ["default-src 'none'"], 'Content-Type': ['text/html'] } },
    respond,
  )
  expect(respond).toHaveBeenCalledWith({
    responseHeaders: { 'Content-Security-Policy': [buildCsp(false)], 'Content-Type': ['text/html'] },
  })
})
