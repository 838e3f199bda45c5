/*
 * Runs the session manager through whole conversations: a question is spoken, its answer is
 * recorded, and the answer is then inserted, refused or discarded. The recording state, the
 * windows, the paste queue and the network lock are mocked, so the tests judge the manager by its
 * messages to the Ask window and by the text that reaches `pasted`. `speak` has to come before
 * `answer`, which looks up the insertion target by run id, and `insert` needs the ids from the
 * message that `answer` returns. The manager keeps its state in the module, so it carries over
 * from test to test unless it is ended.
 */
import type { BrowserWindow } from 'electron'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { sent } from '../../testing/testChannels'
import { clipboardContents } from '../../testing/testClipboard'
import type { AskAnswer, AskRecentItem } from '../shared/ask'
import { getIsRecording, getRecordingRunId } from './appState'
import { sanitizeRecents } from './contextSession/sanitize'
import * as manager from './contextSessionManager'
import { enqueueTextInsertion } from './insertion/insertionQueue'
import { captureSourceWindow, restoreSourceWindow } from './localLlm/sourceWindow'
import { isLocalNetworkLockEnabled } from './localMode/localNetworkLock'
import { getWindow } from './windowManager'
import { hideAskWindow, isAskWindowVisible, sendToAskWindow, showAskWindow } from './windowManager/askWindowHandler'

vi.mock('./appState')
vi.mock('./insertion/insertionQueue')
vi.mock('./localLlm/sourceWindow')
vi.mock('./localMode/localNetworkLock')
vi.mock('./messaging/channels', () => import('../../testing/testChannels'))
vi.mock('./windowManager')
vi.mock('./windowManager/askWindowHandler')

const LETTER = { hwnd: '1', pid: '2' }
const UNAVAILABLE = { ok: false, reason: 'unavailable' }
let pasted: string[]

beforeEach(() => {
  // A fresh account id ends the conversation that the previous test left in the module. It comes
  // before the mocks are reset, so that the calls made by this clean-up are not counted in the
  // test.
  manager.followHistoryNamespace(crypto.randomUUID())
  vi.resetAllMocks()
  sent.length = 0
  pasted = []
  vi.mocked(captureSourceWindow).mockResolvedValue(LETTER)
  vi.mocked(restoreSourceWindow).mockResolvedValue(true)
  // Mimics the queue: it gives way once, then asks `beforePaste` and records the text only if that
  // allows it. The pause lets a test change the state between queuing and pasting. `push` returns
  // the new length, so a successful paste resolves to true.
  vi.mocked(enqueueTextInsertion).mockImplementation(async (text, beforePaste) => {
    await Promise.resolve()
    return Boolean((await beforePaste?.()) && pasted.push(text))
  })
})

const messages = (name: string) =>
  vi.mocked(sendToAskWindow).mock.calls.flatMap(([sentName, payload]) => (sentName === name ? [payload] : []))

/** Starts a spoken question while `focused` has the keyboard, and returns its run id. */
async function speak(focused = 'another application') {
  const runId = crypto.randomUUID()
  vi.mocked(getRecordingRunId).mockReturnValue(runId)
  // The default name matches no window of the application, so every window reports that it is not
  // focused.
  vi.mocked(getWindow).mockImplementation((name) => ({ isFocused: () => name === focused }) as BrowserWindow)
  manager.followRecording({ isRecording: true, mode: 'prompt', localActionId: null })
  // Gives the already resolved promise of `captureSourceWindow` a turn to deliver the window
  // before the test goes on.
  await Promise.resolve()
  return runId
}

/**
 * Plays the main window's part: it fetches the target for the run, sends it back with the answer,
 * and returns what the Ask window was last told.
 */
function answer(runId: string, text = 'The answer.') {
  const { insertionTargetId } = manager.getPayload(runId)
  manager.recordAnswer({
    question: 'Why?',
    answer: text,
    selectedText: 'This.',
    insertionTargetId,
    historyEntryTimestamp: 1,
  })
  return messages('ask:answer').at(-1) as AskAnswer
}

const insert = ({ sessionId, answerId }: AskAnswer) => manager.insertIntoTarget(sessionId ?? '', answerId)

describe('Insert', () => {
  it('pastes once into the window from which the question was spoken', async () => {
    const shown = answer(await speak())
    expect(shown.insertionTargetId).toBe(shown.insertionState.targetId)
    // Both calls start before either has finished, so the answer has to be claimed at the first
    // call and not after the paste.
    expect(await Promise.all([insert(shown), insert(shown)])).toEqual([{ ok: true }, UNAVAILABLE])
    expect(await insert(shown)).toEqual(UNAVAILABLE)
    expect(restoreSourceWindow).toHaveBeenCalledWith(LETTER)
    expect(pasted).toEqual(['The answer.'])
    expect(messages('ask:insertion-state').at(-1)).toEqual({ targetId: null, inserting: false })
  })

  it('works for a conversation that is still on screen after the computer was asleep', async () => {
    vi.mocked(isAskWindowVisible).mockReturnValue(true)
    // Hiding the window also ends its hold on the session, since the store treats a visible window
    // as a pin. The insertion must therefore renew the session before it hides the window.
    vi.mocked(hideAskWindow).mockImplementation(() => void vi.mocked(isAskWindowVisible).mockReturnValue(false))
    const shown = answer(await speak())
    // Only Date is faked, so the clock jumps an hour while promises and real timers keep working.
    vi.useFakeTimers({ now: Date.now() + 3_600_000, toFake: ['Date'] })
    expect(await insert(shown)).toEqual({ ok: true })
    vi.useRealTimers()
  })

  it('keeps the destination for a follow-up spoken from the Ask window', async () => {
    answer(await speak())
    expect(await insert(answer(await speak('ask')))).toEqual({ ok: true })
    // The second question came from the Ask window itself, so no new source window is captured and
    // the first one stays the destination.
    expect(captureSourceWindow).toHaveBeenCalledOnce()
  })

  it.each<[string, (shown: AskAnswer) => unknown]>([
    ['the answer id is forged', (shown) => Object.assign(shown, { answerId: 'forged' })],
    ['the session id is another', (shown) => Object.assign(shown, { sessionId: 'other' })],
    ['a newer question was spoken elsewhere', () => speak()],
    ['a newer question was spoken in the main window', () => speak('main')],
    ['a recording runs', () => vi.mocked(getIsRecording).mockReturnValue(true)],
    ['Local mode is on', () => vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)],
    [
      'the conversation was reopened',
      ({ sessionId }) =>
        manager.reopenConversation({ sessionId, turns: [{ question: 'q', answer: 'a' }], historyEntryTimestamp: 1 }),
    ],
  ])('is unavailable when %s', async (_case, change) => {
    const shown = answer(await speak())
    // Some changes are spoken questions, which are asynchronous; awaiting the others does no harm.
    await change(shown)
    expect(await insert(shown)).toEqual(UNAVAILABLE)
    expect(enqueueTextInsertion).not.toHaveBeenCalled()
  })

  it('does not paste a late answer into the window of a newer question', async () => {
    const first = await speak()
    await speak()
    // By now the target belongs to the second run, so looking it up with the first run's id must
    // not yield a usable one.
    expect(await insert(answer(first))).toEqual(UNAVAILABLE)
  })

  it('pastes nothing when the conversation ends while it waits in the queue', async () => {
    // Not awaited, so that the conversation ends while the insertion is still in the queue.
    const result = insert(answer(await speak()))
    manager.startNewConversation()
    // The result is awaited as the first element, so the other two are read after the insertion
    // has finished.
    expect([await result, pasted, clipboardContents.size]).toEqual([UNAVAILABLE, [], 0])
  })

  it('leaves the answer on the clipboard when the window cannot be brought back', async () => {
    const shown = answer(await speak())
    // Recording the answer has already shown the window once. Clearing that call leaves the one
    // that follows the failed paste.
    vi.mocked(showAskWindow).mockClear()
    vi.mocked(restoreSourceWindow).mockResolvedValue(false)
    expect(await insert(shown)).toEqual({ ok: false, reason: 'paste-manually' })
    expect([pasted, clipboardContents.get('text/plain')]).toEqual([[], 'The answer.'])
    expect(showAskWindow).toHaveBeenCalledOnce()
  })
})

// The columns are the report, whether the window gets shown, and the statuses it receives. Without
// `forceShow` a hidden window hears nothing of "thinking", whereas "idle" is delivered but never
// opens it. `forceShow` itself is stripped from the message.
it.each([
  [{ phase: 'thinking', question: 'Why?' }, false, []],
  [{ phase: 'thinking', question: 'Why?', forceShow: true }, true, [{ phase: 'thinking', question: 'Why?' }]],
  [{ phase: 'error', code: 'offline', forceShow: true }, true, [{ phase: 'error', code: 'offline' }]],
  [{ phase: 'idle', forceShow: true }, false, [{ phase: 'idle' }]],
] as const)('passes %o to a hidden window', (report, isShown, statuses) => {
  vi.mocked(isAskWindowVisible).mockReturnValue(false)
  manager.reportStatus(report)
  expect(messages('ask:status')).toEqual(statuses)
  expect(showAskWindow).toHaveBeenCalledTimes(Number(isShown))
})

it('ends the conversation when the account changes, and only then', async () => {
  manager.followHistoryNamespace('user-a')
  answer(await speak())
  manager.followHistoryNamespace('user-a')
  // One exchange counts as two entries, the question and the answer.
  expect(manager.getPayload().conversation).toHaveLength(2)

  vi.clearAllMocks()
  manager.followHistoryNamespace('user-b')
  expect(manager.getPayload()).toMatchObject({ conversation: [], contextItems: [], insertionTargetId: null })
  expect(hideAskWindow).toHaveBeenCalled()
  expect(messages('ask:reset')).toHaveLength(1)
  // The session is cleared as 'account-changed' before the dismissal clears it as 'user', so no
  // analytics event carries its figures to the new account.
  expect(sent).toEqual([])
})

it('returns no context and reports nothing in Local mode', async () => {
  answer(await speak())
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)
  expect(() => manager.getPayload()).toThrow('Cloud Ask is unavailable in Local')
  // Dismissing clears the session as 'user', which would normally send an analytics event; the
  // lock holds it back.
  manager.dismissAskWindow()
  expect(sent).toEqual([])
})

it('does not open the window for a late answer or a failure in Local mode, where no view would show them', () => {
  vi.mocked(isLocalNetworkLockEnabled).mockReturnValue(true)
  const { sessionId } = manager.recordAnswer({
    question: 'Why?',
    answer: 'Because.',
    selectedText: '',
    historyEntryTimestamp: 1,
  })
  manager.reportStatus({ phase: 'thinking', question: 'Why?', forceShow: true })
  // The exchange is still stored and gets a session id; only showing the window is skipped.
  expect(sessionId).toEqual(expect.any(String))
  expect(showAskWindow).not.toHaveBeenCalled()
})

it('cuts a very long answer for display', async () => {
  expect(answer(await speak(), 'a'.repeat(20_001)).answer).toBe(`${'a'.repeat(20_000)}…`)
})

it('cleans the Recent rows', () => {
  // Two unusable rows come before 25 good ones. If the cut to 20 came before the filter, only 18
  // rows would be left.
  const rows = [null, { timestamp: 'soon' }, ...Array(25).fill({ timestamp: 5, kind: 'odd', title: 'a'.repeat(300) })]
  const row = {
    timestamp: 5,
    sessionId: null,
    kind: 'conversation',
    title: 'a'.repeat(200),
    turnCount: 0,
    lastActivityAt: 5,
  }
  expect(sanitizeRecents(rows as AskRecentItem[])).toEqual(Array(20).fill(row))
})
