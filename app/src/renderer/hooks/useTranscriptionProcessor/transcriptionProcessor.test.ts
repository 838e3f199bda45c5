import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../../testing/testPages'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { LiveResult } from '../../../shared/liveTranscription'
import type { DictationProgress, StoppedRecording, TranscriptionServices } from './dictationRun'
import { createTranscriptionProcessor } from './transcriptionProcessor'

const NOW = 1_800_000_000_000

let page: TestPage
let history: HistoryEntry[]
let pasted: string[]
let statuses: unknown[]
let progress: Partial<DictationProgress>
/** Answers of the live service by run id, given by the tests. */
let live: Map<string, ReturnType<typeof openResult>>
let services: TranscriptionServices
let insertTextAndWait: (text: string) => Promise<boolean>
let saveAudio: () => Promise<{ success: boolean }>
let processor: ReturnType<typeof createTranscriptionProcessor>

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {})
  history = []
  pasted = []
  statuses = []
  progress = {}
  live = new Map()
  insertTextAndWait = async (text) => Boolean(pasted.push(text))
  saveAudio = async () => ({ success: true })
  page = openTestPage({
    desktopAPI: {
      insertTextAndWait: (text: string) => insertTextAndWait(text),
      sendTranscriptionStatus: (...status: unknown[]) => statuses.push(status.length > 1 ? status : status[0]),
      logLiveTiming: () => {},
      audio: { saveAudio: () => saveAudio() },
    },
  })
  const change = (timestamp: number, changes: Partial<HistoryEntry>) => {
    const entry = history.find((each) => each.timestamp === timestamp)
    return entry ? Object.assign(entry, changes) : null
  }
  services = {
    awaitLiveTranscriptionResult: ({ runId }) => resultOf(runId).promise,
    transcribeAudio: async () => 'from the clip',
    analyzeAudioContent: async () => ({ hasSpeech: true, durationSeconds: 3 }),
    translateText: async (text, language) => ({ text: `${text} in ${language}` }),
    cleanUpText: async (text) => ({ text, latencyMs: 1 }),
    history: {
      getTranscriptionHistory: () => history,
      addTranscriptionToHistory: (entry) => history.push({ ...entry }),
      updateTranscriptionHistoryEntry: change,
      cancelTranscriptionHistoryEntry: (timestamp) => change(timestamp, { status: 'cancelled', error: 'CANCELLED' }),
    },
    logAnalyticsEvent: () => {},
  }
  restartProcessor()
})

/** It takes the services as they are now. */
function restartProcessor() {
  processor = createTranscriptionProcessor(services, {
    show: (changes) => Object.assign(progress, changes),
    scheduleReadyHint: () => {},
    showApiKeyDialog: () => statuses.push('dialog'),
  })
}

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

function openResult() {
  let resolve: (result: LiveResult) => void = () => {}
  let reject: (error: unknown) => void = () => {}
  const promise = new Promise<LiveResult>((...settlers) => {
    ;[resolve, reject] = settlers
  })
  return { promise, resolve, reject }
}

function resultOf(runId: string) {
  const result = live.get(runId) ?? openResult()
  live.set(runId, result)
  return result
}

const hear = (runId: string, text: string) =>
  resultOf(runId).resolve({ text, languageCode: 'en', metrics: { sessionId: runId } as LiveResult['metrics'] })

const fail = (runId: string, code: string) => resultOf(runId).reject(Object.assign(new Error(code), { code }))

/** A dictation in Cloud mode, just stopped. */
function dictate(runId: string, facts: Partial<StoppedRecording> = {}) {
  page.localStorage.setItem('vudedir-device-provider-mode', facts.serviceMode ?? 'cloud')
  processor.expectRecording(runId)
  return processor.process({
    runId,
    mode: 'transcription',
    liveProvider: 'soniox',
    serviceMode: 'cloud',
    storageNamespace: 'anon',
    snapshot: {},
    audioBlob: new Blob([new Uint8Array(2048)]),
    ...facts,
  })
}

describe('a live dictation', () => {
  it('arrives at the caret and in the history', async () => {
    const done = dictate('a')
    hear('a', ' Good morning. ')
    await done
    expect(pasted).toEqual(['Good morning. '])
    expect(history).toMatchObject([
      { timestamp: NOW, audioTimestamp: NOW, text: 'Good morning.', status: 'completed', serviceMode: 'cloud' },
    ])
    expect(statuses).toEqual([['transcribing', { recordingMode: 'transcription' }], 'completed'])
    expect(progress.isTranscribing).toBe(false)
  })

  it('waits for no saved recording', async () => {
    saveAudio = () => new Promise(() => {})
    void dictate('a')
    hear('a', 'Hello')
    await vi.advanceTimersByTimeAsync(0)
    expect(pasted).toEqual(['Hello '])
  })

  it('is translated when the user writes in another language', async () => {
    page.localStorage.setItem('anon::whisper_language', 'de')
    const done = dictate('a')
    hear('a', 'Hello')
    await done
    expect(pasted).toEqual(['Hello in de '])
  })
})

describe('a text that needs tidying', () => {
  const heard = 'first of all we should buy bread and milk and then we should ring the others'

  it('is tidied in the cloud by the prompt that the user chose', async () => {
    const prompt = { id: '1', name: 'Polite', content: 'Be polite.', isActive: true, isVisible: true }
    page.localStorage.setItem('anon::prompts', JSON.stringify([prompt]))
    page.localStorage.setItem('anon::enable_gpt', 'true')
    const cleanUpText = vi.spyOn(services, 'cleanUpText').mockResolvedValue({ text: 'Please buy bread.', latencyMs: 1 })
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    await done
    expect(pasted).toEqual(['Please buy bread. '])
    expect(cleanUpText.mock.calls).toMatchObject([[heard, { prompt: 'Be polite.', promptName: 'Polite' }]])
  })

  it('is pasted as it was heard when the cloud fails', async () => {
    services.cleanUpText = () => Promise.reject(new DOMException('Too late', 'TimeoutError'))
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    await done
    expect(pasted).toEqual([`${heard} `])
  })

  it('does not hold up a cancel', async () => {
    services.cleanUpText = (_text, { signal } = {}) =>
      new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
    restartProcessor()
    const done = dictate('a')
    hear('a', heard)
    await vi.advanceTimersByTimeAsync(1)
    processor.cancel('a')
    await done
    expect(pasted).toEqual([])
    expect(history).toMatchObject([{ status: 'cancelled' }])
  })
})

describe('several dictations', () => {
  it('are pasted in the order in which they were spoken, the older ones without a word', async () => {
    const first = dictate('a')
    const second = dictate('b')
    hear('b', 'two')
    await vi.advanceTimersByTimeAsync(14_999)
    expect(pasted).toEqual([])
    statuses = []
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one ', 'two '])
    expect(statuses).toEqual(['completed'])
  })

  it('wait only once for one that is stuck', async () => {
    void dictate('a')
    const second = dictate('b')
    hear('b', 'two')
    await vi.advanceTimersByTimeAsync(15_000)
    await second
    expect(pasted).toEqual(['two '])
    const third = dictate('c')
    hear('c', 'three')
    await vi.advanceTimersByTimeAsync(0)
    await third
    expect(pasted).toEqual(['two ', 'three '])
  })

  it.each([
    [0, 'two ', ['cancelled', 'completed'], []],
    [1, 'one ', ['completed', 'cancelled'], ['completed']],
  ])('go on when entry %i is cancelled in the history', async (index, text, outcomes, told) => {
    const first = dictate('a')
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    await vi.advanceTimersByTimeAsync(1)
    statuses = []
    processor.cancelEntry(history[index] as HistoryEntry)
    expect(statuses).toEqual(told)
    hear('a', 'one')
    hear('b', 'two')
    await Promise.all([first, second])
    expect(pasted).toEqual([text])
    expect(history.map(({ status }) => status)).toEqual(outcomes)
  })

  it('never paste one that is cancelled while it waits for its turn', async () => {
    const first = dictate('a')
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    hear('b', 'two')
    await vi.advanceTimersByTimeAsync(1)
    processor.cancel('b')
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one '])
    expect(history.map(({ status }) => status)).toEqual(['completed', 'cancelled'])
  })

  it('go on when the newest is cancelled', async () => {
    const first = dictate('a')
    await vi.advanceTimersByTimeAsync(1)
    const second = dictate('b')
    await vi.advanceTimersByTimeAsync(0)
    processor.cancel('b')
    fail('b', 'soniox-live-cancelled')
    hear('a', 'one')
    await Promise.all([first, second])
    expect(pasted).toEqual(['one '])
    expect(history.map(({ status }) => status)).toEqual(['completed', 'cancelled'])
    expect(processor.hasActiveTranscription()).toBe(false)
  })
})

it('can be cancelled while the cloud does not answer', async () => {
  services.transcribeAudio = () => new Promise(() => {})
  restartProcessor()
  const done = dictate('a')
  fail('a', 'live-connect-timeout')
  await vi.advanceTimersByTimeAsync(0)
  processor.cancel('a')
  await done
  expect(history).toMatchObject([{ status: 'cancelled' }])
})

it('uploads nothing and reports no work after a cancel during the speech check', async () => {
  const transcribeAudio = vi.spyOn(services, 'transcribeAudio')
  restartProcessor()
  const done = dictate('a', { serviceMode: 'bring-your-key', liveProvider: null })
  processor.cancel('a')
  await done
  expect(transcribeAudio).not.toHaveBeenCalled()
  expect(statuses).toEqual([])
  expect(history).toMatchObject([{ status: 'cancelled', audioTimestamp: NOW }])
})

it('offers nothing to cancel once the paste is requested', async () => {
  insertTextAndWait = () => new Promise(() => {})
  progress.isTranscribing = true
  void dictate('a')
  hear('a', 'Hello')
  await vi.advanceTimersByTimeAsync(0)
  expect(progress).toEqual({ isTranscribing: false, shortcutInfo: 'Pasting result...' })
})

it('transcribes the clip when the live run was lost', async () => {
  const done = dictate('a')
  fail('a', 'live-connect-timeout')
  await done
  expect(pasted).toEqual(['from the clip '])
})

it('transcribes the clip when AssemblyAI heard what nobody said', async () => {
  const done = dictate('a', { liveProvider: 'assemblyai' })
  hear('a', 'Thank you for watching.')
  await done
  expect(pasted).toEqual(['from the clip '])
})

it('takes the live text of a recording whose microphone disappeared', async () => {
  const done = dictate('a', { audioBlob: null })
  hear('a', 'said before')
  await done
  expect(pasted).toEqual(['said before '])
  expect(history).toMatchObject([{ audioTimestamp: null, status: 'completed' }])
})

describe('the user learns that', () => {
  it('the paste was refused, and still finds the text in the history', async () => {
    insertTextAndWait = async () => false
    const done = dictate('a')
    hear('a', 'Hello')
    await done
    expect(statuses.slice(1)).toEqual(['error', 'completed'])
    expect(history).toMatchObject([{ text: 'Hello', status: 'completed' }])
  })

  it('nothing was said', async () => {
    const done = dictate('a')
    hear('a', ' ')
    await done
    expect(statuses.slice(1)).toEqual(['no-speech', 'completed'])
    expect(history).toMatchObject([{ status: 'failed', error: 'NO_SPEECH_DETECTED' }])
  })

  it('the microphone failed, when neither clip nor live run holds a word', async () => {
    const done = dictate('a', { audioBlob: null })
    hear('a', '')
    await done
    expect(statuses.slice(1)).toEqual(['mic-error'])
  })

  it('no key or a refused one stands in the way of the transcription', async () => {
    const own = { serviceMode: 'bring-your-key', liveProvider: null } as const
    services.transcribeAudio = async () => null
    restartProcessor()
    await dictate('a', own)
    expect(statuses.slice(1)).toEqual([['regenerate-needed', { timestamp: NOW }]])
    expect(history).toMatchObject([{ status: 'failed', error: 'TRANSCRIPTION_FAILED' }])
  })
})

it('stays in the history of who spoke, also when somebody else signs in meanwhile', async () => {
  const add = vi.spyOn(services.history, 'addTranscriptionToHistory')
  const update = vi.spyOn(services.history, 'updateTranscriptionHistoryEntry')
  const done = dictate('a', { storageNamespace: 'user-1' })
  hear('a', 'Hello')
  await done
  expect([add.mock.lastCall?.[1], update.mock.lastCall?.[2]]).toEqual(['user-1', 'user-1'])
})

it('leaves an entry alone that the user has transcribed anew', async () => {
  const done = dictate('a')
  await vi.advanceTimersByTimeAsync(0)
  Object.assign(history[0] as HistoryEntry, { regenerationStartedAt: NOW, text: 'new' })
  hear('a', 'old')
  await done
  expect(pasted).toEqual([])
  expect(history).toMatchObject([{ text: 'new', status: 'pending' }])
})

it.each([
  ['heard', () => hear('a', 'Why?'), { command: 'Why?', speechLanguage: 'auto' }],
  ['failed', () => fail('a', 'local-asr-failed'), { error: true }],
  ['cancelled', () => [processor.cancel('a'), hear('a', 'Why?')], { cancelled: true }],
])('hands a question in Local mode to Ask, and pastes and keeps nothing: %s', async (_outcome, end, expected) => {
  const submitVoice = vi.fn(async () => {})
  Object.assign(window.desktopAPI, { localActions: { submitVoice } })
  const done = dictate('a', { mode: 'prompt', serviceMode: 'local', snapshot: { localActionId: 'question' } })
  end()
  await done
  expect(submitVoice).toHaveBeenCalledExactlyOnceWith({ voiceId: 'question', ...expected })
  expect(statuses).toEqual(['completed'])
  expect([...pasted, ...history]).toEqual([])
})
