/*
 * Drives the conversation controller through its message handlers, as the windows would, and reads
 * back what it sends out. `ask` plays a window's request, `shown` takes the latest state given to
 * the Ask window, and `sent` collects the messages for the main window. The model, the paste
 * queue, the source window and the network lock are mocks, whereas the recording state and the
 * session manager are the real modules. The controller keeps its state at module level, so
 * `beforeEach` has to end the previous conversation before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { clipboard } from '../../../testing/electron'
import { ask, sent } from '../../../testing/testChannels'
import type { LocalActionRequest, LocalActionsState } from '../../shared/localActions'
import type { LocalLlmResult, LocalLlmStatus } from '../../shared/localLlm'
import { addRecordingStateListener, getIsRecording, setIsRecording } from '../appState'
import { dismissAskWindow, followHistoryNamespace, reportStatus, startNewConversation } from '../contextSessionManager'
import { enqueueTextInsertion } from '../insertion/insertionQueue'
import { setupLocalActionsHandlers } from '../ipc/localActionsHandlers'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { sendToAskWindow } from '../windowManager/askWindowHandler'
import { localActionsModelChanged, openLocalActions, refreshLocalActionsModelStatus } from './localActionsController'
import { runLocalLlm } from './localLlmService'
import { getLlmStatus } from './localLlmStore'
import { restoreSourceWindow } from './sourceWindow'

vi.mock('../insertion/insertionQueue')
vi.mock('../localMode/localNetworkLock')
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../windowManager/askWindowHandler')
vi.mock('./localLlmPreferences')
vi.mock('./localLlmService')
vi.mock('./localLlmStore')
vi.mock('./sourceWindow')

const LETTER = { bundle: 'letter' }
const SELECTION = 'the keeper were late'
let namespace: string
let pasted: string[]
let voiceId: string | null

setupLocalActionsHandlers()
// The id of a spoken question is made outside the test, so it is picked up from the recording
// state for use in the replies.
addRecordingStateListener(({ localActionId }) => {
  voiceId = localActionId
})

const installModel = (state: LocalLlmStatus['state']) => vi.mocked(getLlmStatus).mockReturnValue({ state } as never)
const said = (text: string, truncated = false) => ({ text, truncated }) as LocalLlmResult

beforeEach(() => {
  // Following a new namespace ends the conversation that the previous test left open. This comes
  // before the mocks are reset, so that the messages it causes are wiped as well.
  namespace = crypto.randomUUID()
  followHistoryNamespace(namespace)
  vi.resetAllMocks()
  vi.spyOn(console, 'log').mockReturnValue()
  setIsRecording(false)
  sent.length = 0
  pasted = []
  installModel('installed')
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)
  vi.mocked(runLocalLlm).mockResolvedValue(said('The keeper was late.'))
  vi.mocked(restoreSourceWindow).mockResolvedValue(true)
  // Yields once before asking `beforePaste`, which leaves a test time to end the conversation
  // while the answer is queued. `push` returns the new length, at least 1, so a paste resolves to
  // true and a refused one to false.
  vi.mocked(enqueueTextInsertion).mockImplementation(async (text, beforePaste) => {
    await Promise.resolve()
    return Boolean((await beforePaste?.()) && pasted.push(text))
  })
})

/** The state last sent to the Ask window. */
const shown = () =>
  vi.mocked(sendToAskWindow).mock.calls.findLast(([name]) => name === 'local-actions:state')?.[1] as LocalActionsState
/**
 * Uses the open conversation's id unless the request brings its own. It throws when no
 * conversation is shown.
 */
const run = (request: Partial<LocalActionRequest>) => ask('local-actions:run', { sessionId: shown().id, ...request })
const insert = (index = 0) => ask('local-actions:insert', shown().id, shown().turns[index]?.id ?? '')
const select = (selection = SELECTION, voice = false) => openLocalActions({ selection, sourceWindow: LETTER, voice })
const toMainWindow = (name: string) => sent.flatMap(([, sentName, payload]) => (sentName === name ? [payload] : []))
/** The last request's messages after the instruction. */
const asked = () =>
  vi
    .mocked(runLocalLlm)
    .mock.lastCall?.[0].messages.slice(1)
    .map(({ content }) => content)
const withSelection = (question: string, selection = SELECTION) =>
  `${question}\n\nSelected text (reference):\n${selection}`

describe('a conversation', () => {
  it('attaches each selection once, and hands its turns to the history in order', async () => {
    select()
    await run({ command: 'Correct?' })
    await run({ command: 'Why?' })
    // The second question goes without the selection, because the turn before it was made on the
    // same selection version and carries the text in the history.
    expect(asked()).toEqual([withSelection('Correct?'), 'The keeper was late.', 'Why?'])
    const [first, second] = shown().turns
    // Only the turn that carried the selection is saved with it. The first turn has no
    // predecessor, and `toEqual` ignores a property that is undefined.
    expect(toMainWindow('local-actions:save-turn')).toEqual([
      { namespace, sessionId: shown().id, turn: { ...first, selection: SELECTION } },
      { namespace, sessionId: shown().id, turn: second, previousTurnId: first?.id },
    ])
    expect(second).not.toHaveProperty('selection')

    // With the context off, the earlier turns stay on screen but are left out of the request.
    ask('local-actions:set-context', shown().id, false)
    select('other words')
    await run({ command: 'And this?' })
    expect(asked()).toEqual([withSelection('And this?', 'other words')])
    // Without the history, every question needs the selection.
    await run({ command: 'Sure?' })
    expect(asked()).toEqual([withSelection('Sure?', 'other words')])
    startNewConversation()
    // The context setting is kept outside the conversation, so the new one starts with it still
    // off.
    expect(shown()).toMatchObject({ turns: [], selection: '', contextEnabled: false })
    // Turns the setting back on for the tests that follow, since `beforeEach` does not reset it.
    ask('local-actions:set-context', shown().id, true)
  })

  it('drops a selection that is too long, and keeps its turns', async () => {
    select()
    await run({ command: 'Correct?' })
    // The turn survives: `[{}]` matches exactly one turn of whatever content.
    select('x'.repeat(6001))
    expect(shown()).toMatchObject({ selection: '', selectionTooLong: true, canInsert: false, turns: [{}] })
  })

  it('waits for a model with its selection, and records nothing meanwhile', () => {
    installModel('not-installed')
    select(SELECTION, true)
    // A spoken question was asked for, but opening stops before the recording when the model is
    // not installed.
    expect([shown().error, getIsRecording()]).toEqual(['model-missing', false])
    installModel('installed')
    refreshLocalActionsModelStatus()
    expect(shown()).toMatchObject({ phase: 'idle', error: null, selection: SELECTION })
  })

  it('is reopened only for its own account, and continues from the saved turns', async () => {
    const saved = {
      sessionId: 'saved',
      turns: [{ id: 'a', question: 'Correct?', answer: 'No.', selection: SELECTION }],
    }
    expect(ask('local-actions:reopen', { ...saved, namespace: 'another' })).toBe(false)
    expect(ask('local-actions:reopen', { ...saved, namespace })).toBe(true)
    // A reopened conversation has no source window, so there is nowhere to insert its answers.
    expect(await insert()).toBe(false)
    await run({ command: 'Why?' })
    // The saved turn brings its own selection into the history. The new question has none to
    // attach.
    expect(asked()).toEqual([withSelection('Correct?'), 'No.', 'Why?'])
    expect(toMainWindow('local-actions:save-turn')).toMatchObject([{ sessionId: 'saved', previousTurnId: 'a' }])

    followHistoryNamespace('another')
    expect(shown()).toBeNull()
  })
})

describe('a request', () => {
  // The three ways to fail: an answer cut short, a blank answer, and a rejection whose message
  // becomes the error code.
  it.each([
    ['result-truncated', async () => said('Half an', true)],
    ['model-failed', async () => said(' ')],
    ['model-checksum', () => Promise.reject(new Error('model-checksum'))],
  ])('that ends in %s keeps the last answer, and can be tried again', async (error, outcome) => {
    select()
    await run({ command: 'Correct?' })
    vi.mocked(runLocalLlm).mockImplementationOnce(outcome)
    await run({ command: 'Why?' })
    expect(shown()).toMatchObject({ phase: 'error', error, result: 'The keeper was late.', turns: [{}] })
    // The old answer is still displayed, but Insert needs the phase `result`, and this one is
    // `error`.
    expect(await insert()).toBe(false)
    // Without a turn id, the repeat takes the request that failed, which stays pending after an
    // error.
    await run({ repeat: true })
    expect(shown()).toMatchObject({ phase: 'result', error: null, turns: [{}, { question: 'Why?' }] })
  })

  it.each([
    ['a cancel', () => ask('local-actions:cancel')],
    ['a change of the model', localActionsModelChanged],
    ['a new conversation', startNewConversation],
  ])('streams, refuses a second request, and changes nothing after %s', async (_name, interrupt) => {
    // `finish` lets the model deliver one more token and its result after the interruption. Both
    // must be ignored.
    let finish = () => {}
    vi.mocked(runLocalLlm).mockImplementationOnce((_request, onToken) => {
      for (const piece of ['The ', 'keeper']) onToken?.(piece)
      return new Promise((resolve) => {
        finish = () => {
          onToken?.(' was')
          resolve(said('Too late.'))
        }
      })
    })
    select()
    const running = run({ command: 'Correct?' })
    // The request runs synchronously up to the model call, so the first two tokens are already in
    // the draft here.
    expect(shown()).toMatchObject({ phase: 'thinking', draftResult: 'The keeper' })
    expect(await run({ command: 'Another?' })).toBe(false)
    interrupt()
    finish()
    await running
    expect(shown()).toMatchObject({ phase: 'idle', draftResult: '', pendingRequest: null, turns: [] })
    expect(toMainWindow('local-actions:save-turn')).toEqual([])
  })

  it('repeats a preset on its own selection only', async () => {
    select()
    await run({ button: 'fix' })
    // Names the turn to repeat, because a finished request is no longer pending.
    const repeat = { repeat: true, turnId: shown().turns[0]?.id }
    await run(repeat)
    expect([asked()?.at(-1), shown().turns[1]?.route?.action]).toEqual([`Text:\n${SELECTION}`, 'fix'])
    select('other words')
    // The new selection raised the version, so the preset's turn no longer belongs to the current
    // text.
    expect(await run(repeat)).toBe(false)
  })

  it('reaches no model during a dictation, for another conversation or outside Local mode', async () => {
    select()
    expect(await run({ command: 'Why?', sessionId: 'earlier' })).toBe(false)
    // A recording that is not a spoken question counts as a dictation and blocks the request.
    setIsRecording(true)
    expect(await run({ command: 'Why?' })).toBe(false)
    setIsRecording(false)
    vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(false)
    // A lost network lock rejects, unlike the two refusals above, which resolve to false.
    await expect(run({ command: 'Why?' })).rejects.toThrow('Local action is no longer active')
    expect(runLocalLlm).not.toHaveBeenCalled()
  })
})

describe('a spoken question', () => {
  it.each([
    [{ command: 'Correct?' }, { phase: 'result', turns: [{ question: 'Correct?' }] }],
    [{ command: ' ' }, { phase: 'error', error: 'no-speech' }],
    [{ error: true }, { phase: 'error', error: 'no-speech' }],
    [{ cancelled: true }, { phase: 'idle', turns: [] }],
  ])('ends with %j', async (result, expected) => {
    select(SELECTION, true)
    expect(shown().phase).toBe('listening')
    ask('local-actions:toggle-voice')
    // A transcript with another id is ignored, and the wait for the right one goes on.
    await ask('local-actions:voice-result', { voiceId: 'earlier', command: 'Stale?' })
    expect(shown().phase).toBe('transcribing')
    await ask('local-actions:voice-result', { voiceId, ...result })
    expect(shown()).toMatchObject(expected)
  })

  it('is no longer awaited after a reload of the main window', () => {
    select(SELECTION, true)
    // The end of the recording moves the phase to `transcribing`. The idle status from the main
    // window then ends the wait.
    setIsRecording(false)
    reportStatus({ phase: 'idle' })
    expect(shown().phase).toBe('idle')
  })

  it('is discarded by another request, and its late transcript runs nothing', async () => {
    select(SELECTION, true)
    // Allowed although a recording is running, because that recording is the conversation's own
    // question, which the new request discards.
    await run({ button: 'fix' })
    expect(toMainWindow('cancel-recording')).toEqual([{ source: 'local-actions', localActionId: voiceId }])
    expect(getIsRecording()).toBe(false)
    await ask('local-actions:voice-result', { voiceId, command: 'Late?' })
    expect(shown()).toMatchObject({ phase: 'result', turns: [{ route: { action: 'fix' } }] })
  })
})

describe('Insert', () => {
  // Runs after the outer `beforeEach`, so each test starts with one answer that can be inserted.
  beforeEach(async () => {
    select()
    await run({ command: 'Correct?' })
  })

  it('falls back to the clipboard, and a later success clears that notice and disables Insert', async () => {
    vi.mocked(restoreSourceWindow).mockResolvedValueOnce(false)
    expect(await insert()).toBe(false)
    expect([shown().error, await clipboard.readText()]).toEqual(['paste-manually', 'The keeper was late.'])
    // The first call switches to `inserting` before it waits for anything, so the second finds the
    // wrong phase and is refused. This also shows that Insert can be tried again after the
    // clipboard fallback.
    expect(await Promise.all([insert(), insert()])).toEqual([true, false])
    expect(shown()).toMatchObject({ phase: 'result', error: null, canInsert: false })
    expect(await insert()).toBe(false)
    expect(pasted).toEqual(['The keeper was late.'])
  })

  // Even the same text selected again counts as a new selection: Insert is enabled for it, but the
  // older answer is refused.
  it('never puts an answer in place of a later selection', async () => {
    select()
    expect([shown().canInsert, await insert()]).toEqual([true, false])
  })

  it('pastes nothing when the conversation ends while the answer waits', async () => {
    // The answer is in the queue at this point and `beforePaste` has not run yet, so it finds no
    // conversation and declines.
    const inserting = insert()
    dismissAskWindow()
    expect([await inserting, pasted, shown()]).toEqual([false, [], null])
  })
})
