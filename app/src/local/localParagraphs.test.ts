/*
 * Checks where `restoreParagraphs` cuts a one-block answer, and in which cases it must return the
 * answer untouched.
 */
import { expect, test } from 'vitest'
import { restoreParagraphs } from './localParagraphs'

/**
 * The paragraphs are 25, 34 and 13 characters long, 72 in total; a blank line that holds a space
 * still separates them. For the first 78-character output the targets are 25/72 × 78 ≈ 27 and
 * 59/72 × 78 ≈ 64, so the cuts fall at the sentence starts 28 and 64.
 */
const INPUT = 'we met today it went well\n \nthe next step is a draft by Friday\n\n\nthanks to all'

test.each([
  [
    'cuts at the sentence ends nearest to the old breaks',
    'We met today. It went well. The next step is a draft by Friday. Thanks to all.',
    'We met today. It went well.\n\nThe next step is a draft by Friday.\n\nThanks to all.',
  ],
  [
    'cuts after a closing quote, and only as often as there are sentence ends',
    'We met today and it went «well.» The next step is a draft by Friday, thanks. ',
    'We met today and it went «well.»\n\nThe next step is a draft by Friday, thanks.',
  ],
])('%s', (_, output, expected) => {
  expect(restoreParagraphs(INPUT, output)).toBe(expected)
})

// With 72 input characters, an output must have between 43.2 and 115.2 to be cut. The short one
// has 15 and the long one 155. The dot in "1.2" is no sentence end because no space follows it.
test.each([
  ['has its own layout', INPUT, 'We met today. It went well.\nThe next step is a draft by Friday. Thanks to all.'],
  ['is much shorter', INPUT, 'We met. Thanks.'],
  ['is much longer', INPUT, 'We met today and it went well. '.repeat(5)],
  ['has no sentence end', INPUT, 'we met today it went well the next step is draft 1.2 by Friday thanks to all.'],
  ['comes from one paragraph', 'we met today\nit went well', 'We met today. It went well.'],
])('leaves an output that %s', (_, input, output) => {
  expect(restoreParagraphs(input, output)).toBe(output)
})
