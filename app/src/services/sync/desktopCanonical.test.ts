/*
 * Checks how pulled changes are merged into the stored glossary, replacements, commands and
 * history, and how stored values turn into sync entries. The functions get small literal lists,
 * with no account, storage or network behind them. The expected results fix the order, the
 * spelling of keys and which side wins. Two tests also convert a merged result back to entries,
 * which shows what the next sync would send.
 */
import { describe, expect, it } from 'vitest'
import { formatAskTurnsText, getEntryConversationTurns } from '../../shared/askHistory'
import type { HistoryEntry } from '../../shared/historyEntry'
import {
  applyCommands,
  applyGlossary,
  applyHistory,
  applyReplacements,
  glossaryToEntries,
  historyToEntries,
} from './desktopCanonical'

it('merges terms in place, and leaves the others as the user wrote them', () => {
  const stored = ['Alpha', 'beta', ' Two  Words ', 7, 'Beta']
  // BETA takes the place of beta, and the later Beta is dropped because its key is already placed.
  // Béta has a key of its own and goes to the end; the number 7 and the blank term vanish.
  const merged = applyGlossary(stored, [{ term: 'Béta' }, { term: 'BETA' }, { term: ' ' }], ['alpha'])
  expect(merged).toEqual(['BETA', ' Two  Words ', 'Béta'])
  expect(glossaryToEntries(merged).get('two words')).toEqual({ term: 'Two Words' })
})

it('keeps one key for a trigger, however it was spelled', () => {
  const stored = { 'My  Email': 'old', Gone: 'x', other: 'y' }
  const merged = applyReplacements(stored, [{ trigger: 'MY email', replacement: 'new' }], ['gone'])
  // Compared as pairs, because toEqual ignores the key order of objects.
  expect(Object.entries(merged)).toEqual([
    ['other', 'y'],
    ['my email', 'new'],
  ])
})

it('replaces and deletes a command together with its aliases', () => {
  const upserts = [
    { trigger: 'Sign Off', replacement: 'Bye', aliases: ['Signature'] },
    { trigger: 'plain', replacement: 'New', aliases: [] },
  ]
  // The empty alias list pulled for plain removes its stored alias.
  expect(applyCommands({ gone: 'x', plain: 'Old' }, { gone: ['away'], plain: ['simple'] }, upserts, ['gone'])).toEqual({
    commands: { 'sign off': 'Bye', plain: 'New' },
    aliases: { 'sign off': ['signature'] },
  })
})

describe('history', () => {
  const entry = (timestamp: number, fields?: Partial<HistoryEntry>): HistoryEntry => ({
    timestamp,
    text: 'Hello.',
    ...fields,
  })
  const pulled = (id: string, createdAt: number) => ({ id, text: 'Pulled.', createdAt, updatedAt: 900, origin: 'ios' })
  // Each has a different mark of on-device work, and is otherwise fit to sync.
  const onDevice = [
    entry(1, { processedOn: 'device', serviceMode: 'cloud' }),
    entry(2, { serviceMode: 'local' }),
    entry(3, { file: { name: 'talk.mp3', provider: 'local' } }),
  ]

  it('offers finished entries that were not made on the device, the newest last', () => {
    const unfinished = [entry(4, { status: 'regenerating' }), entry(5, { status: 'failed' }), entry(6, { text: ' ' })]
    const finished = [entry(300), entry(100, { status: 'completed' }), entry(200)]
    const all = [...onDevice, ...unfinished, ...finished]
    expect([...historyToEntries(all).keys()]).toEqual(['desktop-100', 'desktop-200', 'desktop-300'])
    expect([...historyToEntries(all, 2).keys()]).toEqual(['desktop-200', 'desktop-300'])
  })

  it('never lets pulled data touch an entry made on the device', () => {
    // The payload for desktop-1 must not come back as a new entry either.
    expect(applyHistory(onDevice, [pulled('desktop-1', 1)], ['desktop-2', 'desktop-3'])).toEqual(onDevice)
  })

  it('keeps the recording of an entry that was edited elsewhere', () => {
    const stored = entry(100, { audioTimestamp: 100 })
    expect(applyHistory([stored], [pulled('desktop-100', 100)], [])).toEqual([
      { ...stored, text: 'Pulled.', updatedAt: 900 },
    ])
  })

  const first = { question: 'Shorter?', selection: 'Very long.', answer: 'Long.' }
  // A rewrite has no conversation yet, so the merge has to build one from the pulled text.
  it.each<[of: string, fields: Partial<HistoryEntry>]>([
    ['a conversation', { contextConversation: { sessionId: 'one', turns: [first] } }],
    ['a rewrite', { contextAction: { prompt: first.question, selection: first.selection, result: first.answer } }],
  ])('gives %s the turns that were added elsewhere', (_of, fields) => {
    const stored = entry(100, { text: formatAskTurnsText([first]), ...fields })
    const turns = [first, { question: 'Why?', answer: 'It is clearer.' }]
    const merged = applyHistory([stored], [{ ...pulled('desktop-100', 100), text: formatAskTurnsText(turns) }], [])
    expect(merged.map(getEntryConversationTurns)).toEqual([turns])
  })

  it('moves a new entry to a free millisecond, and reads it back unchanged', () => {
    const upserts = [pulled('a', 100), { ...pulled('b', 100), serviceMode: 'cloud', kind: 'context_conversation' }]
    // Entry a wants 100, which is taken, and gets 101, freed by the deletion. Entry b moves on to
    // 102. Both keep 100 as their creation time, which is what is read back.
    const merged = applyHistory([entry(100), entry(101)], upserts, ['desktop-101'])
    expect(merged.map(({ timestamp, syncId }) => [timestamp, syncId])).toEqual([
      [100, undefined],
      [101, 'a'],
      [102, 'b'],
    ])
    expect([...historyToEntries(merged).values()].slice(1)).toEqual(upserts)
  })
})
