/*
 * Saves Local Ask turns in a test page and reads them back from the transcription history. The
 * `save` helper fills in one session, the current namespace and a fixed time, so a test states
 * only the ids and what differs. Turns have to be saved in conversation order, because a follow-up
 * is matched to the last turn of an entry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { getTranscriptionHistory } from '../../../services/settings/historySettings'
import { getStorageNamespace, setStorageNamespace } from '../../../services/settings/storageNamespace'
import type { AskTurn } from '../../../shared/historyEntry'
import { routeAction } from '../../../shared/localTextActions'
import { saveLocalAskTurn } from './localAskHistory'

beforeEach(() => {
  openTestPage()
  setStorageNamespace(crypto.randomUUID())
})
afterEach(() => vi.unstubAllGlobals())

const save = (
  id: string,
  previousTurnId: string | null,
  turn: Partial<AskTurn> = {},
  namespace = getStorageNamespace(),
) =>
  saveLocalAskTurn({
    namespace,
    sessionId: 's',
    previousTurnId,
    turn: { id, question: `Q${id}`, answer: `A${id}`, at: 1000, ...turn },
  })

test('a follow-up continues its entry, and a new selection starts another', () => {
  save('1', null)
  save('2', '1', { at: 2000 })
  // The selection outweighs the previous turn id, so a second entry starts. Time 1000 is already
  // taken by the first entry, so this one moves up to 1001.
  save('3', '2', { selection: 'teh', route: routeAction({ button: 'fix' }) })
  const [conversation, rewrite, ...others] = getTranscriptionHistory()
  expect(conversation).toMatchObject({
    timestamp: 1000,
    updatedAt: 2000,
    processedOn: 'device',
    contextConversation: { sessionId: 's', turns: [{ id: '1' }, { id: '2' }] },
  })
  expect(conversation?.contextAction).toBeUndefined()
  expect(rewrite).toMatchObject({
    timestamp: 1001,
    contextAction: { prompt: 'Q3', selection: 'teh', result: 'A3', action: 'replace_selection' },
  })
  expect(others).toEqual([])
})

test("a repeated turn and another account's turn are not saved", () => {
  save('1', null)
  save('1', null)
  // A namespace other than the current one makes the save return before it reads the history.
  save('2', '1', {}, 'user-other')
  expect(getTranscriptionHistory().map(({ text }) => text)).toEqual(['Prompt: Q1\n\nAnswer: A1'])
})
