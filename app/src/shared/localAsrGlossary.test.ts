/*
 * Checks which glossary terms survive normalisation, and in what order.
 */
import { expect, it } from 'vitest'
import { normalizeLocalGlossary } from './localAsrGlossary'

it('keeps the terms that the recogniser accepts, sorted and without duplicates', () => {
  const entries = [' Vudedir ', 'Vudedir', 'рас\n фокус', 'A/B', 'C::Type', 'name :99', ':99', '<blank>']
  // The last entry would trim to "a", but its 1,025 characters exceed the limit that is applied
  // before trimming.
  const broken = ['a\0b', '\ud800', 'x'.repeat(81), undefined, `${' '.repeat(1024)}a`]
  expect(normalizeLocalGlossary([...entries, ...broken])).toEqual(['A/B', 'C::Type', 'Vudedir', 'рас фокус'])
  expect(normalizeLocalGlossary(['a < b', '𝄞', 'x'.repeat(80)])).toHaveLength(3)
})

it('takes the first 512 terms, and ignores a value that is not a list', () => {
  const terms = Array.from({ length: 600 }, (_, index) => `term ${1000 - index}`)
  // The cut comes before the sort: "term 1000" down to "term 489" stay, whatever their
  // alphabetical place.
  expect(normalizeLocalGlossary(terms)).toEqual(terms.slice(0, 512).sort())
  expect(normalizeLocalGlossary({ 0: 'a' })).toEqual([])
})
