import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createContextSessionStore } from './contextSession'

let store: ReturnType<typeof createContextSessionStore>
let changes: string[]
let isPinned: boolean

beforeEach(() => {
  vi.useFakeTimers()
  changes = []
  isPinned = false
  store = createContextSessionStore({
    ttlMs: 1000,
    restoreWindowMs: 5000,
    isPinned: () => isPinned,
    onChange: (_snapshot, { reason }) => changes.push(reason),
  })
})
afterEach(() => vi.useRealTimers())

const ask = (selectedText = '', question = 'Why?', answer = 'So.') =>
  store.recordExchange({ selectedText, question, answer })
const selections = () => store.getContextPayload().contextItems.map(({ text }) => text)
const messages = () => store.getContextPayload().conversation.map(({ content }) => content)
const tokens = (count: number, letter: string) => letter.repeat(4 * count)

it('skips a selection that only repeats the newest one', () => {
  const added = ['a b', 'a  b\n', ' ', 'c', 'a b'].map((selection) => ask(selection).contextAdded)
  expect(added).toEqual([true, false, false, true, true])
  expect(selections()).toEqual(['a b', 'c', 'a b'])
})

it('keeps the newest 20 selections and 10 exchanges', () => {
  for (let turn = 1; turn <= 21; turn++) ask(`s${turn}`, `q${turn}`, `a${turn}`)
  expect([selections().length, selections()[0]]).toEqual([20, 's2'])
  expect([messages().length, messages()[0]]).toEqual([20, 'q12'])
})

it.each([
  { newest: 2996, kept: ['a', 'b'], questions: ['q1', 'q2'] },
  { newest: 2997, kept: ['b'], questions: ['q1', 'q2'] },
  { newest: 5997, kept: ['b'], questions: ['q2'] },
  { newest: 6001, kept: [], questions: ['q2'] },
])('fits the budget after a selection of $newest tokens', ({ newest, kept, questions }) => {
  ask(tokens(3000, 'a'), 'q1', 'a1')
  ask(tokens(newest, 'b'), 'q2', 'a2')
  expect(selections().map((text) => text[0])).toEqual(kept)
  expect(messages()).toEqual(questions.flatMap((question) => [question, question.replace('q', 'a')]))
})

it('expires only off screen, and can be restored for a while', () => {
  const { sessionId } = ask('text')
  isPinned = true
  vi.advanceTimersByTime(5500)
  expect(store.getSnapshot()).toMatchObject({ active: true, restorable: false })
  isPinned = false
  vi.advanceTimersByTime(500)
  expect(store.getSnapshot()).toMatchObject({ active: false, restorable: true, restorableItemCount: 1 })
  expect(messages()).toEqual([])

  expect(store.restoreExpiredSession()).toBe(true)
  expect(store.getContextPayload()).toMatchObject({ sessionId, restored: true })
  vi.advanceTimersByTime(6000)
  expect(store.restoreExpiredSession()).toBe(false)
  expect(changes).toEqual(['created', 'expired', 'restored', 'expired', 'restore-window-ended'])
})

it('starts clean when the time ran out while the computer slept', () => {
  const first = ask('old')
  vi.setSystemTime(Date.now() + 1000)
  expect(ask('new').sessionId).not.toBe(first.sessionId)
  expect(selections()).toEqual(['new'])
  expect(store.getSnapshot().restorable).toBe(false)
})

it.each([0, 1000])('cannot be restored once the user has cleared it after %i ms', (age) => {
  ask('text')
  vi.advanceTimersByTime(age)
  expect([store.clearSession('user'), store.restoreExpiredSession(), store.clearSession('user')]).toEqual([
    true,
    false,
    false,
  ])
})

it('stays with the first history entry until it is bound to another', () => {
  const entryOf = (historyEntryTimestamp: number) =>
    store.recordExchange({ question: 'q', answer: 'a', historyEntryTimestamp }).historyEntryTimestamp
  expect([entryOf(1), entryOf(2), store.bindHistoryEntry(2), entryOf(3)]).toEqual([1, 1, true, 2])
})

it.each([0, 1000])('reopens a conversation from memory after %i ms, and any other from its turns', (age) => {
  const turns = [{ question: 'saved', answer: 'turn', selection: 'then' }]
  const { sessionId } = ask('live')
  vi.advanceTimersByTime(age)
  store.reopenSession({ sessionId, turns, historyEntryTimestamp: 1 })
  expect(selections()).toEqual(['live'])

  expect(store.reopenSession({ sessionId: 'other', turns, historyEntryTimestamp: 2 })).toBe('other')
  expect([selections(), messages(), ask().historyEntryTimestamp]).toEqual([['then'], ['saved', 'turn'], 2])
})
