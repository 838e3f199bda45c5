/** Tests spoken, typed and retried questions with the real history and session store. The model and the windows are fakes. */

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../../../testing/historyBridge'
import { openTestPage } from '../../../../testing/testPages'
import { patiently } from '../../../../testing/testRealTime'
import { regenerateContextEntry, submitTypedFollowUp } from '../../../services/ask/askEntryActions'
import type { ContextAskResult } from '../../../services/ask/contextAskResult'
import { applyContextPrompt } from '../../../services/ask/promptReplay'
import { cancelEntryProcessing } from '../../../services/historyCancellation'
import { setProviderMode } from '../../../services/providers'
import { saveAgentMode } from '../../../services/settings/formattingSettings'
import * as history from '../../../services/settings/historySettings'
import { getStorageNamespace, setStorageNamespace } from '../../../services/settings/storageNamespace'
import { transcribeAudio } from '../../../services/whisperClient'
import type { AnswerToRecord, AskStatusReport } from '../../../shared/ask'
import { createContextSessionStore } from '../../../shared/contextSession'
import { createError } from '../../../shared/errors'
import type { HistoryEntry } from '../../../shared/historyEntry'
import type { TranscriptionServices } from './dictationRun'
import { createTranscriptionProcessor } from './transcriptionProcessor'

// Vitest hoists these calls above the imports, so the processor already receives the mocked
// modules when it loads.
vi.mock('../../../services/analytics')
// With `spy` the module keeps its real functions, and only applyContextPrompt is given a fake
// answer in beforeEach.
vi.mock('../../../services/ask/promptReplay', { spy: true })
vi.mock('../../../services/whisperClient')
vi.mock('../../../services/audio/recordingDuration')

/**
 * The action decides the route: after a spoken question an answer is shown in the Ask window, and
 * a rewrite is pasted over the selection.
 */
const ANSWER: ContextAskResult = { action: 'show_answer', content: 'So.' }
const REWRITE: ContextAskResult = { action: 'replace_selection', content: 'Better text' }

let session: ReturnType<typeof createContextSessionStore>
let processor: ReturnType<typeof createTranscriptionProcessor>
/** The statuses sent to the floating button and to the Ask window. */
let statuses: string[]
let askStatuses: string[]
/**
 * What was passed to recordAnswer, which stands for the answers the user gets to see.
 */
let shown: AnswerToRecord[]
let pasted: string[]
/**
 * Not reset between tests, so timestamps keep rising through the whole run.
 */
let now = 1_800_000_000_000

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  // Entries are keyed by timestamp, so each needs its own.
  vi.spyOn(Date, 'now').mockImplementation(() => ++now)
  session = createContextSessionStore()
  ;[statuses, askStatuses, shown, pasted] = [[], [], [], []]
  // A new map for each test, so no history entry survives into the next one.
  const stored = new Map<string, HistoryEntry[]>()
  openTestPage({
    desktopAPI: {
      ...createHistoryBridge(stored),
      writePersistentData: async () => ({ success: true }),
      sendSettingsUpdate: () => {},
      logLiveTiming: () => {},
      onCancelRecording: () => () => {},
      // Keeps only the status name. The test that needs the second argument puts its own spy on
      // this method.
      sendTranscriptionStatus: (status: string) => statuses.push(status),
      insertText: (text: string) => pasted.push(text),
      audio: {
        saveAudio: async () => ({ success: true }),
        // A retry from the recording needs some bytes to load; their content does not matter,
        // because transcribeAudio is mocked.
        loadAudio: async () => ({ success: true, audioBlob: new Uint8Array(9) }),
      },
      contextSession: {
        // A failure is listed by its code, such as 'rateLimited', and progress by its phase, such
        // as 'thinking'.
        reportStatus: ({ phase, code }: AskStatusReport) => askStatuses.push(code ?? phase),
        // Passes the run ID through as the insertion target, which lets a test tell a spoken
        // question's answer from a typed one's.
        getPayload: async (runId?: string) => ({ ...session.getContextPayload(), insertionTargetId: runId }),
        bindHistoryEntry: async (timestamp: number) => session.bindHistoryEntry(timestamp),
        reopen: async (saved: never) => ({ sessionId: session.reopenSession(saved) }),
        // Records the exchange in the real session store, then returns the entry's timestamp under
        // the name that the caller expects.
        async recordAnswer(record: AnswerToRecord) {
          shown.push(record)
          const { historyEntryTimestamp, ...recorded } = session.recordExchange(record)
          return { ...recorded, snapshot: session.getSnapshot(), conversationEntryTimestamp: historyEntryTimestamp }
        },
      },
    },
  })
  // A fresh account for each test, so that state kept per account cannot carry over.
  setStorageNamespace(crypto.randomUUID())
  setProviderMode('cloud')
  // The spaces are deliberate: the tests expect the question as 'Why?', so they also check the
  // trimming.
  vi.mocked(transcribeAudio).mockResolvedValue(' Why? ')
  vi.mocked(applyContextPrompt).mockResolvedValue(ANSWER)
  const services = { transcribeAudio, history, logAnalyticsEvent: () => {} } as unknown as TranscriptionServices
  processor = createTranscriptionProcessor(services, { endTranscribing() {}, showApiKeyDialog() {} })
})
// Resetting drops recorded calls and fake answers, including an unused one-time answer. Restoring
// brings back the console and the clock.
afterEach(() => {
  vi.resetAllMocks()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/**
 * Returns the promise of the whole question, from transcription to its end. Without a live
 * provider the text comes from transcribeAudio.
 */
function speak(selectedText = 'Some text', runId = 'run') {
  // The recording is announced under its ID before it is processed, in the same order for each
  // question.
  processor.expectRecording(runId)
  return processor.process({
    runId,
    mode: 'prompt',
    liveProvider: null,
    serviceMode: 'cloud',
    storageNamespace: getStorageNamespace(),
    snapshot: {},
    selectedText,
    audioBlob: new Blob([new Uint8Array(2000)]),
  })
}

const entries = (namespace?: string) => history.getTranscriptionHistory(namespace)
/**
 * The last entry is the newest; an empty history gives 0, which matches no entry.
 */
const newestEntry = () => entries().at(-1)?.timestamp ?? 0

/** Starts a request and holds back the model's answer until the test releases it. */
async function untilAsked(begin: () => Promise<unknown>) {
  // Stays undefined until the model is called, so it also serves as the sign that the request has
  // been made.
  let answer: ((result: ContextAskResult) => void) | undefined
  // Holds back one call only. Later calls get the default answer at once, so a retry can finish
  // while this request is still open.
  vi.mocked(applyContextPrompt).mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)))
  const done = begin()
  await vi.waitUntil(() => answer, { ...patiently, interval: 1 })
  // Returns a function rather than `done` itself, because awaiting `done` here would wait for an
  // answer that the test has not yet given.
  return async (result = ANSWER) => {
    answer?.(result)
    return done
  }
}

describe('a spoken question', () => {
  it('is transcribed verbatim, and its rewrite is pasted without a trailing space', async () => {
    // Agent mode is switched on to show that a question ignores it: the request below must still
    // carry agentMode false.
    saveAgentMode(true)
    vi.mocked(applyContextPrompt).mockResolvedValue(REWRITE)
    await speak()
    expect(vi.mocked(transcribeAudio).mock.calls[0]?.[1]).toMatchObject({ rawPrompt: true, agentMode: false })
    expect([pasted, shown]).toEqual([['Better text'], []])
    expect(entries()).toMatchObject([
      {
        kind: 'context_action',
        status: 'completed',
        text: 'Prompt: Why?\n\nSource text: Some text\n\nResult: Better text',
      },
    ])
    expect(statuses).toEqual(['transcribing', 'prompt-applying', 'completed'])
    expect(askStatuses).toEqual(['thinking', 'idle'])
  })

  it('pastes its rewrite after that of an earlier question', async () => {
    // Each question is awaited until it reaches the model, so the first one has certainly started
    // before the second.
    const answerFirst = await untilAsked(() => speak('One', 'first'))
    const answerSecond = await untilAsked(() => speak('Two', 'second'))
    // Not awaited: the second question has its answer but must wait for the first, so awaiting it
    // here would hold up the test.
    const second = answerSecond({ ...REWRITE, content: 'Second' })
    // Lets all pending promise callbacks run. Without this pause, a second paste that failed to
    // wait might go unnoticed.
    await new Promise((resolve) => setImmediate(resolve))
    await Promise.all([answerFirst({ ...REWRITE, content: 'First' }), second])
    expect(pasted).toEqual(['First', 'Second'])
  })

  // Returns a function, because the table is built before beforeEach runs, and a mock set that
  // early would be overwritten.
  const failing = (mock: typeof transcribeAudio | typeof applyContextPrompt, error: Error) => () =>
    vi.mocked(mock).mockRejectedValue(error)

  // The columns after the preparation are the selection, the error stored in the entry, the status
  // for the floating button and the code for the Ask window.
  it.each<[string, prepare: () => unknown, selection: string, error: string, status: string, askError: string]>([
    [
      'a selection that is too long',
      () => {},
      'a'.repeat(6001),
      'clipboard-too-long',
      'clipboard-too-long',
      'selectionTooLong',
    ],
    [
      'an empty transcript',
      () => vi.mocked(transcribeAudio).mockResolvedValue(' '),
      '',
      'TRANSCRIPTION_EMPTY',
      'no-speech',
      'noSpeech',
    ],
    [
      'a microphone that gave nothing',
      failing(transcribeAudio, createError('microphone-failed')),
      '',
      'microphone-failed',
      'mic-error',
      'noSpeech',
    ],
    [
      'a failed transcription',
      failing(transcribeAudio, createError('offline', 'Offline')),
      '',
      'offline',
      'prompt-error',
      'offline',
    ],
    [
      'a failed request',
      failing(applyContextPrompt, createError('resource-exhausted', 'Busy')),
      '',
      'resource-exhausted',
      'prompt-error',
      'rateLimited',
    ],
  ])('ends as failed after %s', async (_case, prepare, selection, error, status, askError) => {
    prepare()
    await speak(selection)
    expect(entries()).toMatchObject([{ status: 'failed', error }])
    expect(statuses).toContain(status)
    // 'thinking' is left out because not every case needs to reach that phase. What remains must
    // be the error followed by 'idle'.
    expect(askStatuses.filter((phase) => phase !== 'thinking')).toEqual([askError, 'idle'])
  })

  it('can be cancelled while waiting for the model', async () => {
    const answer = await untilAsked(speak)
    // The model answers only after the cancellation, so this covers an answer that arrives too
    // late.
    processor.cancel('run')
    await answer(REWRITE)
    expect(pasted).toEqual([])
    // The question and the selection stay in the cancelled entry.
    expect(entries()).toMatchObject([
      { status: 'cancelled', contextAction: { prompt: 'Why?', selection: 'Some text' } },
    ])
    expect(askStatuses.at(-1)).toBe('idle')
  })

  it('leaves the answer to a retry, even if the retry merged the entry into another', async () => {
    await speak()
    const answerLate = await untilAsked(() => speak('Other', 'slow'))
    // Retries the entry of the slow question while its first request is still open. The retry is
    // answered at once and joins the earlier conversation.
    await regenerateContextEntry(newestEntry())
    // Cleared so that the check below sees only what the late answer causes, which must be
    // nothing.
    askStatuses = []
    await answerLate(REWRITE)
    expect([pasted, askStatuses]).toEqual([[], []])
    // One entry with two turns is left, and the second turn is the retried one.
    expect(entries()).toMatchObject([{ contextConversation: { turns: [{}, { selection: 'Other' }] } }])
  })
})

it.each<[string, () => Promise<unknown>]>([
  ['spoken', speak],
  ['typed', () => submitTypedFollowUp('Why?')],
])('a %s question is not answered under the next account', async (_kind, begin) => {
  const account = getStorageNamespace()
  const answer = await untilAsked(begin)
  // The account changes while the model is still working, so the answer returns to a different
  // account than the one that asked.
  setStorageNamespace('next')
  await answer()
  // Without an argument `entries` reads the new account, which must stay empty. The old account
  // keeps the question as cancelled.
  expect([shown, entries()]).toEqual([[], []])
  expect(entries(account)).toMatchObject([{ status: 'cancelled' }])
  expect([statuses.at(-1), askStatuses.at(-1)]).toEqual(['completed', 'idle'])
})

describe('a conversation', () => {
  it('stays in the entry of its first turn, and is sent with each follow-up', async () => {
    await speak()
    await submitTypedFollowUp(' And then? ')
    // The second request carries the selection of the first turn and both sides of the exchange so
    // far, but the new question is not part of `conversation`.
    expect(vi.mocked(applyContextPrompt).mock.lastCall?.[0]).toMatchObject({
      contextItems: [{ text: 'Some text' }],
      conversation: [{ content: 'Why?' }, { content: 'So.' }],
    })
    // The spoken turn names its run as the place to insert; the typed one has none.
    expect(shown.map(({ insertionTargetId }) => insertionTargetId)).toEqual(['run', undefined])
    // Turns are joined by a dashed line, and the source text appears only in the turn that had a
    // selection.
    const text = 'Prompt: Why?\n\nSource text: Some text\n\nAnswer: So.\n\n———\n\nPrompt: And then?\n\nAnswer: So.'
    expect(entries()).toMatchObject([{ status: 'completed', text }])
  })

  it('continues in one new entry after its entry was deleted', async () => {
    await speak()
    // Only the entry is deleted; the session goes on. The first follow-up opens a new entry with
    // its own turn alone, and the second must find that entry.
    history.deleteTranscriptionHistoryItem(newestEntry())
    await submitTypedFollowUp('Two')
    await submitTypedFollowUp('Three')
    expect(entries()).toMatchObject([{ contextConversation: { turns: [{ question: 'Two' }, { question: 'Three' }] } }])
  })

  it('accepts one typed follow-up at a time', async () => {
    const answer = await untilAsked(() => submitTypedFollowUp('One'))
    // Refused at once, while the first is still held at the model. Only the first leaves an entry.
    expect(await submitTypedFollowUp('Two')).toEqual({ success: false, error: 'ALREADY_RUNNING' })
    await answer()
    expect(entries()).toHaveLength(1)
  })
})

describe('a history entry', () => {
  // Stores an entry and returns a function that opens or retries it. Splitting the two lets a test
  // change the mode, or start a second retry, in between.
  function given(fields: Partial<HistoryEntry>) {
    const timestamp = Date.now()
    history.addTranscriptionToHistory({ timestamp, text: '', kind: 'context_action', ...fields })
    return () => regenerateContextEntry(timestamp)
  }

  it('is reopened without a request, and remembers its new session', async () => {
    // This entry has only text and no stored turns, so question, selection and answer must be read
    // back from the labelled parts.
    const open = given({ text: 'Prompt: Fix it\n\nSource text: Bad\n\nResult: Good' })
    expect(await open()).toEqual({ success: true, mode: 'reopened' })
    expect(applyContextPrompt).not.toHaveBeenCalled()
    expect(entries()[0]?.contextConversation).toEqual({
      sessionId: session.getSnapshot().id,
      turns: [{ question: 'Fix it', answer: 'Good', selection: 'Bad' }],
    })
  })

  it('is retried from its recording, and never pastes', async () => {
    vi.mocked(applyContextPrompt).mockResolvedValue(REWRITE)
    const retry = given({ status: 'failed', error: 'Down', contextAction: { selection: 'Bad' } })
    // Both calls start before either ends, so the second finds the entry busy.
    expect(await Promise.all([retry(), retry()])).toMatchObject([{ mode: 'retried' }, { error: 'ALREADY_RUNNING' }])
    // The question comes from the recording, since the entry has no prompt. A rewrite is shown as
    // an answer here, because a retry has no place to paste into.
    expect([pasted, shown]).toMatchObject([[], [{ question: 'Why?', answer: 'Better text', selectedText: 'Bad' }]])
    expect(entries()).toMatchObject([{ status: 'completed', error: null }])
  })

  it.each([
    ['from its text', { prompt: 'Why?' }],
    ['from its recording', {}],
  ])(
    'reports whether the hotkey would take another recording than its own, retried %s',
    async (_from, contextAction) => {
      const sendStatus = vi.spyOn(window.desktopAPI, 'sendTranscriptionStatus')
      // Two failed entries, the first older than the second. Retrying the first must report
      // isOlder true, and retrying the newest must report false.
      const retries = [1, 2].map(() => given({ status: 'failed', contextAction }))
      for (const [index, isOlder] of [true, false].entries()) {
        await retries[index]?.()
        expect(sendStatus).toHaveBeenCalledWith('transcribing', { recordingMode: 'prompt', isOlder })
      }
    },
  )

  it('fails its retry when the recording is gone', async () => {
    // Replaces the loader on this test's page only; beforeEach opens a new page for the next test.
    window.desktopAPI.audio.loadAudio = async () => ({ success: false, error: 'Audio file not found' })
    await given({ status: 'cancelled' })()
    expect(entries()).toMatchObject([{ status: 'failed', error: 'AUDIO_LOAD_FAILED' }])
    // The Ask window gets the specific reason, while the floating button gets the general prompt
    // error.
    expect([statuses.slice(-2), askStatuses]).toEqual([['prompt-error', 'completed'], ['recordingMissing']])
  })

  it('drops the answer of a cancelled retry', async () => {
    const answer = await untilAsked(given({ status: 'failed', contextAction: { prompt: 'Why?' } }))
    // Cancels through the history entry rather than through the processor, which handles spoken
    // questions.
    cancelEntryProcessing(newestEntry())
    expect(await answer()).toEqual({ success: false, error: 'REGENERATION_CANCELLED' })
    expect([shown, entries()[0]?.status, askStatuses.at(-1)]).toEqual([[], 'cancelled', 'idle'])
  })

  it('is not reopened in Local mode when it was answered in the cloud', async () => {
    const open = given({
      text: 'Prompt: Why?\n\nAnswer: Because.',
      contextConversation: { sessionId: 'a', turns: [{ question: 'Why?', answer: 'Because.' }] },
    })
    // Switched only after the entry exists, so the entry itself dates from cloud mode.
    setProviderMode('local')
    expect(await open()).toEqual({ success: false, error: 'CLOUD_MODE_REQUIRED' })
    // A refusal must leave the session untouched, so no old turn can be sent along with a later
    // question.
    expect(session.getSnapshot().active).toBe(false)
  })

  it('never reaches the cloud session when it was made on the device', async () => {
    // The mode is still 'cloud' from beforeEach, so the entry's own mark is what blocks the
    // reopening.
    const open = given({ processedOn: 'device', text: 'Prompt: Secret?\n\nAnswer: Yes.' })
    expect(await open()).toEqual({ success: false, error: 'LOCAL_MODE_REQUIRED' })
    expect(session.getSnapshot().active).toBe(false)
  })
})
