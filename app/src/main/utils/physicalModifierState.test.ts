/*
 * Checks the record of held keys by passing in key codes and, where age matters, explicit times
 * instead of waiting. The state lives in the module and is shared by all tests, so tracking is
 * restarted before each one, which empties it.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  getKeyReleasedAt,
  isModifierHeld,
  recordKeyDown,
  recordKeyUp,
  startModifierTracking,
  stopModifierTracking,
} from './physicalModifierState'

beforeEach(startModifierTracking)

test.each([
  ['alt', 56, 3640],
  ['shift', 42, 54],
  ['control', 29, 3613],
  ['command', 3675, 3676],
])('%s is held by its left and by its right key', (modifier, left, right) => {
  for (const keycode of [left, right]) {
    recordKeyDown(keycode)
    expect(isModifierHeld(modifier)).toBe(true)
    recordKeyUp(keycode)
    expect(isModifierHeld(modifier)).toBe(false)
  }
})

test('a key whose release was missed stops counting as held, unless it repeats', () => {
  recordKeyDown(42, 1000)
  expect(isModifierHeld('shift', 5000)).toBe(true)
  // The press at 1000 is 10,000 ms old here, beyond the limit of 6000. The repeat at 10,500 renews
  // it, leaving an age of 500 ms.
  expect(isModifierHeld('shift', 11_000)).toBe(false)
  recordKeyDown(42, 10_500)
  expect(isModifierHeld('shift', 11_000)).toBe(true)
})

test('the state is unknown without tracking, and a restart clears it', () => {
  recordKeyDown(42)
  // A release is recorded for any key code, even without a press before it.
  recordKeyUp(57, 700)
  expect(getKeyReleasedAt(57)).toBe(700)
  expect(isModifierHeld('hyper')).toBeNull()
  stopModifierTracking()
  // Null means unknown, unlike false, which says that the key is not held. The restart below must
  // give false although the release of 42 was never recorded.
  expect(isModifierHeld('shift')).toBeNull()
  startModifierTracking()
  expect(isModifierHeld('shift')).toBe(false)
  expect(getKeyReleasedAt(57)).toBeNull()
})
