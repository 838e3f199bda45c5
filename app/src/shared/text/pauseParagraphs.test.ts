/*
 * Checks where buildPauseParagraphs breaks a text and how it joins the pieces. Most inputs come
 * from recognised, which turns strings and gaps into parallel lists of pieces and times. One table
 * holds inputs that must break, the next holds near misses that must not, and the rest cover the
 * pause threshold and the fallback to the plain text.
 */
import { describe, expect, it } from 'vitest'
import { buildPauseParagraphs } from './pauseParagraphs'

const PAUSE = 2.3
/** Builds a result with pieces 0.3 s apart. A number between two pieces sets a longer gap. */
function recognised(...parts: (string | number)[]) {
  const tokens: string[] = []
  const timestamps: number[] = []
  let time = 0
  let gap = 0.3
  for (const part of parts) {
    if (typeof part === 'number') {
      // Replaces the usual gap for the next piece only: 'a', 2.3, 'b', 'c' gives the times 0.3,
      // 2.6 and 2.9.
      gap = part
      continue
    }
    time += gap
    gap = 0.3
    tokens.push(part)
    timestamps.push(time)
  }
  // The lists have equal length, so the text is not used unless both are empty; if it were,
  // "unused" would show up in the result.
  return { text: 'unused', tokens, timestamps }
}

const words = (count: number, word = 'word') => Array<string>(count).fill(` ${word}`)
const said = (count: number, word = 'word') => words(count, word).join('').trim()

describe('a paragraph ends at a sentence end', () => {
  // The rows with 8 and 50 words sit exactly on the default limits; the rows with 7 and 49 words
  // below are one short of them.
  it.each([
    ['when the mark comes after the pause', recognised(...words(14), PAUSE, '.', ...words(7, 'next'), '.'), 2],
    ['when the next word comes after the pause', recognised(...words(10), '.', PAUSE, ...words(7, 'next'), '.'), 2],
    ['with 8 words before the pause', recognised(...words(8), '.', PAUSE, ...words(2, 'next')), 2],
    ['with 50 words and no pause', recognised(...words(50), '.', ...words(2, 'next')), 2],
  ])('%s', (_, result, paragraphs) => {
    const [first, second] = buildPauseParagraphs(result).split('\n\n')
    expect(first).toMatch(/^word.*word\.$/)
    expect(second).toMatch(/^next/)
    expect(buildPauseParagraphs(result).split('\n\n')).toHaveLength(paragraphs)
  })

  it('after three sentences', () => {
    // A sentence is counted when the next word starts, so the third is complete only at "Four",
    // which opens the new paragraph.
    const result = recognised(' One', ' idea', '.', ' ', 'Two', ' ideas', '.', ' ', 'Three', '.', ' ', 'Four', '.')
    expect(buildPauseParagraphs(result)).toBe('One idea. Two ideas. Three.\n\nFour.')
  })
})

it.each([
  ['a pause at a comma', recognised(...words(14), 3.3, ',', ...words(7))],
  ['a pause after fewer than 8 words', recognised(...words(7), '.', PAUSE, ...words(9), '.')],
  ['a pause at an earlier sentence end', recognised(' One', PAUSE, '.', ...words(9), '.', ...words(9))],
  ['49 words', recognised(...words(49), '.', ' Next')],
  ['120 words without a mark', recognised(...words(120))],
  ['a next sentence that opens with a quote', recognised(...words(60), '.', PAUSE, ' «Next')],
  ['a point inside a number', recognised(...words(60), ' 3', PAUSE, '.', '5')],
  ['a pause after an abbreviation', recognised(...words(9), ' D', 'r', '.', PAUSE, ' S', 'mith', ' came')],
  ['a pause after an ordinal', recognised(...words(9), ' 3', '.', PAUSE, ' M', 'a', 'i', ' 2024')],
  ['an ideographic full stop', recognised(...words(60), '。', PAUSE, ' Next')],
])('keeps one paragraph with %s', (_, result) => {
  expect(buildPauseParagraphs(result)).not.toContain('\n')
})

it('treats a gap of 0.8 s as a pause, but not a shorter one', () => {
  const spoken = { tokens: [` ${said(8)}`, '. ', 'Next'], timestamps: [0, 0.5, 1.3] }
  expect(buildPauseParagraphs(spoken)).toContain('\n\n')
  // This gap also looks like 0.8 s, but in floating point 1.2 - 0.4 is 0.7999999999999999, just
  // under the threshold, whereas 1.3 - 0.5 gives 0.8. Other times with the same difference may
  // round the other way.
  expect(buildPauseParagraphs({ ...spoken, timestamps: [0, 0.4, 1.2] })).not.toContain('\n\n')
  expect(buildPauseParagraphs(spoken, { minPauseSeconds: 1 })).not.toContain('\n\n')
})

it.each([
  [undefined, ''],
  [{ text: ' plain  words ' }, 'plain  words'],
  [{ text: ' plain words ', tokens: ['a', 'b', 'c'], timestamps: [1, 2] }, 'plain words'],
  [recognised('We met', ' at ten', ' today.'), 'We met at ten today.'],
  [recognised('a ', ' ', ' b', '\t', ' c', '\u00a0d'), 'a b c\u00a0d'],
  [recognised(' ', '\n'), ''],
])('joins the pieces of %j', (result, expected) => {
  expect(buildPauseParagraphs(result)).toBe(expected)
})
