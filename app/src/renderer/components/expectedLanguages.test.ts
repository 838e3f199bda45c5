/*
 * Checks `normalize` and `canAdd` against tables of provider, input and expected result.
 */
import { expect, it } from 'vitest'
import { expectedLanguageRules } from './expectedLanguages'

const FIVE = ['de', 'en', 'es', 'fr', 'it']

// The first row loses the repeated `hy`, `auto` and `xx`; six codes remain, and the limit of five
// cuts off `it`.
it.each([
  [null, ['hy', 'auto', 'xx', 'hy', ...FIVE], ['hy', 'de', 'en', 'es', 'fr']],
  ['soniox', ['hy', 'pl', 'de'], ['pl', 'de']],
  ['deepgram', [...FIVE, 'pl'], ['pl']],
] as const)('with the provider %s, %j becomes %j', (provider, codes, expected) => {
  expect(expectedLanguageRules(provider).normalize([...codes])).toEqual(expected)
})

// The last row refuses `de` because `pl`, already selected, stands alone.
it.each([
  ['soniox', 'pl', FIVE, false],
  ['deepgram', 'pl', FIVE, true],
  ['deepgram', 'nl', FIVE, false],
  ['deepgram', 'de', ['pl'], false],
] as const)('with %s, %s can be added to %j: %s', (provider, code, selection, expected) => {
  expect(expectedLanguageRules(provider).canAdd(code, [...selection])).toBe(expected)
})
