/*
 * Pins down which marks after a colon are deleted and which texts come back unchanged.
 */
import { expect, it } from 'vitest'
import { dropPunctuationAfterColon } from './colonPunctuation'

it.each([
  ['Вот что нужно купить:.', 'Вот что нужно купить:'],
  ['Here is the list: .', 'Here is the list:'],
  ['Note:...', 'Note:'],
  ['Steps:!\nfirst', 'Steps:\nfirst'],
  ['Well:? yes', 'Well: yes'],
  ['He said "as follows:." and left', 'He said "as follows:" and left'],
  ['列表：。', '列表：'],
  ['(like this:…)', '(like this:)'],
])('removes the punctuation after the colon in %j', (text, expected) => {
  expect(dropPunctuationAfterColon(text)).toBe(expected)
})

// The marks must be followed by whitespace, the end or closing quotes and brackets, so the dot of
// ".NET" stays. In "List:\n." a line break separates them, and the pattern skips spaces and tabs
// only.
it.each(['Meet at 10:30.', 'We use: .NET', 'Smile :) ok.', 'See https://example.org.', 'Here it is:', 'List:\n.', ''])(
  'keeps %j',
  (text) => {
    expect(dropPunctuationAfterColon(text)).toBe(text)
  },
)
