/*
 * Checks on fake timers that the age follows whichever has advanced more, the system clock or the
 * steady one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { startAge } from './startAge'

beforeEach(() => void vi.useFakeTimers({ now: 1_800_000_000_000 }))
afterEach(() => void vi.useRealTimers())

it('counts the time asleep, and keeps counting when the clock is set back', () => {
  const age = startAge(Date.now() - 10)
  vi.advanceTimersByTime(5)
  expect(age()).toBe(15)
  // The steady clock stands still during sleep.
  vi.setSystemTime(Date.now() + 1000)
  expect(age()).toBe(1015)
  // The system clock's difference is now negative, so the steady clock's 10 + 5 + 100 wins.
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(100)
  expect(age()).toBe(115)
})
