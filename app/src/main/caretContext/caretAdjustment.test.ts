/*
 * Checks how a dictated text is fitted to the characters around the caret, and how single
 * characters are classified. The tables vary one thing at a time: first the surroundings with a
 * fixed sentence, then the text with a caret fixed inside a sentence. The decision string is
 * compared too, so renaming a step or changing the order of steps breaks these tests.
 */
import { describe, expect, test } from 'vitest'
import { adjustTextForCaretContext, classifyChar } from './caretAdjustment'

/**
 * Without `after` the caret is at the end of the field, where a final period is normally kept.
 */
const adjust = (text: string, before: unknown, after: unknown = '') =>
  adjustTextForCaretContext(text, { before, after })

describe('at the caret', () => {
  // With "d" before and "a" after, the text gets a space, a small "t" and loses its period. A null
  // `after` is unknown and counts as following text, so the period goes as well. "Yes. and " has 9
  // units, one above the limit, so it is rejected as a whole, while ". d" is cut to its last two.
  test.each([
    ['a letter', 'd', 'a', ' the new plan', 'space+lowercase+drop-period'],
    ['a comma', ',', '', ' the new plan.', 'space+lowercase'],
    ['a word and a space', 'd ', '', 'the new plan.', 'lowercase'],
    ['a word and a space, with unknown text following', 'd ', null, 'the new plan', 'lowercase+drop-period'],
    ['a word and a space, with a new line following', 'd ', '\n', 'the new plan.', 'lowercase'],
    ['an opening bracket', ' (', '', 'the new plan', 'lowercase+drop-period'],
    ['a dash', 'd–', 'a', 'the new plan', 'lowercase+drop-period'],
    ['a closing bracket', 'd)', 'a', ' The new plan.', 'space'],
    ['a closing quotation mark', 'd”', 'a', ' The new plan.', 'space'],
    ['an opening quotation mark', ' "', 'a', 'The new plan.', 'keep'],
    ['the start of the field', '', 'a', 'The new plan.', 'keep'],
    ['a line break', 'a\r', 'a', 'The new plan.', 'keep'],
    ['a sentence', 'd.', 'a', 'The new plan.', 'keep'],
    ['a sentence and a space', '? ', 'a', 'The new plan.', 'keep'],
    ['a space at the start of a line', '\n ', 'a', 'The new plan.', 'keep'],
    ['an emoji', '😀', 'a', 'The new plan.', 'keep'],
    ['more characters than were asked for', 'Yes. and ', 'a', 'The new plan.', 'keep'],
    ['three characters, of which two count', '. d', 'a', ' the new plan', 'space+lowercase+drop-period'],
  ])('after %s', (_place, before, after, expected, decision) => {
    const adjusted = adjust('The new plan.', before, after)
    expect(adjusted).toMatchObject({ text: expected, decision, changed: expected !== 'The new plan.' })
  })

  // After an opening bracket the period is dropped whatever follows, so only the trailing space
  // differs between these rows.
  test.each([
    [')', 'the new plan'],
    [' ', 'the new plan'],
    ['a', 'the new plan '],
  ])('the trailing space is kept only where it separates words: before %j', (after, expected) => {
    expect(adjust('The new plan. ', ' (', after).text).toBe(expected)
  })

  // An unusable `before` discards `after` as well, which is why `nextClass` is unknown even where
  // "a" was given.
  test.each([undefined, null, 'text', {}, { before: 7, after: 'a' }, { before: 'a\ufffc', after: 'a' }])(
    'an unusable context changes nothing: %j',
    (context) => {
      const unchanged = { text: 'The new plan.', prevClass: 'unknown', nextClass: 'unknown', decision: 'keep' }
      expect(adjustTextForCaretContext('The new plan.', context)).toEqual({ ...unchanged, changed: false })
    },
  )
})

// The caret stands after "a " and before "a", so no space is added. A final period stays if it
// belongs to an ellipsis or if the text contains an earlier sentence end followed by a space.
describe('inside a sentence', () => {
  test.each([
    ["I'm late.", "I'm late", 'case-kept:acronym-or-single+drop-period'],
    ['NASA called', 'NASA called', 'case-kept:acronym-or-single'],
    ['X', 'X', 'case-kept:too-short'],
    ['7 days', '7 days', 'case-kept:not-a-letter'],
    ['only you', 'only you', 'case-kept:already-lower'],
    ['Ask “Peter” now.', 'Ask “Peter” now', 'case-kept:other-capitals+drop-period'],
    ['Maybe (I’ll see), I think', 'maybe (I’ll see), I think', 'lowercase'],
    ['Go on. Then stop.', 'go on. Then stop.', 'lowercase'],
    ['He said: “Wait.” Then he left', 'he said: “Wait.” Then he left', 'lowercase'],
    ['Well...', 'well...', 'lowercase'],
    ['Really?', 'really?', 'lowercase'],
    ['Ärger', 'ärger', 'lowercase'],
    ['One\nTwo.', 'One\nTwo.', 'keep-multiline'],
    [' \n', ' \n', 'empty-text'],
  ])('%j becomes %j', (text, expected, decision) => {
    expect(adjust(text, 'a ', 'a')).toMatchObject({ text: expected, decision })
  })

  // After a letter, a space is added only before a letter, a digit, or an opening quotation mark
  // or bracket, and not if the text already starts with white space.
  test.each([', and more', ' and more', '“and” more', '\nOne\nTwo'])(
    '%j gets a leading space only where it needs one',
    (text) => {
      expect(adjust(text, 'a', 'a').text).toBe(text.startsWith('“') ? ` ${text}` : text)
    },
  )
})

// Letters and digits of any script count. Half of a surrogate pair, as a cut emoji leaves it, is
// "other".
test.each([
  ['Ж', 'letter'],
  ['٣', 'digit'],
  ['«', 'open-bracket'],
  ['\u00a0', 'space'],
  ['\ud83d', 'other'],
  ['', 'start'],
  [undefined, 'unknown'],
])('%j has the class %s', (character, expected) => {
  expect(classifyChar(character)).toBe(expected)
})
