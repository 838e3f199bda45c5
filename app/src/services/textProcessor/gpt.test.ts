/*
 * Sends dictations through enhanceWithContext to local servers that take the place of the OpenAI
 * and Gemini addresses. Each test steers the next answers, calls the function and checks both the
 * returned text and the request bodies collected by a wrapped fetch. The servers are shared by all
 * tests, while keys, settings, the request list and the wrapper are set up anew before each one.
 * Failures must show up as the original text, never as a rejected promise.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { type Servers, startServers } from '../../../../servers/start'
import { openTestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'
import type { HistoryEntry } from '../../shared/historyEntry'
import { ownKeyAddresses } from '../../shared/serviceAddresses'
import { setProviderMode } from '../providers'
import { saveByokProvider } from '../settings/advancedSettings'
import { saveEnableContext, saveEnableGpt, saveGptPrompt } from '../settings/gptSettings'
import { addTranscriptionToHistory } from '../settings/historySettings'
import { getUsageEntries } from '../usage/usageStats'
import { enhanceWithContext } from './gpt'

let servers: Servers
beforeAll(async () => {
  servers = await startServers()
  // The shared address object is changed in place, so code that imported it sees the local
  // addresses too. This has to happen before the first request.
  Object.assign(ownKeyAddresses, { openAi: servers.addresses.openai, gemini: `${servers.addresses.gemini}/v1beta` })
})
afterAll(() => servers.stop())

let requests: Record<string, unknown>[]
let keys: { openai: string; gemini: string }
beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  // The page's key getters read this variable on each call, so a test can change a key after the
  // page has been opened.
  keys = { openai: 'sk-good', gemini: 'AIza-good' }
  openTestPage({
    vudedirSecureStorage: { getCachedApiKey: () => keys.openai, getCachedGeminiApiKey: () => keys.gemini },
  })
  setProviderMode('bring-your-key')
  saveEnableGpt(true)
  saveGptPrompt('Be brief.')
  // The real fetch is taken before the stub replaces it; otherwise the recorder would call itself
  // without end. Each body is parsed as JSON, so a request without one would throw here.
  const { fetch } = globalThis
  requests = []
  vi.stubGlobal('fetch', (address: string, options: RequestInit) => {
    requests.push(JSON.parse(String(options.body)))
    return fetch(address, options)
  })
})
// Steering and fake timers would otherwise leak into the next test, and its setup could wrap this
// test's fetch recorder in another one.
afterEach(() => {
  servers.steering.forget()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * Builds a minimal answer in each service's own format. For Gemini the cut-off case ends with
 * RECITATION, which must be treated as unfinished just like OpenAI's "length".
 */
const answers = {
  openai: (text: string, isCutOff = false) => ({
    choices: [{ index: 0, message: { role: 'assistant', content: text }, finish_reason: isCutOff ? 'length' : 'stop' }],
  }),
  gemini: (text: string, isCutOff = false) => ({
    candidates: [{ content: { role: 'model', parts: [{ text }] }, finishReason: isCutOff ? 'RECITATION' : 'STOP' }],
  }),
}

describe.each(['openai', 'gemini'] as const)('rewriting with %s', (provider) => {
  const path = `/${provider}`
  const answer = (text: string, isCutOff?: boolean) =>
    servers.steering.tell({ path, answer: { body: answers[provider](text, isCutOff) } })
  beforeEach(() => saveByokProvider(provider))

  it('rewrites the text', async () => {
    answer('«Shorter.»')
    expect(await enhanceWithContext('Much too long.')).toBe('Shorter.')
  })

  // Nothing is steered here, so the local server's default answer applies: it returns only the
  // current dictation, although the request also carried the earlier one.
  it('gets the text back unchanged from the local service, without the earlier dictations', async () => {
    addTranscriptionToHistory({ timestamp: 1, text: 'An earlier one.' })
    expect(await enhanceWithContext('Dear Ada,\n\nthank you.')).toBe('Dear Ada,\n\nthank you.')
    expect(JSON.stringify(requests)).toContain('An earlier one.')
  })

  // The preparations are functions because the table is built before the hooks have set the
  // servers and keys. An answer of "" is empty only once its wrapping quotes are stripped. None of
  // these failures may cause a second request.
  it.each([
    ['a truncated answer', () => answer('Much', true)],
    ['an empty answer', () => answer('""')],
    ['a rejected key', () => Object.assign(keys, { openai: 'bad', gemini: 'bad' })],
  ])('returns the original text after %s', async (_name, prepare) => {
    prepare()
    expect(await enhanceWithContext('Much too long.')).toBe('Much too long.')
    expect(requests).toHaveLength(1)
  })

  it('tries twice, with a time-out of 15 seconds each', async () => {
    servers.steering.tell({ path, delay: 60_000 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    // The call is not awaited, since it settles only after the faked clock has moved on. Each
    // round waits for its request before advancing 15 seconds, so that the time counts against the
    // right attempt. The second time-out yields the original text.
    let enhanced: string | undefined
    void enhanceWithContext('Much too long.').then((text) => {
      enhanced = text
    })
    for (const tries of [1, 2]) {
      await vi.waitFor(() => expect(requests).toHaveLength(tries), patiently)
      expect(enhanced).toBeUndefined()
      await vi.advanceTimersByTimeAsync(15_000)
    }
    await vi.waitFor(() => expect(enhanced).toBe('Much too long.'), patiently)
  })

  it('sends no request when prompts are off or the key is missing', async () => {
    saveEnableGpt(false)
    expect(await enhanceWithContext('text')).toBe('text')
    saveEnableGpt(true)
    // Both keys are emptied because this test runs once for each provider.
    Object.assign(keys, { openai: '', gemini: '' })
    expect(await enhanceWithContext('text')).toBe('text')
    expect(requests).toEqual([])
  })
})

// A pause of one second is short enough for a second attempt, which gets the good answer. With 40
// seconds, or a date an hour ahead, the original text comes back after a single request.
it.each([
  ['1', 2, 'Shorter.'],
  ['40', 1, 'Much too long.'],
  [new Date(Date.now() + 3_600_000).toUTCString(), 1, 'Much too long.'],
])('does not wait for long when OpenAI asks for a pause of %s', async (pause, tries, text) => {
  const busy = { status: 429, headers: { 'Retry-After': pause }, body: { error: { message: 'Slow down' } } }
  servers.steering.tell({ path: '/openai', times: 1, answer: busy })
  servers.steering.tell({ path: '/openai', answer: { body: answers.openai('Shorter.') } })
  expect(await enhanceWithContext('Much too long.')).toBe(text)
  expect(requests).toHaveLength(tries)
})

// The current mode is cloud, but the mode passed with the dictation decides, so the text still
// goes to OpenAI.
it('keeps a dictation with the service of its own mode when the mode changes', async () => {
  setProviderMode('cloud')
  servers.steering.tell({ path: '/openai', answer: { body: answers.openai('Shorter.') } })
  expect(await enhanceWithContext('Much too long.', 'bring-your-key')).toBe('Shorter.')
})

// The empty content makes the function fall back to the original text, yet the 30 prompt and 4
// completion tokens must still be counted.
it('records OpenAI token usage even for an empty answer', async () => {
  const body = { ...answers.openai(''), usage: { prompt_tokens: 30, completion_tokens: 4 } }
  servers.steering.tell({ path: '/openai', answer: { body } })
  await enhanceWithContext('Much too long.')
  expect(getUsageEntries()).toMatchObject([{ totalPromptTokens: 30, totalCompletionTokens: 4 }])
})

// Ineligible entries are filtered out before the last five are taken. Otherwise the file entry and
// the Local mode one would use up two places and leave only dictations 6, 5 and 4. As it is, 6 to
// 2 are sent and 1 drops out.
it('sends the five newest eligible dictations as context unless context is off', async () => {
  const entry = (timestamp: number, kind?: HistoryEntry['kind']) =>
    addTranscriptionToHistory({ timestamp, kind, text: `${kind ?? 'dictation'} ${timestamp}` })
  for (const timestamp of [1, 2, 3, 4, 5, 6]) entry(timestamp)
  entry(7, 'file')

  addTranscriptionToHistory({ text: 'dictated in Local mode', timestamp: 100, serviceMode: 'local' })
  await enhanceWithContext('The text.')
  saveEnableContext(false)
  await enhanceWithContext('The text.')
  // The bodies are in sending order: the first call had context on, the second off. Message 0
  // holds the instructions and message 1 the text.
  const [withContext, without] = requests.map(({ messages }) => messages as { role: string; content: string }[])
  expect(withContext?.[1]?.content).toMatch(
    /^Previous transcripts for context \(most recent first\):\n- dictation 6\n- dictation 5\n- dictation 4\n- dictation 3\n- dictation 2\n\nProcess .*:\n\nThe text\.$/,
  )
  expect(withContext?.[0]?.content).toMatch(/^Be brief\.\nStrict instructions: .* reference ONLY/)
  // With context off, both the list of earlier dictations and the sentence explaining it must be
  // gone.
  expect(without?.[1]?.content).toMatch(/^Process/)
  expect(without?.[0]?.content).not.toContain('reference ONLY')
})
