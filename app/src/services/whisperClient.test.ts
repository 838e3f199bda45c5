/*
 * Checks which service a recording or file goes to, what request is sent, which text comes back
 * and what is entered in the usage figures. Analytics, the cloud client and the factories of the
 * vendor clients are mocked, while settings, provider mode and usage figures are the real modules
 * working on a test page. The outer beforeEach gives every service a successful answer, and a test
 * replaces only the answer or setting it is about. Clips are tested first, in the managed cloud
 * and then with the user's own key; whole files, which are decoded, cut into parts and joined
 * again, come last.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage } from '../../testing/testPages'
import * as analytics from './analytics'
import { transcribeWithSupabase } from './cloud/supabaseCloud'
import { createGeminiClient, getCachedOpenAIClient, hurry } from './ownKey/ownKeyClients'
import { setProviderMode } from './providers'
import { saveByokProvider, saveFileTranscriptionSourceLanguage } from './settings/advancedSettings'
import { getStoredPrompts, saveEnableGpt, setActivePrompt, updatePrompt } from './settings/gptSettings'
import { saveLanguage } from './settings/languageSettings'
import { setStorageNamespace } from './settings/storageNamespace'
import { fingerprintApiKey, getUsageEntries } from './usage/usageStats'
import {
  type BatchTranscriptionOptions,
  cancelFileTranscription,
  transcribeAudio,
  transcribeAudioFile,
} from './whisperClient'

// Vitest hoists these calls above the imports. Every function of the three modules then returns
// undefined until beforeEach gives it an answer.
vi.mock('./analytics')
vi.mock('./cloud/supabaseCloud')
vi.mock('./ownKey/ownKeyClients')

const clip = (type = 'audio/webm;codecs=opus') => new Blob(['sound'], { type })
const createTranscription = vi.fn()
const createCompletion = vi.fn()
const generateContent = vi.fn()
/**
 * The smallest answer with a text and a finish reason. The text is there even when the reason says
 * that the answer was broken off.
 */
const fromGemini = (finishReason: string) => ({ text: 'from Gemini', candidates: [{ finishReason }] })
let keys: { openai: string; gemini: string }

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  keys = { openai: 'sk-own', gemini: 'AIza-own' }
  // The getters read keys when they are called, so a test can blank a key after this set-up and
  // have the client see it.
  const vudedirSecureStorage = { getCachedApiKey: () => keys.openai, getCachedGeminiApiKey: () => keys.gemini }
  openTestPage({ vudedirSecureStorage })
  vi.stubGlobal('FileReader', DataUrlReader)
  vi.mocked(getCachedOpenAIClient).mockResolvedValue({
    apiKey: keys.openai,
    audio: { transcriptions: { create: createTranscription } },
    chat: { completions: { create: createCompletion } },
  } as never)
  // Hands back the same client, so translations made through hurry() also end up in
  // createCompletion.
  vi.mocked(hurry).mockImplementation((client) => client)
  vi.mocked(createGeminiClient).mockResolvedValue({ models: { generateContent } } as never)
  vi.mocked(transcribeWithSupabase).mockResolvedValue({ text: 'from the cloud' })
  // The 12 and 3 tokens are what the usage test below expects as a tokenCount of 15.
  createTranscription.mockResolvedValue({ text: 'from OpenAI', usage: { input_tokens: 12, output_tokens: 3 } })
  generateContent.mockResolvedValue({ ...fromGemini('STOP'), usageMetadata: { promptTokenCount: 5 } })
})
afterEach(() => {
  // Also discards answers queued with the Once methods, which would otherwise be served to the
  // next test.
  vi.resetAllMocks()
  vi.unstubAllGlobals()
})

/** Node does not provide this. */
class DataUrlReader {
  /**
   * Stores the result before calling onload, as the handler reads it from there. The data URL
   * names no media type, so the type in a Gemini request has to come from elsewhere.
   */
  onload = () => {}
  result = ''
  async readAsDataURL(blob: Blob) {
    this.result = `data:;base64,${Buffer.from(await blob.arrayBuffer()).toString('base64')}`
    this.onload()
  }
}

/**
 * Overwrites the first stored prompt and makes it the active one. GPT has to be enabled as well,
 * because the client ignores the active prompt without it.
 */
function choosePrompt(content = 'Rhyme.') {
  const [prompt] = getStoredPrompts()
  updatePrompt(prompt?.id ?? '', { content })
  setActivePrompt(prompt?.id ?? '')
  saveEnableGpt(true)
}

it('keeps a recording on the computer in Local mode', async () => {
  setProviderMode('local')
  const refusal = {
    code: 'local-mode-cloud-blocked',
    message: 'Cloud transcription is not available in Vudedir Local.',
  }
  await expect(transcribeAudio(clip())).rejects.toMatchObject(refusal)
})

// In the cloud row a provider is chosen too, yet the 30 seconds must be entered under the managed
// key and not under the user's.
it.each([
  ['cloud', 'openai', 'cloud-managed'],
  ['bring-your-key', 'openai', 'sk-own'],
  ['bring-your-key', 'gemini', 'AIza-own'],
] as const)('records a clip in mode %s with %s chosen under %s', async (mode, provider, key) => {
  setProviderMode(mode)
  saveByokProvider(provider)
  await transcribeAudio(clip(), { durationSeconds: 30 })
  expect(getUsageEntries()).toMatchObject([{ fingerprint: fingerprintApiKey(key), totalAudioSeconds: 30 }])
})

describe('in the managed cloud', () => {
  // Each row lists only the fields that matter to it. "Rhyme." has six characters, hence
  // clientPromptLength 6, and any one of the four options below keeps the prompt back. With
  // rawPrompt the style "formal" also gives way to "raw", whereas agentMode leaves the style as it
  // is.
  it.each<[options: BatchTranscriptionOptions, sent: object]>([
    [{}, { prompt: 'Rhyme.', clientPromptPresent: true, clientPromptLength: 6, language: 'de', styleMode: undefined }],
    [
      { rawPrompt: true, styleMode: 'formal' },
      { prompt: undefined, clientPromptPresent: false, styleMode: 'raw' },
    ],
    [
      { agentMode: true, styleMode: 'formal' },
      { prompt: undefined, clientPromptLength: 0, styleMode: 'formal' },
    ],
    [{ usageContext: 'live_batch_fallback' }, { prompt: undefined, usageContext: 'live_batch_fallback' }],
    [
      { skipActivePrompt: true, languageOverride: 'fr' },
      { prompt: undefined, language: 'fr' },
    ],
  ])('%o sends %o', async (options, sent) => {
    saveLanguage('de')
    choosePrompt()
    expect(await transcribeAudio(clip(), options)).toBe('from the cloud')
    expect(vi.mocked(transcribeWithSupabase).mock.lastCall?.[1]).toMatchObject(sent)
  })

  it('treats a response without text as silence, and passes on the cause of a failure', async () => {
    vi.mocked(transcribeWithSupabase).mockResolvedValueOnce({})
    expect(await transcribeAudio(clip())).toBe('')
    // Status and code are copied onto the new error, but retryAfter is not, so a caller can reach
    // it only through cause.
    const cause = Object.assign(new Error('Slow down'), { status: 429, code: 'rate-limit', retryAfter: 3 })
    vi.mocked(transcribeWithSupabase).mockRejectedValueOnce(cause)
    const failure = {
      message: 'CLOUD_TRANSCRIPTION_FAILED',
      cause,
      status: 429,
      code: 'rate-limit',
      details: 'Slow down',
    }
    await expect(transcribeAudio(clip())).rejects.toMatchObject(failure)
  })
})

describe("with the user's own key", () => {
  beforeEach(() => setProviderMode('bring-your-key'))

  // The file name follows the type without its parameter: "audio/x-m4a" becomes audio.m4a. A
  // recording without a type is sent as WebM.
  it.each([
    ['audio/webm;codecs=opus', 'audio.webm', 'audio/webm'],
    ['Audio/x-m4a', 'audio.m4a', 'audio/x-m4a'],
    ['', 'audio.webm', 'audio/webm'],
  ])('OpenAI gets a recording of type "%s" as %s', async (type, name, sentType) => {
    expect(await transcribeAudio(clip(type), { durationSeconds: 4 })).toBe('from OpenAI')
    const { file, ...request } = createTranscription.mock.lastCall?.[0] ?? {}
    expect([file.name, file.type]).toEqual([name, sentType])
    // Compares everything except the file, so an additional field with a value would fail here.
    // The s flag lets the pattern run across line breaks in the prompt.
    expect(request).toEqual({ model: 'gpt-transcribe', prompt: expect.stringMatching(/^ROLE: .*final text\.$/s) })
    // "from OpenAI" counts as two words.
    expect(analytics.logByokUsage).toHaveBeenCalledWith({
      provider: 'openai',
      model: 'gpt-transcribe',
      durationSeconds: 4,
      wordCount: 2,
      tokenCount: 15,
      costUsd: 0,
      latencyMs: expect.any(Number),
      usageKind: 'transcription',
      status: 'success',
    })
  })

  // A row without a target expects no completion request at all: lastCall is then undefined, and
  // so is the instruction. The first row takes its language from the stored setting; the others
  // show an override or rawPrompt taking precedence over it.
  it.each<[what: string, options: BatchTranscriptionOptions, text: string, target?: string]>([
    ['a dictation', {}, 'von OpenAI', 'German'],
    ['a history entry', { languageOverride: 'fr', skipActivePrompt: true }, 'von OpenAI', 'French'],
    ['no spoken question', { rawPrompt: true }, 'from OpenAI'],
    ['nothing without a target language', { languageOverride: 'auto' }, 'from OpenAI'],
  ])('OpenAI translates %s after the transcription', async (_what, options, text, target) => {
    saveLanguage('de')
    createCompletion.mockResolvedValue({ choices: [{ message: { content: 'von OpenAI' } }] })
    expect(await transcribeAudio(clip(), options)).toBe(text)
    const instruction = createCompletion.mock.lastCall?.[0].messages[0].content
    expect(instruction).toEqual(target && expect.stringContaining(`into ${target}.`))
    // The language setting is the one to translate into. Sent as a hint, it would tell OpenAI that
    // the speaker was already using it.
    expect(createTranscription.mock.lastCall?.[0]).not.toHaveProperty('languages')
  })

  it.each([
    ['a dictation', () => transcribeAudio(clip())],
    ['a file', () => transcribeAudioFile(new File([], 'talk.mp3'))],
  ])('does not count %s in the figures of the account that has signed in meanwhile', async (_what, transcribe) => {
    createTranscription.mockImplementationOnce(async () => {
      // Switches the account while the upload is under way. The client noted the earlier namespace
      // at the start and must notice the difference when it comes to record the usage.
      setStorageNamespace('next')
      return { text: 'from OpenAI' }
    })
    await transcribe()
    expect(getUsageEntries()).toEqual([])
    expect(analytics.logByokUsage).not.toHaveBeenCalled()
  })

  // A failed translation rejects the whole call. Returning the untranslated transcript would look
  // like success to the caller.
  it('fails when OpenAI cannot translate the transcript, so that no foreign text is pasted', async () => {
    saveLanguage('de')
    createCompletion.mockRejectedValue(new Error('429'))
    await expect(transcribeAudio(clip())).rejects.toThrow('429')
  })

  // Only a text whose detected languages are all German is left alone. A mixed text is translated,
  // and so is one for which no language was reported.
  it.each([
    [['de'], 0],
    [['de', 'en'], 1],
    [['en'], 1],
    [[], 1],
  ])('has a text in %j translated into German %i times', async (codes, times) => {
    saveLanguage('de')
    createTranscription.mockResolvedValue({ text: 'Hallo.', languages: codes.map((code) => ({ code })) })
    createCompletion.mockResolvedValue({ choices: [{ message: { content: 'Hallo.' } }] })
    expect(await transcribeAudio(clip())).toBe('Hallo.')
    expect(createCompletion).toHaveBeenCalledTimes(times)
  })

  // Unlike the cloud request, a Gemini request keeps the chosen prompt with rawPrompt and merely
  // leaves out the translation. In the second row, the pattern admits no quotation mark after the
  // style, which proves that "Rhyme." was left out. "PT-br" shows that neither case nor region
  // matters when the language is named.
  it.each<[options: BatchTranscriptionOptions, message: RegExp]>([
    [{ rawPrompt: true, languageOverride: 'fr' }, /do not translate.* apply .* the text: "Rhyme\."\. Return only/],
    [{ skipActivePrompt: true, styleMode: 'formal' }, /STYLE: Use formal [^"]*$/],
    [{ languageOverride: 'PT-br' }, /"Rhyme\.".* translate the result into Portuguese\./],
    [{ agentMode: true, languageOverride: 'ja' }, /^TASK: Determine .* Strictly use ja\.$/],
  ])('the Gemini request for %o', async (options, message) => {
    saveByokProvider('gemini')
    choosePrompt()
    expect(await transcribeAudio(clip(), options)).toBe('from Gemini')
    const request = generateContent.mock.lastCall?.[0]
    // The order of the parts is fixed: the instruction first, then the sound.
    const [{ text }, { inlineData }] = request.contents[0].parts
    expect([request.model, text]).toEqual(['gemini-3.5-flash-lite', expect.stringMatching(message)])
    expect(request.config).toEqual({
      abortSignal: expect.any(AbortSignal),
      systemInstruction: expect.anything(),
      thinkingConfig: { thinkingLevel: 'MINIMAL' },
    })
    // Gemini receives the full type with its codec parameter, which the OpenAI upload drops.
    expect(inlineData).toEqual({ mimeType: 'audio/webm;codecs=opus', data: Buffer.from('sound').toString('base64') })
  })

  // An error's own code is recorded where it has one; otherwise a code is made up from the
  // provider's name. A latency is recorded only for Gemini.
  it.each([
    ['openai', { model: 'gpt-transcribe', errorCode: 'server_error', latencyMs: null }],
    ['gemini', { model: 'gemini', errorCode: 'byok-gemini-transcription-failed', latencyMs: expect.any(Number) }],
  ] as const)('records that %s failed', async (provider, record) => {
    saveByokProvider(provider)
    createTranscription.mockRejectedValue(Object.assign(new Error('500'), { code: 'server_error' }))
    generateContent.mockRejectedValue(new Error('500'))
    await expect(transcribeAudio(clip())).rejects.toThrow('500')
    expect(analytics.logByokUsage).toHaveBeenCalledWith(expect.objectContaining({ ...record, status: 'failed' }))
  })

  it('fails when the answer has no text, instead of finding no speech', async () => {
    // A string has no text property. Reading that as an empty transcript would tell the user that
    // nothing was said.
    createTranscription.mockResolvedValue('<!DOCTYPE html>')
    await expect(transcribeAudio(clip())).rejects.toMatchObject({ code: 'unreachable' })
    saveByokProvider('gemini')
    generateContent.mockResolvedValue({ promptFeedback: {} })
    await expect(transcribeAudio(clip())).rejects.toThrow('without a whole text')
  })

  // The answer does contain "from Gemini", but a text that was broken off must not pass for a
  // whole one. The finish reason becomes the error's code.
  it.each(['MAX_TOKENS', 'RECITATION'])('fails when Gemini breaks off with %s', async (code) => {
    saveByokProvider('gemini')
    generateContent.mockResolvedValue(fromGemini(code))
    await expect(transcribeAudio(clip())).rejects.toMatchObject({ code })
  })

  it('is given up after a while', async () => {
    // Every timeout signal is now aborted from the start, so the test need not wait. The OpenAI
    // request never settles, which leaves the signal as the only thing that can end the call.
    vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort('too late'))
    createTranscription.mockReturnValue(new Promise(() => {}))
    await expect(transcribeAudio(clip())).rejects.toBe('too late')
    saveByokProvider('gemini')
    // Gemini's own AbortError says nothing about the cause; the caller must get the signal's
    // reason instead.
    generateContent.mockRejectedValue(new DOMException('This operation was aborted', 'AbortError'))
    await expect(transcribeAudio(clip())).rejects.toBe('too late')
    // Polls, so that the check does not depend on generateContent having been called by the time
    // the rejection arrives.
    await vi.waitFor(() => expect(generateContent.mock.lastCall?.[0].config.abortSignal.reason).toBe('too late'))
  })

  it('requires the key of the chosen provider', async () => {
    saveByokProvider('gemini')
    // The OpenAI key is still set, so this also shows that the client does not fall back on the
    // other provider's key.
    keys.gemini = ''
    await expect(transcribeAudio(clip())).rejects.toThrow('API_KEY_MISSING')
    expect(analytics.logAnalyticsEvent).toHaveBeenCalledWith('byok_missing_key_blocked', {
      provider: 'gemini',
      source: 'transcription',
    })
  })
})

// No test in this group chooses a service mode, yet the uploads are made with the user's own
// OpenAI key.
describe('a whole file', () => {
  let file: File
  let sound: Float32Array

  beforeEach(() => {
    file = new File(['film'], 'talk.final.mp4', { type: 'video/mp4' })
    const minutes = 5
    // Five minutes at 44,100 Hz are 13,230,000 frames, enough for three parts.
    sound = new Float32Array(minutes * 60 * 44_100)
    class AudioContext {
      sampleRate = 44_100
      /**
       * Reads sound at the time of decoding, so a test can put a recording of another length in
       * its place beforehand.
       */
      decodeAudioData = async () => ({ numberOfChannels: 2, getChannelData: () => sound })
      close = async () => {}
    }
    vi.stubGlobal('AudioContext', AudioContext)
    vi.stubGlobal('OfflineAudioContext', AudioContext)
    // One answer for each part, the second blank like a silent stretch. Further uploads would get
    // "from OpenAI" from the outer set-up.
    for (const text of ['One.', ' ', 'Three.']) createTranscription.mockResolvedValueOnce({ text })
    createCompletion.mockResolvedValue({ choices: [{ message: { content: ' Eins. Drei. ' } }] })
  })

  it('is uploaded in parts and returned as one text in the target language', async () => {
    saveFileTranscriptionSourceLanguage('en')
    // A callback that throws must not stop the transcription: all three parts are still reported
    // and the text still arrives.
    const onChunkTranscribed = vi.fn(() => {
      throw new Error('The page has gone')
    })
    expect(await transcribeAudioFile(file, { onChunkTranscribed, targetLanguage: 'de' })).toBe('Eins. Drei.')
    expect(onChunkTranscribed.mock.calls).toEqual([1, 2, 3].map((done) => [done, 3]))
    // A frame takes 4 bytes, two channels of 16 bits, and each file has a header of 44 bytes. A
    // full part of 20,971,520 bytes thus holds 5,242,869 frames. Two of them leave 2,744,262
    // frames for the last part, which makes 10,977,048 + 44 bytes.
    const names = createTranscription.mock.calls.map(([{ file }]) => [file.name, file.size])
    expect(names).toEqual([
      ['talk.final-1.wav', 20_971_520],
      ['talk.final-2.wav', 20_971_520],
      ['talk.final-3.wav', 10_977_092],
    ])
    // The stored source language goes along as a hint with every part. The clean-up prompt used
    // for clips is not sent for files.
    const hints = createTranscription.mock.calls.map(([{ languages, prompt }]) => [languages, prompt])
    expect(hints).toEqual([1, 2, 3].map(() => [['en'], undefined]))
    // The parts are joined with line breaks and translated in a single request, the blank one
    // included. The spaces around the translation are trimmed.
    const [instruction, text] = createCompletion.mock.lastCall?.[0].messages ?? []
    expect([instruction.content, text.content]).toEqual([expect.stringContaining('into German.'), 'One.\n \nThree.'])
  })

  it('is uploaded without an end that is too short for OpenAI', async () => {
    const framesOfOnePart = 5_242_869
    // At 44,100 Hz, 4409 frames fall one short of a tenth of a second. This remainder is dropped,
    // as a part of its own would be refused.
    sound = new Float32Array(framesOfOnePart + 4409)
    await transcribeAudioFile(file)
    expect(createTranscription).toHaveBeenCalledTimes(1)
  })

  it("adds to its key's cost, including the translation, but not to the dictation totals", async () => {
    // The answer has no choices but does report 100 tokens, which have to be counted even though
    // no translation came of them.
    createCompletion.mockResolvedValue({ choices: [], usage: { prompt_tokens: 100 } })
    await transcribeAudioFile(file, { targetLanguage: 'de' })
    const models = {
      'gpt-transcribe': { words: 0, audioSeconds: 0, interactions: 0 },
      'gpt-6-luna': { totalTokens: 100 },
    }
    expect(getUsageEntries()).toMatchObject([{ fingerprint: fingerprintApiKey('sk-own'), models }])
  })

  // A translation cut off at the length limit would lose the end of the text, so the untranslated
  // transcript is returned. A request that fails outright rejects instead, as the test with "busy"
  // shows.
  it('keeps its whole transcript when the translation is cut off', async () => {
    createCompletion.mockResolvedValue({ choices: [{ finish_reason: 'length', message: { content: 'Eins.' } }] })
    expect(await transcribeAudioFile(file, { targetLanguage: 'de' })).toBe('One.\n \nThree.')
  })

  it('is uploaded unchanged when it cannot be decoded', async () => {
    vi.stubGlobal('AudioContext', undefined)
    expect(await transcribeAudioFile(file)).toBe('One.')
    // Compares identity: the very same File object is sent, not a copy or a part of it.
    expect(createTranscription.mock.lastCall?.[0].file).toBe(file)
    expect(createCompletion).not.toHaveBeenCalled()
  })

  it('is unreadable when it cannot be decoded, and OpenAI refuses it or would refuse its size', async () => {
    vi.stubGlobal('AudioContext', undefined)
    const refusal = Object.assign(new Error('400 Invalid file format.'), { status: 400 })
    createTranscription.mockReset().mockRejectedValue(refusal)
    await expect(transcribeAudioFile(file)).rejects.toThrow('file-unreadable')
    // One byte more than 25 MiB (26,214,400 bytes). Such a file is turned down before any upload,
    // so the call count stays at the one made for the first file.
    const film = new File([new Uint8Array(26_214_401)], 'film.avi')
    await expect(transcribeAudioFile(film)).rejects.toThrow('file-unreadable')
    expect(createTranscription).toHaveBeenCalledTimes(1)
  })

  it('is not uploaded again after a failure, except for the missing parts', async () => {
    // The reset removes the three answers queued by beforeEach. The first run then gets part one
    // and fails on part two.
    createTranscription.mockReset().mockResolvedValueOnce({ text: 'One.' }).mockRejectedValueOnce(new Error('offline'))
    createCompletion.mockRejectedValueOnce(new Error('busy'))
    const run = () => transcribeAudioFile(file, { targetLanguage: 'de' })
    await expect(run()).rejects.toThrow('offline')
    for (const text of ['Two.', 'Three.']) createTranscription.mockResolvedValueOnce({ text })
    await expect(run()).rejects.toThrow('busy')
    // No transcription answer is queued for this third run, so it succeeds only because all three
    // parts were kept and just the translation is repeated.
    expect(await run()).toBe('Eins. Drei.')
    expect(createCompletion.mock.lastCall?.[0].messages[1].content).toBe('One.\nTwo.\nThree.')

    // Success ends the keeping of parts: the same file is now uploaded afresh, all three parts of
    // it.
    createTranscription.mockResolvedValue({ text: 'Anew.' })
    expect(await transcribeAudioFile(file)).toBe('Anew.\nAnew.\nAnew.')
  })

  it('stops between two parts, and before the translation', async () => {
    // Cancelling while nothing is running must not carry over: the next run still uploads its
    // first part.
    cancelFileTranscription()
    const cancelAfter = (part: number) => (done: number) => void (done === part && cancelFileTranscription())
    const run = (part: number) =>
      transcribeAudioFile(file, { onChunkTranscribed: cancelAfter(part), targetLanguage: 'de' })
    await expect(run(1)).rejects.toThrow('Transcription cancelled')
    expect(createTranscription).toHaveBeenCalledTimes(1)
    // Cancelled after the last part, when the transcript is complete and only the translation
    // remains.
    await expect(run(3)).rejects.toThrow('Transcription cancelled')
    expect(createCompletion).not.toHaveBeenCalled()
  })

  it('stops while it is being decoded, without uploading the original instead', async () => {
    const decodeWhole = vi.spyOn(file, 'arrayBuffer')
    const transcription = transcribeAudioFile(file)
    // Called in the same tick in which the transcription began, so decoding cannot have finished.
    // A cancelled decoding must not be taken for a failed one, which would send the original file.
    cancelFileTranscription()
    await expect(transcription).rejects.toThrow('Transcription cancelled')
    expect(decodeWhole).not.toHaveBeenCalled()
    expect(createTranscription).not.toHaveBeenCalled()
  })

  it("needs the user's own OpenAI key", async () => {
    keys.openai = ''
    await expect(transcribeAudioFile(file)).rejects.toThrow('A personal API key is required to transcribe files.')
  })
})
