/*
 * Pins down how a shared message is laid out in paragraphs. One group feeds in a single long line
 * and checks where it is split, by length, by opening words and by the kind of full stop; the
 * table at the end covers text that already has line breaks and lists.
 */
import { describe, expect, it } from 'vitest'
import { formatSharedMessageParagraphs } from './sharedMessageParagraphs'

/** A sentence of exactly that many characters. */
const sentence = (length: number, opening = 'Word') => `${opening} ${'x'.repeat(length - opening.length - 2)}.`

/**
 * Lengths include the spaces that join sentences: 150 and 148 characters in one paragraph give
 * 299.
 */
const paragraphLengths = (...sentences: string[]) =>
  formatSharedMessageParagraphs(sentences.join(' '))
    .split('\n\n')
    .map((paragraph) => paragraph.length)

describe('one long line', () => {
  // The first two rows fix the limit: 150 + 1 + 149 = 300 characters are split, 299 are not. Later
  // rows show that a marker word can pull the break towards itself, but not when it is only part
  // of a longer word, as in "Firstlyish".
  it.each<[number[], string[]]>([
    [
      [150, 149],
      [sentence(150), sentence(149, 'Firstly')],
    ],
    [[299], [sentence(150), sentence(148, 'Firstly')]],
    [
      [301, 150],
      [sentence(150), sentence(150), sentence(150)],
    ],
    [
      [159, 222],
      [sentence(159), sentence(121), sentence(100)],
    ],
    [
      [281, 100],
      [sentence(158), sentence(122), sentence(100)],
    ],
    [
      [600, 600],
      [sentence(600), sentence(600)],
    ],
    [[351], [sentence(300), sentence(50)]],
    // Markers
    [
      [162, 200],
      [sentence(100), sentence(61, 'Moreover'), sentence(200)],
    ],
    [
      [170, 161],
      [sentence(170), sentence(80, 'moreover'.toUpperCase()), sentence(80)],
    ],
    [
      [100, 200],
      [sentence(100), sentence(200, 'And finally')],
    ],
    [
      [100, 200],
      [sentence(100), sentence(200, '— «So, firstly')],
    ],
    [[301], [sentence(100), sentence(200, 'So — firstly')]],
    [[301], [sentence(100), sentence(200, 'Firstlyish')]],
    // Short paragraphs
    [[310], [sentence(9), sentence(300, 'Firstly')]],
    [
      [74, 311],
      ['Ok.', sentence(70, 'Firstly'), sentence(311, 'Secondly')],
    ],
    [
      [200, 50, 200],
      [sentence(200), sentence(50, 'Secondly'), sentence(200, 'Thirdly')],
    ],
  ])('becomes paragraphs of %j characters', (lengths, sentences) => {
    expect(paragraphLengths(...sentences)).toEqual(lengths)
  })

  it.each(['etc.', 'Dr.', 'и т.д.', 'A.', 'No.'])('is not split after %s', (word) => {
    // The two halves of 290 characters put the line well over the length at which it would be
    // split, so an unchanged result shows that the dot was refused as a break.
    const line = `${'x'.repeat(290)} ${word} ${sentence(290)}`
    expect(formatSharedMessageParagraphs(line)).toBe(line)
  })

  it('is not split before a lower-case letter or at an ideographic full stop', () => {
    const x = 'x'.repeat(290)
    expect(formatSharedMessageParagraphs(`${x}. ${x}.`)).not.toContain('\n')
    expect(formatSharedMessageParagraphs(`${x}。 X${x}。`)).not.toContain('\n')
    // The opposite case: a closing bracket between the dot and the capital does not prevent the
    // split.
    expect(formatSharedMessageParagraphs(`${x} 25.) X${x}.`)).toContain('\n\nX')
  })
})

// A line break is dropped before a lower-case letter unless the line above ends its sentence. List
// items stay on adjacent lines, a lone "-" takes the next line as its text, and "100." is too long
// a number to count as an item.
it.each([
  ['', ''],
  [' \n\n ', ''],
  [' One. Firstly two. ', 'One. Firstly two.'],
  ['One line\nTwo lines', 'One line\n\nTwo lines'],
  ['One line\nthat goes\r\non', 'One line that goes on'],
  ['One line.\nthen another', 'One line.\n\nthen another'],
  ['One  \r\r\n\r\n \n  Two', 'One\n\nTwo'],
  [
    'To buy:\n- milk\n- bread\n• 1.5 kg of flour\nand so on',
    'To buy:\n\n- milk\n- bread\n• 1.5 kg of flour\n\nand so on',
  ],
  ['-\nmilk\nbread', '- milk\n\nbread'],
  ['1) one\n2. two\n100. three', '1) one\n2. two\n\n100. three'],
])('lays out %j', (text, expected) => {
  expect(formatSharedMessageParagraphs(text)).toBe(expected)
})
