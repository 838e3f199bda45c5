/*
 * Runs two tables through `stripWrappingQuotes`: the first pairs inputs with results, the second
 * lists strings that must come back unchanged.
 */
import { expect, it } from 'vitest'
import { stripWrappingQuotes } from './textSanitizers'

// Seven single quotes lose a triple pair, and the one left is too short to unwrap.
it.each<[unknown, unknown]>([
  [undefined, undefined],
  [7, 7],
  [' \n ', ''],
  [' plain ', 'plain'],
  ['"', '"'],
  ['" "', ''],
  ['``````', ''],
  ["'''''''", "'"],
  ['« “One sentence.” »', 'One sentence.'],
  ['```\n`code`\n```', 'code'],
  ['```json\n{}\n```', 'json\n{}'],
  ['„Guten Tag“', 'Guten Tag'],
  ['‹Bonjour›', 'Bonjour'],
  ['"He said "yes" to me"', 'He said "yes" to me'],
  ['"She asked ("why?") twice"', 'She asked ("why?") twice'],
  ["'I don't know'", "I don't know"],
  ['“One “two” three”', 'One “two” three'],
])('unwraps %j', (answer, expected) => {
  expect(stripWrappingQuotes(answer)).toBe(expected)
})

// In `"He said "yes"` the depth ends at 2 instead of 1, so nothing is removed.
it.each([
  '"Yes" and "no"',
  '"Stop!" he said. "Go!"',
  '`a` and `b`',
  '“Yes” and “no”',
  '„Ja“ und „nein“',
  '```\na\n```\nor\n```\nb\n```',
  '"He said "yes"',
  '"open only',
  '«mixed”',
  '‘single’',
  '»reversed«',
])('keeps %j', (answer) => {
  expect(stripWrappingQuotes(answer)).toBe(answer)
})
