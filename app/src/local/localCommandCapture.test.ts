/*
 * Checks that every cancel message from local actions is consumed, but discards a capture only if
 * it is the very command named.
 */
import { expect, test, vi } from 'vitest'
import { consumeLocalCommandDiscard } from './localCommandCapture'

const drop = { source: 'local-actions', localActionId: 'a' }
const command = { localActionId: 'a', mode: 'prompt', isLocal: true } as const

// The rows after the first each change one detail. Two missing ids are equal, yet must not count
// as a match.
test.each([
  ['its own command', drop, command, true, 1],
  ['a newer command', drop, { ...command, localActionId: 'b' }, true, 0],
  ['a capture without an id', { source: 'local-actions' }, { ...command, localActionId: undefined }, true, 0],
  ['a dictation', drop, { ...command, mode: 'transcription' as const }, true, 0],
  ['another service mode', drop, { ...command, isLocal: false }, true, 0],
  ["a user's cancel", { ...drop, source: 'microphone-ui' }, command, false, 0],
])('a cancel message and %s', (_, payload, capture, isConsumed, discards) => {
  const discard = vi.fn()
  expect(consumeLocalCommandDiscard(payload, capture, discard)).toBe(isConsumed)
  expect(discard).toHaveBeenCalledTimes(discards)
})
