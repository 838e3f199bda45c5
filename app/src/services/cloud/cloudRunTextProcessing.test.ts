/*
 * Checks what the text functions send to `/process-text` and how they treat the answers. Each
 * request case calls one function and compares the recorded address and the complete body. The
 * remaining cases cover unwrapping of quotation marks, error reasons, the time limit and the
 * service mode. A fresh test cloud is opened before each test, so recorded requests do not carry
 * over.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { setProviderMode } from '../providers'
import * as text from './cloudRunTextProcessing'

let cloud: ReturnType<typeof openTestCloud>
beforeEach(() => {
  cloud = openTestCloud()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * The body for a cleanup whose prompt is blank. The two spaces are trimmed to empty text, so the
 * prompt counts as absent with length 0, and the empty language hints are left out. With " Be
 * kind. " the trimmed length is 8.
 */
const cleanupFields = {
  type: 'live_cleanup',
  text: 'hello',
  prompt: '',
  enableContext: false,
  context: '',
  styleMode: 'default',
  promptName: '',
  clientPromptPresent: false,
  clientPromptLength: 0,
}

describe('the request body', () => {
  const cases: [name: string, ask: () => Promise<unknown>, body: object, host?: string][] = [
    [
      'a cleanup',
      () => text.cleanupTranscriptWithSupabase('hello', { prompt: '  ', languageHints: [] }),
      cleanupFields,
    ],
    [
      'a cleanup with every option',
      () =>
        text.cleanupTranscriptWithSupabase('hello', {
          prompt: ' Be kind. ',
          promptName: 'Kind',
          inputTurns: 0,
          languageHints: ['en'],
          glossaryTerms: ['Ada'],
          provider: ' AWS ',
          structureHint: { list: true, email: false },
        }),
      {
        ...cleanupFields,
        prompt: 'Be kind.',
        promptName: 'Kind',
        clientPromptPresent: true,
        clientPromptLength: 8,
        inputTurns: 0,
        languageHints: ['en'],
        glossaryTerms: ['Ada'],
        provider: ' AWS ',
        structureHint: { list: true, email: false },
      },
      'eu.test',
    ],
    [
      'a rewrite',
      () => text.enhanceTextWithSupabase('hello', 'Shout', false, []),
      { type: 'enhance', text: 'hello', prompt: 'Shout', enableContext: false, context: [] },
    ],
    [
      'a question',
      () => text.processContextAskWithSupabase({ prompt: 'Why?' }),
      { type: 'context_ask', prompt: 'Why?', currentSelection: '', contextItems: [], conversation: [] },
    ],
    [
      'a translation',
      () => text.processLiveTranslateWithSupabase('hello', 'de'),
      { type: 'live_translate', text: 'hello', targetLanguage: 'de', styleMode: 'default', provider: '' },
    ],
  ]
  // The host defaults to us.test. The cleanup with provider " AWS " expects eu.test, although the
  // provider is sent with its spaces.
  it.each(cases)('%s', async (_name, ask, body, host = 'us.test') => {
    await ask()
    expect(cloud.requests).toMatchObject([{ url: `https://${host}/process-text` }])
    // Compares the whole body, so an unexpected extra field fails the test too.
    expect(cloud.requests[0]?.body).toEqual(body)
  })
})

it('strips quotation marks only when they wrap the whole text', async () => {
  // Both values are wrapped in quotation marks, but only `text` loses them; `content` comes back
  // unchanged.
  cloud.answer({ text: '"Hello"', content: '"as it is"' })
  expect(await text.processPromptWithSupabase('Greet', '')).toEqual({ text: 'Hello', content: '"as it is"' })
})

// The same 429 answer gives different reasons. A cleanup prefers `message` and derives a code from
// the status, while a question prefers `error` and leaves the code undefined.
it.each([
  ['cleanup', () => text.cleanupTranscriptWithSupabase(''), { code: 'resource-exhausted', message: 'second' }],
  ['question', () => text.processPromptWithSupabase('', ''), { code: undefined, message: 'first' }],
])('a rejected %s reports the reason', async (_name, ask, reason) => {
  cloud.answer({ error: 'first', message: 'second' }, { status: 429 })
  await expect(ask()).rejects.toMatchObject({ status: 429, ...reason })
})

it('limits how long a dictation waits for its translation', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout')
  await text.processLiveTranslateWithSupabase('hello', 'de')
  // A single entry also shows that there was one attempt, since each attempt creates its own time
  // limit.
  expect(timeout.mock.calls).toEqual([[120_000]])
})

it('sends nothing in other service modes', async () => {
  setProviderMode('local')
  await expect(text.cleanupTranscriptWithSupabase('hello')).rejects.toMatchObject({
    code: 'cloud-managed-mode-required',
  })
  // The refusal has to come before anything is sent.
  expect(cloud.requests).toEqual([])
})
