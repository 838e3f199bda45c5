/*
 * Checks how the turns of an Ask conversation are recovered from history entries. The table feeds
 * single entries to `getEntryConversationTurns`, which prefers kept turns, then a prompt with its
 * result, then the entry's text. The next test sends turns through `formatAskTurnsText` and back,
 * and the last one joins several entries of one Local conversation.
 */
import { describe, expect, it } from 'vitest'
import { collectLocalConversationTurns, formatAskTurnsText, getEntryConversationTurns } from './askHistory'
import type { HistoryEntry } from './historyEntry'

const entry = (fields: Partial<HistoryEntry>): HistoryEntry => ({ timestamp: 1, text: '', ...fields })

describe('the turns of an Ask entry', () => {
  const kept = [{ question: 'kept', answer: 'kept', at: 5 }]
  // The look-alike answer splits into two texts, but "Prompt: Draw a boat." has no answer, so the
  // whole text is read again as one turn. In the row without an answer, the prompt has no result
  // and the text's answer is only whitespace, so both sources fail.
  it.each<[of: string, entry: HistoryEntry, turns: unknown]>([
    [
      'a kept conversation',
      entry({ contextConversation: { sessionId: null, turns: kept }, contextAction: { prompt: 'p', result: 'r' } }),
      kept,
    ],
    [
      'a rewrite',
      entry({
        contextConversation: { sessionId: null, turns: [] },
        contextAction: { prompt: 'Shorten', selection: 'long', result: 'short' },
      }),
      [{ question: 'Shorten', answer: 'short', selection: 'long' }],
    ],
    [
      'a text with its source',
      entry({ text: 'Prompt: Why?\nReally.\n\nSource text: one\n\ntwo\n\nAnswer: So.\n\nThat is why.' }),
      [{ question: 'Why?\nReally.', answer: 'So.\n\nThat is why.', selection: 'one\n\ntwo' }],
    ],
    [
      'a conversation synced as text',
      entry({
        text: 'Prompt: Why?\n\nAnswer: So.\n\n———\n\nOr not.\n\n———\n\nPrompt: And?\n\nSource text: it\n\nAnswer: No.',
      }),
      [
        { question: 'Why?', answer: 'So.\n\n———\n\nOr not.' },
        { question: 'And?', answer: 'No.', selection: 'it' },
      ],
    ],
    [
      'an answer that only looks like the start of another turn',
      entry({ text: 'Prompt: Ideas?\n\nAnswer: One.\n\n———\n\nPrompt: Draw a boat.' }),
      [{ question: 'Ideas?', answer: 'One.\n\n———\n\nPrompt: Draw a boat.' }],
    ],
    ['a question without answer', entry({ contextAction: { prompt: 'p' }, text: 'Prompt: Why?\n\nAnswer:  \n' }), null],
    ['a dictation', entry({ text: 'She said:\n\nPrompt: x\n\nAnswer: y' }), null],
  ])('%s', (_of, given, turns) => {
    expect(getEntryConversationTurns(given)).toEqual(turns)
  })

  it('can be read back from their text', () => {
    const turn = { question: 'Why?', selection: 'this', answer: 'Because.' }
    expect(getEntryConversationTurns(entry({ text: formatAskTurnsText([turn]) }))).toEqual([turn])
    expect(formatAskTurnsText([turn, { question: 'And?', answer: 'No.' }])).toBe(
      'Prompt: Why?\n\nSource text: this\n\nAnswer: Because.\n\n———\n\nPrompt: And?\n\nAnswer: No.',
    )
  })
})

it('collects a Local conversation in order, up to the entry that is opened', () => {
  const local = (timestamp: number, sessionId = 'one') =>
    entry({
      timestamp,
      kind: 'context_action',
      processedOn: 'device',
      contextConversation: { sessionId, turns: [{ question: `${timestamp}`, answer: 'Yes.' }] },
    })
  // The history is given newest first. Opening 3 drops 4 as later and 2 as another session, and
  // sorting the remaining 3 and 1 by timestamp gives 1, 3.
  const turns = collectLocalConversationTurns([local(4), local(3), local(2, 'another'), local(1)], local(3))
  expect(turns.map(({ question }) => question)).toEqual(['1', '3'])
})
