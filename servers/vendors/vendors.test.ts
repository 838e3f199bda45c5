// The vendors' own client libraries against the local versions of their services.
import { readFileSync } from 'node:fs'
import { ApiError, GoogleGenAI } from '@google/genai'
import { APIError, OpenAI } from 'openai'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { isLinux } from '../../app/testing/platform'
import { ASK_ANSWER } from '../askAnswer'
import { installSpeechModel } from '../recogniser/speechModel'
import { type Servers, startServers } from '../start'

const sentence = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'
/**
 * What the recogniser makes of `sentence`, compared word for word, so a different speech model can
 * break both transcription tests.
 */
const words = 'He might even have been made amiable himself.'

let servers: Servers
// All tests here share one set of servers, which starts only once the speech model's installation
// has finished.
beforeAll(async () => {
  await installSpeechModel()
  servers = await startServers()
})
afterAll(() => servers.stop())

/** The status of the error that the client library throws. */
const refusal = (request: Promise<unknown>) =>
  request.then(
    () => 'accepted',
    (error) => (error instanceof APIError || error instanceof ApiError ? error.status : error),
  )

describe('OpenAI', () => {
  // The client would otherwise repeat a request after a 429 and some other errors, which slows
  // down the refusal tests.
  const open = (apiKey = 'sk-good') => new OpenAI({ apiKey, baseURL: servers.addresses.openai, maxRetries: 0 })
  // The content is the same WAV data under any name, so a test can vary just the extension that
  // the server judges.
  const recording = (name = 'audio.wav') => new File([readFileSync(sentence)], name)
  const messages = [{ role: 'user' as const, content: 'Hello.' }]

  it('lists its models, and refuses an unknown key', async () => {
    const models = await open().models.list()
    // `toEqual` also compares the order, so this list has to follow the OpenAI entries of
    // `OWN_KEY_MODELS`.
    expect(models.data.map(({ id }) => id)).toEqual(['gpt-transcribe', 'gpt-6-luna'])
    expect(await refusal(open('wrong').models.list())).toBe(401)
  })

  it('answers a message', async () => {
    // The temperature is accepted only because the effort is "none"; the table below has the same
    // request without it, which gets 400.
    const request = { model: 'gpt-6-luna', messages, reasoning_effort: 'none', temperature: 0 } as const
    const { choices } = await open().chat.completions.create(request)
    expect(choices[0]).toMatchObject({ message: { content: 'Hello.' }, finish_reason: 'stop' })
  })

  it.runIf(isLinux)('transcribes a recording', async () => {
    // `languages` passes where the singular `language` gets 400. The server reads neither it nor
    // `prompt`.
    const request = { model: 'gpt-transcribe', file: recording(), prompt: 'Be exact.', languages: ['en'] }
    expect(await open().audio.transcriptions.create(request)).toMatchObject({
      text: words,
      languages: [{ code: 'en' }],
    })
  })

  // Each row's function receives a client with an accepted key. The first row ignores it and opens
  // its own, since the key itself marks the account without credit.
  it.each<[what: string, status: number, request: (client: OpenAI) => Promise<unknown>]>([
    [
      'an account without credit',
      429,
      () => open('sk-no-credit').chat.completions.create({ model: 'gpt-6-luna', messages }),
    ],
    ['a retired text model', 404, ({ chat }) => chat.completions.create({ model: 'gpt-4.1-mini', messages })],
    ['a speech model for text', 404, ({ chat }) => chat.completions.create({ model: 'gpt-transcribe', messages })],
    [
      'a temperature while reasoning',
      400,
      ({ chat }) => chat.completions.create({ model: 'gpt-6-luna', messages, temperature: 0 }),
    ],
    [
      'a retired speech model',
      404,
      ({ audio }) => audio.transcriptions.create({ model: 'whisper-1', file: recording() }),
    ],
    [
      'a single language',
      400,
      ({ audio }) => audio.transcriptions.create({ model: 'gpt-transcribe', file: recording(), language: 'en' }),
    ],
    [
      'a file name that hides its format',
      400,
      ({ audio }) => audio.transcriptions.create({ model: 'gpt-transcribe', file: recording('audio.xm4a') }),
    ],
    [
      'the retired translation of recordings',
      404,
      ({ audio }) => audio.translations.create({ model: 'whisper-1', file: recording() }),
    ],
  ])('refuses %s', async (_what, status, request) => {
    // A request that goes through yields 'accepted', which matches no status and fails the test.
    // The translation row relies on the server having no such route: Hono itself answers 404.
    expect(await refusal(request(open()))).toBe(status)
  })
})

describe('Gemini', () => {
  // One attempt in all, so that no refusal is retried.
  const open = (apiKey = 'AQ.good') =>
    new GoogleGenAI({ apiKey, httpOptions: { baseUrl: servers.addresses.gemini, retryOptions: { attempts: 1 } } })
  const model = 'gemini-3.5-flash-lite'

  it.each(['AIza-good', 'AQ.good'])('answers with the key %s', async (apiKey) => {
    const config = { responseMimeType: 'application/json' }
    const { text } = await open(apiKey).models.generateContent({ model, contents: 'Why?', config })
    expect(JSON.parse(text ?? '')).toEqual(ASK_ANSWER)
  })

  it.runIf(isLinux)('transcribes a recording', async () => {
    const inlineData = { mimeType: 'audio/wav', data: readFileSync(sentence, 'base64') }
    // The text part comes first, yet the server looks for audio among all the parts, so the result
    // is the transcript and not an echo.
    const { text } = await open().models.generateContent({
      model,
      contents: [{ text: 'Write it down.' }, { inlineData }],
    })
    expect(text).toBe(words)
  })

  it('refuses an unknown key, a retired model and more than 20 MB', async () => {
    const ask = (apiKey: string, model: string, contents = 'Why?') =>
      refusal(open(apiKey).models.generateContent({ model, contents }))
    expect(await ask('wrong', model)).toBe(400)
    expect(await ask('AQ.good', 'gemini-2.5-flash-lite')).toBe(404)
    // The text alone is 20,971,520 bytes, exactly the limit, which would still pass. The JSON
    // around it takes the request over.
    expect(await ask('AQ.good', model, 'a'.repeat(20 * 1024 * 1024))).toBe(400)
    // A key in the address could end up in a log.
    expect((await fetch(`${servers.addresses.gemini}/v1beta/models?key=AQ.good`)).status).toBe(400)
  })
})
