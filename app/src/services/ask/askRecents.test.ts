/*
 * Checks how history entries become rows of the Recent list: which entries are left out, how
 * titles are shortened, and which rows come first. Each case fills in a minimal entry, and only
 * the fields that a case names are compared.
 */
import { expect, it } from 'vitest'
import type { HistoryEntry } from '../../shared/historyEntry'
import { buildAskRecents } from './askRecents'

const entry = (fields: Partial<HistoryEntry>): HistoryEntry => ({
  timestamp: 1,
  text: '',
  kind: 'context_action',
  ...fields,
})
/**
 * The line break checks that whitespace in a title is collapsed, giving "Fix it".
 */
const contextAction = { prompt: 'Fix\n it', result: 'Fixed', action: 'replace_selection' } as const
const contextConversation = { sessionId: 'session', turns: [{ id: 'turn', question: 'Why?', answer: 'So.', at: 9 }] }
const local = entry({ processedOn: 'device', contextAction, contextConversation })

it.each<[Partial<HistoryEntry>, object | undefined]>([
  [{ contextAction }, { kind: 'rewrite', title: 'Fix it', sessionId: null }],
  [
    { contextAction, contextConversation },
    { kind: 'conversation', sessionId: 'session', lastActivityAt: 9 },
  ],
  [
    { kind: undefined, text: 'Prompt: Old\n\nResult: form' },
    { kind: 'rewrite', title: 'Old', turnCount: 1 },
  ],
  [
    { status: 'cancelled', contextAction: { prompt: 'a'.repeat(141) } },
    { kind: 'failed', title: `${'a'.repeat(139)}…` },
  ],
  [{ status: 'cancelled', contextAction: { prompt: '🙂'.repeat(71) } }, { title: `${'🙂'.repeat(69)}…` }],
  [{ status: 'pending' }, undefined],
  [{ kind: undefined, text: 'A dictation.' }, undefined],
  [local, undefined],
])('lists %j', (fields, row) => {
  expect(buildAskRecents([entry(fields)], false)).toMatchObject(row ? [row] : [])
})

it('lists only conversations of the device in Local mode', () => {
  expect(buildAskRecents([entry({ contextConversation }), local], true)).toMatchObject([
    { kind: 'rewrite', sessionId: 'turn' },
  ])
})

it('keeps the eight with the latest activity', () => {
  // Only the first entry has a usable updatedAt, 99. The others hold 0 and fall back to their
  // timestamps, so the order is 1, 10, 9 down to 4, and entries 2 and 3 drop out.
  const history = Array.from({ length: 10 }, (_, index) => entry({ timestamp: index + 1, updatedAt: index ? 0 : 99 }))
  expect(buildAskRecents(history, false).map(({ timestamp }) => timestamp)).toEqual([1, 10, 9, 8, 7, 6, 5, 4])
})
