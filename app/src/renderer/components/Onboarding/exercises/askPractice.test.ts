/*
 * Tests the Ask exercise's state machine by replaying sequences of events written as
 * space-separated names. Each row starts from ASK_PRACTICE_START, feeds its events through reactTo
 * and compares the final state with the expected part.
 */
import { expect, it } from 'vitest'
import { ASK_PRACTICE_START, type AskEvent, type AskPractice, reactTo } from './askPractice'

/**
 * The texts matter: "note" is what gets remembered at selection, so same leaves the field
 * unchanged, while change and translate differ from it.
 */
const EVENTS = {
  select: { type: 'select-all', text: 'note', forWindow: false },
  tryWindow: { type: 'select-all', text: 'better', forWindow: true },
  deselect: { type: 'selection', text: 'note', isEmpty: true },
  start: { type: 'recording-started' },
  stop: { type: 'recording-stopped' },
  cancel: { type: 'cancelled' },
  answer: { type: 'answer-shown' },
  timeOut: { type: 'timed-out' },
  same: { type: 'input', text: 'note' },
  change: { type: 'input', text: 'better' },
  translate: { type: 'input', text: 'mejor' },
  toAsk: { type: 'switch', task: 'ask' },
} satisfies Record<string, AskEvent>

/**
 * Goes through selected, recording and processing, then reaches done because "better" differs from
 * the remembered "note".
 */
const REWRITE = 'select start stop change'

it.each([
  [REWRITE, { stage: 'done', isDone: { rewrite: true, ask: false }, action: 'ask_rewrite_completed' }],
  ['select deselect', { stage: 'idle' }],
  ['select start deselect stop same', { stage: 'processing', isDone: { rewrite: false } }],
  ['select start stop answer', { stage: 'noReplace', isDone: { rewrite: false } }],
  ['select start stop timeOut', { stage: 'noReplace', isDone: { rewrite: false } }],
  ['toAsk start stop answer', { stage: 'done' }],
  ['select start cancel stop', { stage: 'idle' }],
  ['stop', { stage: 'idle' }],
  [`${REWRITE} tryWindow deselect`, { stage: 'selected', windowTry: 'active' }],
  [`${REWRITE} tryWindow start stop`, { stage: 'done', windowTry: 'done', action: 'ask_window_tip_completed' }],
  [`${REWRITE} tryWindow start stop translate`, { windowTry: 'replaced', action: 'ask_window_tip_replaced' }],
  [`${REWRITE} toAsk start stop`, { isDone: { rewrite: true, ask: true }, action: 'ask_question_completed' }],
  ['toAsk change', { stage: 'idle', isDone: { rewrite: false, ask: false } }],
  ['toAsk start cancel stop', { stage: 'idle', isDone: { ask: false } }],
])('%s', (events, expected) => {
  let practice: AskPractice = ASK_PRACTICE_START
  for (const name of events.split(' ') as (keyof typeof EVENTS)[]) {
    // An ignored event returns undefined, which spreads to nothing and keeps the state. An action
    // stays in the merged object until a later event brings another.
    practice = { ...practice, ...reactTo(EVENTS[name], practice) }
  }
  // Partial matching lets a row name only the fields it is about.
  expect(practice).toMatchObject(expected)
})
