/*
 * Checks the usage counters kept on the device for each account, using a fresh test page and the
 * account "anna". Dictations are recorded with fixed times where the day matters, then the totals
 * and the number of update events are compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../testing/testPages'
import { setStorageNamespace, storageSetJSON } from '../services/settings/storageNamespace'
import { getLocalDictationUsage, recordLocalDictationUsage } from './localDictationUsage'

const NOTHING = { words: 0, seconds: 0, wordsToday: 0, secondsToday: 0 }
const namespace = 'user-anna'

let page: TestPage
beforeEach(() => {
  page = openTestPage()
  setStorageNamespace('anna')
})
afterEach(() => vi.unstubAllGlobals())

const updates = () => page.raised.filter(([name]) => name === 'local-dictation-usage-updated').length

// Month 10 is November. Two words at 23:59 count in the totals but not for the new day; three more
// at 00:01 give 5 in total and 3 today.
test("totals grow, and the day's figures restart at local midnight", () => {
  const afterMidnight = new Date(2026, 10, 7, 0, 1)
  recordLocalDictationUsage({ namespace, text: 'Привет, мир!', audioSeconds: 3.25, now: new Date(2026, 10, 6, 23, 59) })
  expect(getLocalDictationUsage(afterMidnight)).toEqual({ ...NOTHING, words: 2, seconds: 3.25 })
  recordLocalDictationUsage({ namespace, text: 'On this device.', audioSeconds: 6.75, now: afterMidnight })
  expect(getLocalDictationUsage(afterMidnight)).toEqual({ words: 5, seconds: 10, wordsToday: 3, secondsToday: 6.75 })
  expect(updates()).toBe(2)
})

// The first text has no word-like segment. The second arrives after the switch to "ben" and is
// credited to neither account.
test('a dictation is not counted if it is empty or its account has signed out', () => {
  recordLocalDictationUsage({ namespace, text: ' … ', audioSeconds: 4 })
  setStorageNamespace('ben')
  recordLocalDictationUsage({ namespace, text: 'Too late', audioSeconds: 4 })
  expect(getLocalDictationUsage()).toEqual(NOTHING)
  setStorageNamespace('anna')
  expect(getLocalDictationUsage()).toEqual(NOTHING)
  expect(updates()).toBe(0)
})

// A numeric string, a negative number and NaN are each read as 0, so only the two new words
// remain.
test('damaged figures count as zero', () => {
  storageSetJSON('local_dictation_usage', { words: '7', seconds: -3 })
  recordLocalDictationUsage({ namespace, text: 'Two words', audioSeconds: Number.NaN })
  expect(getLocalDictationUsage()).toEqual({ ...NOTHING, words: 2, wordsToday: 2 })
})
