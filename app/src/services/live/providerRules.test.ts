// What each provider sends, and how long it waits after the stop. servers/liveProviders.test.ts covers what they share.
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import {
  connect,
  play,
  type Step,
  secondsOfAudio,
  secondsOfSpeech,
  socket,
  WebSocketClass,
} from '../../../testing/testSocket'
import * as cloud from '../cloud/supabaseCloud'
import { AssemblyAiRun } from './assemblyAi/assemblyAiRun'
import { buildWebSocketUrl, getAssemblyAiLiveModelForLanguageHints } from './assemblyAi/assemblyAiSessionUtils'
import { resolveAwsLanguageConfiguration } from './aws/awsLanguageSupport'
import { AwsTranscribeRun } from './aws/awsTranscribeRun'
import { buildDeepgramWebSocketUrl } from './deepgram/deepgramConnection'
import { resolveDeepgramRecognitionLanguage } from './deepgram/deepgramLanguageSupport'
import { DeepgramRun } from './deepgram/deepgramRun'
import { GeminiTranscribeRun } from './gemini/geminiTranscribeRun'
import { GladiaRun } from './gladia/gladiaRun'
import { SonioxRun } from './soniox/sonioxRun'
import { WhisperLiveKitRun } from './whisperLiveKit/whisperLiveKitRun'

// Vitest hoists this call above the imports, so the runs get mocked cloud functions and no request
// leaves the test.
vi.mock('../cloud/supabaseCloud')

/**
 * Steps are played in order: a number waits that many milliseconds, an object is a message from
 * the service, and 'stop' ends the audio. In the expectations, `after` counts milliseconds from
 * the last step to the result.
 */
type Case = [name: string, steps: Step[], expected: object]

const recordedUsage = () => vi.mocked(cloud.recordLiveTranscriptionUsage).mock.calls.map(([usage]) => usage)
/**
 * Binary frames become 'audio', so a test can compare the order of audio and control messages
 * without the samples.
 */
const sentMessages = () => socket.sent.map((frame) => (typeof frame === 'string' ? JSON.parse(frame) : 'audio'))

beforeEach(() => {
  // Must come before a run is created, so that its timers and clock are the simulated ones.
  vi.useFakeTimers()
  // WhisperLiveKit takes its endpoint and gateway token from this page; both reappear in the
  // socket address that its test expects.
  const page = openTestPage({ vudedirSecureStorage: { getGatewayToken: async () => 'secret' } })
  page.localStorage.setItem('vudedir_whisperlivekit_live_endpoint', 'wss://own.test/asr')
  const session = { token: 'token', websocketUrl: 'wss://speech.test/', liveSessionId: 'ledger-1', model: 'first' }
  // One answer serves all the mocked cloud functions, whichever provider asks. The check skips
  // exports that are not functions.
  for (const request of Object.values(cloud)) if (vi.isMockFunction(request)) request.mockResolvedValue(session)
})
afterEach(() => {
  vi.useRealTimers()
  // Also clears the recorded calls, so `recordedUsage()` sees the current test alone. The answers
  // are lost as well, which is why they are set before every test.
  vi.resetAllMocks()
  vi.unstubAllGlobals()
})

it('logs only the length of a dropped turn and of an unreadable frame', async () => {
  const logs = (['log', 'warn', 'table'] as const).map((method) => vi.spyOn(console, method).mockReturnValue())
  const run = await connect(new AssemblyAiRun({ WebSocketClass }))
  // Passed in raw, because the point is a frame that is not JSON. It has 14 characters, the length
  // expected in the log.
  socket.onmessage({ data: 'My password is' })
  await play(run, [{ type: 'Turn', transcript: 'Thanks for watching!', end_of_turn: true }, 'stop'])

  const logged = JSON.stringify(logs.map((log) => log.mock.calls))
  // The calls are grouped by console method and not by time, so the dropped turn can precede the
  // unreadable frame, which arrived first.
  expect(logged).toMatch(/artifact dropped.*"textLength":20.*non-json message.*"length":14/)
  expect(logged).not.toMatch(/password|watching/)
})

it.each([
  [
    'Deepgram',
    DeepgramRun,
    (transcript: string, language: string) => ({
      type: 'Results',
      is_final: true,
      channel: { alternatives: [{ transcript, languages: [{ language }] }] },
    }),
  ],
  [
    'Gladia',
    GladiaRun,
    (text: string, language: string) => ({
      type: 'transcript',
      data: { is_final: true, utterance: { text, language } },
    }),
  ],
  [
    'The relay',
    AwsTranscribeRun,
    (text: string, languageCode: string) => ({ type: 'transcript', isFinal: true, text, languageCode }),
  ],
])('%s reports the language of most of the text, not of its last word', async (_name, Run, result) => {
  // Both languages are hinted, so the hints do not decide. The Japanese sentence has 13
  // characters, "Zoom." has 5, and the later result must not win.
  const run = await connect(new Run({ WebSocketClass, languageHints: ['ja', 'en'] }))
  const answer = await play(run, [result('明日の会議は三時からです。', 'ja'), result('Zoom.', 'en'), 'stop'])
  expect(answer).toMatchObject({ languageCode: 'ja' })
})

// Every message says "One" and places its end at one second, in the unit of its service:
// milliseconds for Soniox and AssemblyAI, seconds for the others. A run can thus tell how much of
// the audio the text covers.
describe.each([
  ['Soniox', SonioxRun, { tokens: [{ text: 'One', is_final: true }], total_audio_proc_ms: 1000 }],
  [
    'Deepgram',
    DeepgramRun,
    { type: 'Results', is_final: true, channel: { alternatives: [{ transcript: 'One', words: [{ end: 1 }] }] } },
  ],
  ['Gladia', GladiaRun, { type: 'transcript', data: { is_final: true, utterance: { text: 'One', start: 0, end: 1 } } }],
  ['AssemblyAI', AssemblyAiRun, { type: 'Turn', transcript: 'One', words: [{ text: 'One', start: 0, end: 1000 }] }],
  ['WhisperLiveKit', WhisperLiveKitRun, { lines: [{ text: 'One', end: 1 }] }],
])('%s, when it hangs after the first second,', (_name, Run, firstSecond) => {
  const hang = async (...later: ArrayBufferView<ArrayBuffer>[]) => {
    const run = await connect(new Run({ WebSocketClass }))
    // Gives an early rejection a handler; the tests attach their own expectations later.
    run.awaitResult().catch(() => {})
    for (const chunk of [secondsOfSpeech(1), ...later]) run.pushChunk(chunk)
    socket.say(firstSecond)
    return run
  }
  const isIncomplete = { code: 'live-audio-incomplete' }

  it('has a complete text if only silence and a click followed', async () => {
    // A tenth of a second of sound is too short to count as missed speech, so the text stands
    // although the service never covered the last three seconds.
    const run = await hang(secondsOfAudio(3), secondsOfSpeech(0.1))
    expect(await play(run, ['stop'])).toMatchObject({ text: 'One' })
  })

  it('fails if more was said, so that the saved recording is transcribed', async () => {
    // Here a whole second of speech lies between the silences, beyond the point that the service
    // reached. Returning "One" would lose it without notice.
    const run = await hang(secondsOfAudio(1), secondsOfSpeech(1), secondsOfAudio(1))
    await expect(play(run, ['stop'])).rejects.toMatchObject(isIncomplete)
  })

  it('fails if more was said and its socket closes after the stop', async () => {
    const run = await hang(secondsOfSpeech(1))
    // Called directly instead of through `play`, so that the socket can close between the stop and
    // the result.
    run.signalAudioEnd()
    socket.close(1011)
    await expect(run.awaitResult()).rejects.toMatchObject(isIncomplete)
  })
})

describe('Deepgram', () => {
  // `end` is the end of the last word in seconds. Left out, it gives the run no position to
  // compare with the audio sent, which is how some cases below reach the longer wait.
  const result = (transcript: string, flags = {}, end?: number) => ({
    type: 'Results',
    channel: { alternatives: [{ transcript, words: [{ end }] }] },
    ...flags,
  })
  const final = (text: string, end?: number) => result(text, { is_final: true }, end)
  const speechFinal = (text: string, end?: number) => result(text, { is_final: true, speech_final: true }, end)
  const utteranceEnd = (last_word_end: number) => ({ type: 'UtteranceEnd', last_word_end })

  // The audio lasts 2 s. Words ending at 1.6 or 1.7 count as reaching its end, so 60 ms suffice;
  // an utterance ending at 1.2 does not. A final without a position waits 300 ms, and a newer
  // final starts that wait again. An empty final ends the run early when there is text already;
  // without any text the full 12 seconds pass.
  it.each<Case>([
    ['a final that reaches the end', ['stop', final('a', 1.6)], { after: 60, text: 'a' }],
    ['the end of speech', [result('gue'), 'stop', 1000, speechFinal('a', 1.5)], { after: 180, text: 'a' }],
    ['the newest of two finals', ['stop', final('a'), 250, final('b')], { after: 300, text: 'a b' }],
    ['an empty answer to Finalize', [final('a'), 'stop', final('')], { after: 80, text: 'a' }],
    ['an utterance that reaches the end', [result('a'), 'stop', utteranceEnd(1.7)], { after: 60, text: 'a' }],
    ['no earlier utterance', [result('a'), 'stop', utteranceEnd(1.2)], { source: 'safety_timeout_with_text' }],
    ['no empty final without text', ['stop', final('')], { after: 12_000, source: 'safety_timeout_empty' }],
  ])('resolves on %s', async (_name, steps, expected) => {
    const run = await connect(new DeepgramRun({ WebSocketClass }))
    run.pushChunk(secondsOfAudio(2))
    expect(await play(run, steps)).toMatchObject(expected)
  })

  it('keeps a quiet socket alive and bills its time even if the clock is set back', async () => {
    const run = await connect(new DeepgramRun({ WebSocketClass }))
    run.pushChunk(secondsOfAudio(1))
    // Sets the clock back an hour without touching the pending timers. A duration taken from
    // `Date` would turn negative; the expected 8.3 s are the 8 s before the stop plus 300 ms after
    // the final.
    vi.setSystemTime(Date.now() - 3_600_000)
    await play(run, [8000, 'stop', final('Go on.')])
    expect(sentMessages()).toContainEqual({ type: 'KeepAlive' })
    expect(recordedUsage()).toMatchObject([{ sessionDurationSeconds: 8.3 }])
  })

  it('keeps a quiet socket alive until the stop, and closes the stream', async () => {
    const run = await connect(new DeepgramRun({ WebSocketClass, languageHints: ['pl'] }))
    await vi.advanceTimersByTimeAsync(3000)
    run.pushChunk(secondsOfAudio(1))
    await play(run, [6000, 'stop'])
    // The whole list is compared, so a KeepAlive sent after Finalize would fail the test, as would
    // one in the 3 s before the first audio.
    expect(sentMessages()).toEqual(['audio', { type: 'KeepAlive' }, { type: 'Finalize' }, { type: 'CloseStream' }])
    // The session token travels as a WebSocket subprotocol.
    expect(socket.protocols).toEqual(['bearer', 'token'])
    expect(socket.url).toContain('?model=nova-3&language=pl&')
    // One second of audio was pushed, yet 6 are recorded: the time from that chunk to the stop,
    // without the 3 s of waiting before it.
    expect(recordedUsage()).toMatchObject([{ model: 'nova-3', audioDurationSeconds: 6 }])
  })

  // The given address is kept for a known host over `wss`. A host that merely starts with the
  // right name, or a `ws` address, is replaced by the EU host.
  it.each([
    ['wss://api.deepgram.com/v1/listen', 'api.deepgram.com'],
    ['wss://api.au.deepgram.com/v1/listen', 'api.au.deepgram.com'],
    ['wss://api.deepgram.com.attacker.test/v1/listen', 'api.eu.deepgram.com'],
    ['ws://api.deepgram.com/v1/listen', 'api.eu.deepgram.com'],
  ])('given %s, connects to %s', (given, host) => {
    expect(new URL(buildDeepgramWebSocketUrl(given)).host).toBe(host)
  })

  // Hints are trimmed and lower-cased, and "ko" is chosen although it comes second. A bare string
  // is not a list of hints: 'pl' gives "multi", while ['pl'] in the test above gives "pl".
  it.each([
    [['ru', 'en', 'de'], 'multi'],
    [['de', ' KO', 'tr'], 'ko'],
    [['af'], 'multi'],
    ['pl', 'multi'],
  ])('recognises %j as %s', (hints, language) => {
    expect(resolveDeepgramRecognitionLanguage(hints)).toBe(language)
  })
})

describe('AssemblyAI', () => {
  const partial = (transcript: string) => ({ type: 'Turn', transcript })
  const final = (transcript: string, turn_order?: number, words?: object[]) => ({
    ...partial(transcript),
    end_of_turn: true,
    turn_order,
    words,
  })
  // Long enough to get the shorter grace period: 2120 ms instead of the 2620 ms for "Go on".
  const elevenWords = 'one two three four five six seven eight nine ten eleven'
  // One duration is a string and the other a number; the usage record must hold the number 42.7.
  const termination = { type: 'Termination', session_duration_seconds: '42.7', audio_duration_seconds: 40 }

  // After the stop, a final waits 300 ms for another one, and the second final here starts that
  // wait again. A short partial settles after 120 ms if it arrives after the stop; if it came
  // before, the run waits out the grace period. The termination ends the wait at once.
  it.each<Case>([
    ['the last final', ['stop', final('Go on.'), 200, final('Go home.')], { after: 300, text: 'Go on. Go home.' }],
    ['a short partial', ['stop', 50, partial('Go on')], { after: 120, source: 'short_post_stop_partial' }],
    ['the grace period of a short text', [partial('Go on'), 'stop'], { after: 2620 }],
    ['the grace period of a long text', ['stop', partial(elevenWords)], { after: 2120 }],
    ['the termination', [final('Go on.'), 'stop', termination], { after: 0, source: 'termination' }],
  ])('resolves on %s', async (_name, steps, expected) => {
    expect(await play(await connect(new AssemblyAiRun({ WebSocketClass })), steps)).toMatchObject(expected)
  })

  // The first entry is the expected text. Turns are sorted by `turn_order`, and a repeated number
  // replaces the earlier turn: "Go on." takes the place of "Go up.". A partial that differs from
  // the final in case and punctuation alone adds nothing, in Cyrillic too, while new words are
  // appended. Typical phantom phrases such as "Thanks for watching!" are dropped.
  it.each<[text: string, ...turns: object[]]>([
    ['Go on. Go far. Go home.', final('Go home.', 2), final('Go up.', 0), final('Go on.', 0), final('Go far.', 1)],
    ['Send it, please.', final('Send it, please.'), partial('send it please')],
    ['Привет, Анна. как дела', final('Привет, Анна.'), partial('как дела')],
    ['Привет, Анна.', final('Привет, Анна.'), partial('привет анна')],
    ['Go on.', { ...final('Go on.'), utterance: '[ Music ]' }, final('Thanks for watching!')],
  ])('joins its turns into %j', async (text, ...turns) => {
    expect(await play(await connect(new AssemblyAiRun({ WebSocketClass })), [...turns, 'stop'])).toMatchObject({ text })
  })

  it.each<Case>([
    ['the duration that arrives after the text', [termination], { sessionDurationSeconds: 42.7 }],
    ['the open time when none arrives', [], { sessionDurationSeconds: 2, source: 'websocket-close-time' }],
  ])('bills %s', async (_name, late, expected) => {
    const run = await connect(new AssemblyAiRun({ WebSocketClass }))
    // The text is ready 300 ms after the final, so the termination, 600 ms after it, comes later.
    // Usage must therefore wait for it, and must still be recorded just once.
    await play(run, [1000, 'stop', final('Go on.'), 600, ...late])
    expect(recordedUsage()).toMatchObject([expected])
    expect(socket.readyState).toBe(3)
  })

  it('measures pauses within turns only', async () => {
    const word = (start: number, end: number, confidence?: number) => ({ text: 'go', start, end, confidence })
    // The pause inside the first turn is 900 - 500 = 400 ms. The 1600 ms up to the second turn are
    // ignored. The average, (0.72 + 0.71) / 2 = 0.715, leaves out the word without a confidence,
    // and 0.71 counts as low while 0.72 does not.
    const turns = [final('Go on.', 0, [word(0, 500, 0.72), word(900, 1400, 0.71)]), final('Go.', 1, [word(3000, 3500)])]
    const { liveMetadata } = await play(await connect(new AssemblyAiRun({ WebSocketClass })), [...turns, 'stop'])
    expect(liveMetadata).toMatchObject({
      turnCount: 2,
      maxInterWordGapMs: 400,
      pauseCountOver350Ms: 1,
      pauseCountOver500Ms: 0,
      lowConfidenceWordCount: 1,
      avgConfidence: 0.715,
    })
  })

  it.each([
    [['de-DE', 'de'], 'universal-streaming-multilingual'],
    [['en', 'ru'], 'whisper-rt'],
    [['de'], 'whisper-rt'],
  ])('recognises %j with %s', (hints, speechModel) => {
    // A term is passed in, but the query for these models has no `keyterms_prompt`.
    expect(new URL(buildWebSocketUrl('t', getAssemblyAiLiveModelForLanguageHints(hints), ['Ada'])).search).toBe(
      `?sample_rate=16000&speech_model=${speechModel}&language_detection=true&format_turns=true` +
        '&enable_extra_session_information=true&min_turn_silence=100&max_turn_silence=1000&token=t',
    )
  })

  it('sends the languages and terms to the newest model', () => {
    const model = { speechModel: 'universal-3-6-pro', languageHints: ['fr', 'xx', 'fr'], routingReason: '' }
    // All parameters are compared, so an extra one fails. The second "fr" is removed, " Ada" is
    // trimmed and "x" is too short for a term. The unknown code "xx" is kept, and stands in the
    // prompt as it is because it has no name.
    expect(Object.fromEntries(new URL(buildWebSocketUrl('t', model, [' Ada', 'x'])).searchParams)).toEqual({
      sample_rate: '16000',
      speech_model: 'universal-3-6-pro',
      mode: 'min_latency',
      language_codes: '["fr","xx"]',
      prompt: expect.stringContaining('. Expected languages: French, xx; code-switching may occur. '),
      keyterms_prompt: '["Ada"]',
      enable_extra_session_information: 'true',
      token: 't',
    })
  })
})

describe('Gladia', () => {
  const transcript = (text: string, is_final: boolean, id?: string, start?: number, end?: number) => ({
    type: 'transcript',
    data: { id, is_final, utterance: { text, start, end } },
  })
  const speechEnd = (time: number) => ({ type: 'speech_end', data: { time } })
  const [first, second] = [transcript('One', true, 'a', 0, 0.5), transcript('two', true, 'b', 0.8, 1.35)]
  // The second segment begins at character 4 of "One two", after "One" and the space that joins
  // them.
  const boundary = { segmentIndex: 1, charOffset: 4, previousAudioEndSeconds: 0.5, audioStartSeconds: 0.8 }

  // Of the 2 s of audio, a final ending at 1.35 is close enough to the end for 60 ms, while one
  // ending at 0.5 waits 300 ms for more. The end of speech settles with the partial text included.
  // A final with an id already seen is no news, so the run goes on to its timeout.
  it.each<Case>([
    ['a final at the end', [first, 'stop', second], { after: 60, liveMetadata: { segmentBoundaries: [boundary] } }],
    ['an earlier final', ['stop', first], { after: 300, text: 'One' }],
    ['the end of speech', [first, transcript('tw', false), 'stop', speechEnd(1.9)], { after: 180, text: 'One tw' }],
    ['no repeated final', [first, 'stop', first], { source: 'timeout_with_text', text: 'One' }],
  ])('resolves on %s', async (_name, steps, expected) => {
    const run = await connect(new GladiaRun({ WebSocketClass }))
    run.pushChunk(secondsOfAudio(2))
    expect(await play(run, steps)).toMatchObject(expected)
  })

  it("fails with the service's message", async () => {
    const run = await connect(new GladiaRun({ WebSocketClass }))
    socket.say({ type: 'error', data: { message: 'Too many sessions' } })
    await expect(run.awaitResult()).rejects.toMatchObject({
      code: 'gladia-live-api-error',
      message: 'Too many sessions',
    })
  })
})

describe('WhisperLiveKit', () => {
  const update = (end: number | string, more = {}) => ({ lines: [{ text: ' One ', end }], ...more })
  const late = { source: 'timeout_with_text' }

  // The audio lasts 8 s. A line ending at 7.2, here as a clock string, covers its end; one ending
  // at 6.9 does not. Even a line that ends at 8 is not enough while words are still buffered or
  // transcription time remains. `ready_to_stop` settles at once, and the empty message before it
  // does no harm.
  it.each<Case>([
    ['a line at the end', ['stop', update('0:00:07.2')], { source: 'final_result_covering_audio_tail', text: 'One' }],
    ['no earlier line', ['stop', update(6.9)], late],
    ['no line with words after it', ['stop', update(8, { buffer_transcription: 'tw' })], { ...late, text: 'One tw' }],
    ['no line while work remains', ['stop', update(8, { remaining_time_transcription: 0.2 })], late],
    ['ready_to_stop', [update(1), {}, 'stop', { type: 'ready_to_stop' }], { after: 0, text: 'One' }],
  ])('resolves on %s', async (_name, steps, expected) => {
    const run = new WhisperLiveKitRun({ WebSocketClass, language: ' DE ' })
    // More than the other providers buffer.
    run.pushChunk(secondsOfAudio(8))
    expect(await play(await connect(run), steps)).toMatchObject(expected)
    expect(socket.url).toBe('wss://own.test/asr?token=secret&mode=full&language=de')
    // Eight seconds are 256,000 bytes, all of them delivered although they were pushed before the
    // socket opened. The empty frame marks the end of the audio.
    expect(socket.sent.map((frame) => (frame as ArrayBuffer).byteLength)).toEqual([256_000, 0])
  })
})

describe('the relay', () => {
  const transcript = (text: string, isFinal: boolean, resultId?: string) => ({
    type: 'transcript',
    text,
    isFinal,
    resultId,
  })

  // Audio and stop both come before `ready`, so the start message is all that may have been sent
  // by then. On `ready` the audio must go out ahead of `finalize`.
  it('buffers the audio until it is ready, and uses only final results', async () => {
    const options = { WebSocketClass, languageHints: ['en', 'de'], preferredSpokenLanguage: 'de' }
    const run = await connect(new AwsTranscribeRun(options))
    run.pushChunk(secondsOfAudio(1))
    run.signalAudioEnd()
    const start = {
      type: 'start',
      languageCodes: ['en-US', 'de-DE'],
      preferredLanguageCode: 'de-DE',
      partialResultsStability: 'medium',
    }
    expect(sentMessages()).toEqual([start])

    // The second result with the id 'a' replaces "A" in its place, which gives "One two" and not
    // "two One". The unfinished "thr" is left out of both the text and the turn count.
    const said = [transcript('A', true, 'a'), transcript('two', true), transcript('One', true, 'a')]
    const result = await play(run, [{ type: 'ready' }, ...said, transcript('thr', false), { type: 'completed' }])
    expect(result).toMatchObject({ text: 'One two', source: 'aws_stream_completed', liveMetadata: { turnCount: 2 } })
    expect(sentMessages()).toEqual([start, 'audio', { type: 'finalize' }])
    expect(recordedUsage()).toMatchObject([
      { sessionDurationSeconds: 0.1, audioDurationSeconds: 1, region: 'eu-central-1' },
    ])
  })

  it('is not contacted for a language that Amazon Transcribe does not support', async () => {
    // There is no socket to connect here: the run must fail before it asks the cloud for a
    // session.
    const result = new AwsTranscribeRun({ WebSocketClass, languageHints: ['ga'] }).awaitResult()
    await expect(result).rejects.toMatchObject({ code: 'aws-live-unsupported-expected-language' })
    expect(cloud.createAwsLiveSession).not.toHaveBeenCalled()
  })

  // "en-GB" and "EN_us" share the base language "en", so they count as one. Six languages are too
  // many.
  it.each<[string[], string, string]>([
    [[], 'de', 'default-language'],
    [['en-GB', 'EN_us'], 'auto', 'single-language'],
    [['de'], 'de', 'preferred-language-not-in-options'],
    [['de', 'en', 'pl', 'ru', 'fr', 'ga'], '', 'too-many-expected-languages'],
  ])('resolves %j with the preference %j to %s', (hints, preferred, reason) => {
    expect(resolveAwsLanguageConfiguration(hints, preferred).reason).toBe(reason)
  })

  it('sends Gemini only supported languages, and bills the model that ran', async () => {
    const onTimingEvent = vi.fn()
    // "xx" is dropped, "pt-BR" and "pt" become one entry, and "ru" is left out after the first
    // five.
    const languageHints = ['xx', 'no', 'zh', 'pt-BR', 'pt', 'de', 'fr', 'ru']
    const run = new GeminiTranscribeRun({ WebSocketClass, languageHints, glossaryTerms: ['Ada'], onTimingEvent })
    run.pushChunk(new Uint8Array(3200))
    // The stop comes before `ready`, hence `waitedForSetup`. The model named in `ready` overrides
    // the "first" of the session, and the usage record must show it.
    await play(await connect(run), ['stop', { type: 'ready', model: 'second' }, { type: 'completed' }])
    expect(sentMessages()[0]).toEqual({
      type: 'start',
      languageCodes: ['nb-NO', 'cmn-Hans-CN', 'pt-PT', 'de-DE', 'fr-FR'],
      customVocabulary: ['Ada'],
    })
    // The calls are pairs of event name and payload, so they convert directly into an object; for
    // a repeated name the last payload counts.
    expect(Object.fromEntries(onTimingEvent.mock.calls)).toMatchObject({
      GEMINI_SETUP_READY: { queuedAudioChunks: 1, queuedAudioBytes: 3200 },
      GEMINI_AUDIO_END_SENT: { waitedForSetup: true },
    })
    expect(recordedUsage()).toMatchObject([{ model: 'second', region: 'global' }])
  })
})
