/*
 * Checks, with tables of cases, how part texts join into paragraphs and how the end of a text is
 * cut.
 */
import { expect, it } from 'vitest'
import { getContextTail, joinTranscriptParts } from './stitch'

it.each([
  [['The budget and', 'then lunch.', 'We met.'], 'The budget and then lunch.\n\nWe met.'],
  [['', null, ' Only text. '], 'Only text.'],
  [['She said "no." ', 'Next'], 'She said "no."\n\nNext'],
  [['终于。', '下一个'], '终于。\n\n下一个'],
  [['As follows:', 'one'], 'As follows: one'],
])('joins %j', (parts, joined) => {
  expect(joinTranscriptParts(parts)).toBe(joined)
})

// Six surrogate pairs are 12 UTF-16 units, so a cut at nine splits one, whose lone half is
// dropped.
it.each([
  [' short ', 'short'],
  ['some whole words', 'words'],
  ['a whole one', 'whole one'],
  ['averyveryverylongword', 'ylongword'],
  ['𠮷'.repeat(6), '𠮷'.repeat(4)],
])('takes a context of at most nine characters from %j', (text, tail) => {
  expect(getContextTail(text, 9)).toBe(tail)
})
