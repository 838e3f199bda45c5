/*
 * Pins the exact source lists, order included, that `buildCsp` gives for connections and scripts
 * with its flag off and on.
 */
import { expect, it } from 'vitest'
import { buildCsp } from './contentSecurityPolicy'

/**
 * The space after the name stops `script-src` from matching a longer name such as
 * `script-src-elem`. An absent directive gives undefined, which fails the comparison with a list.
 */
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
