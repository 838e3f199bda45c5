/*
 * Checks the layout of answers and e-mails through exact results, through texts that must come
 * back unchanged, and through paragraph lengths. Synthetic sentences of a known length put a text
 * just below or above a threshold. Prefixes of one long answer stand for a stream in progress,
 * where only whitespace may differ.
 */
import { describe, expect, it } from 'vitest'
import { formatAnswerText, formatEmailText } from './answerFormatting'

/**
 * Exactly `length` characters, with a capital and a full stop so that the segmenter sees one
 * sentence.
 */
const sentence = (length: number) => `W${'x'.repeat(length - 2)}.`
const lengths = (text: string) =>
  formatAnswerText(text)
    .split('\n\n')
    .map((paragraph) => paragraph.length)

const EMAIL =
  'Hello Anna, we still need four things for the launch at 2.30. 1. The final price list. 2. Two pictures. ' +
  '3. A quote from the team. 4. Your approval. Please let me know by Friday.\n\nHave a nice day and see you soon. Best.'

describe('formatAnswerText', () => {
  // Only the next number starts an item, so in "1. a 2. b 5. c 3. d" the 5 stays inside item 2.
  // Items of 3 + 97 = 100 characters get a single line break; an average of 101 is over the limit
  // and gives a blank line.
  it.each([
    [undefined, ''],
    ['We need: 1. milk 2. bread', 'We need:\n\n1. milk\n2. bread'],
    ['1) milk 2) bread', '1) milk\n2) bread'],
    ['**Steps:** 1. open 2. close', '**Steps:**\n\n1. open\n2. close'],
    ['01. milk 02. bread', '01. milk\n02. bread'],
    ['1. a 2. b 5. c 3. d', '1. a\n2. b 5. c\n3. d'],
    ['1. a 2. b 1. c 2. d 3. e', '1. a\n2. b 1. c 2. d\n3. e'],
    [`1. ${sentence(97)} 2. ${sentence(97)}`, `1. ${sentence(97)}\n2. ${sentence(97)}`],
    [`1. ${sentence(98)} 2. ${sentence(98)}`, `1. ${sentence(98)}\n\n2. ${sentence(98)}`],
    [` ${sentence(160)} `, sentence(160)],
    ['one \r\n\r\n\n two', 'one \r\n\r\n\n two'],
  ])('lays out %j', (text, expected) => {
    expect(formatAnswerText(text)).toBe(expected)
  })

  it.each([
    ' Version 1.2 costs 3.50. ',
    'Only 1. one',
    'Am 1. und 2. Mai ist geschlossen.',
    'Der 1. Weltkrieg endete 1918, der 2. Weltkrieg 1945.',
    'Exams in week 1. Results in week 2. Good luck.',
    'Take 1. 3 eggs 2. 4 apples',
    'First: 1. a\n2. b',
    '```\n1. a 2. b\n```',
  ])('keeps %j', (text) => {
    expect(formatAnswerText(text)).toBe(text)
  })

  it('breaks a long line at sentence ends', () => {
    const line = (count: number, last: number) => [...Array(count).fill(sentence(99)), sentence(last)].join(' ')
    // Each sentence adds 99 characters and a space, so the third one takes a paragraph past 220,
    // to 299. A remainder of 99 stands alone, but 19 is under 60 and joins the last paragraph: 299
    // + 1 + 19 = 319.
    expect(lengths(line(9, 99))).toEqual([299, 299, 299, 99])
    expect(lengths(line(9, 19))).toEqual([299, 299, 319])
    expect(lengths(line(3, 99))).toEqual([299, 99])
    expect(lengths(sentence(400))).toEqual([400])
    // A break after "Mr." would give paragraphs of 234 and 99.
    expect(lengths(`${'x'.repeat(230)} Mr. ${sentence(99)}`)).toEqual([334])
  })

  it('changes only whitespace, for every prefix of a streamed answer', () => {
    const bare = (text: string) => text.replace(/\s/g, '')
    const answer = `${EMAIL} ${[99, 120, 80, 150].map(sentence).join('  ')}`
    for (let end = 0; end <= answer.length; end++) {
      const part = answer.slice(0, end)
      expect(bare(formatAnswerText(part))).toBe(bare(part))
      expect(bare(formatEmailText(part))).toBe(bare(part))
    }
  })
})

describe('formatEmailText', () => {
  it('formats a one-line e-mail and leaves the result unchanged on a second pass', () => {
    const laidOut = [
      'Hello Anna,',
      'we still need four things for the launch at 2.30.',
      '1. The final price list.\n2. Two pictures.\n3. A quote from the team.\n4. Your approval.',
      'Please let me know by Friday.',
      'Have a nice day and see you soon.',
      'Best.',
    ].join('\n\n')
    expect(formatEmailText(EMAIL)).toBe(laidOut)
    expect(formatEmailText(laidOut)).toBe(laidOut)
  })

  // The blank line before a closing ignores case, but the line break before a name needs a
  // capitalised closing, a comma and a capital letter after it.
  it.each([
    ['Hello Anna, it works. Best regards, Tom', 'Hello Anna,\n\nit works.\n\nBest regards,\nTom'],
    ['It works. best regards, Tom', 'It works.\n\nbest regards, Tom'],
    ['Done! Kind regards! Tom', 'Done!\n\nKind regards! Tom'],
    ['Done? Sincerely, Tom', 'Done?\n\nSincerely,\nTom'],
    ['Regards, Tom', 'Regards,\nTom'],
    [
      'I mean the Body: field. If you have any questions ask',
      'I mean the Body: field.\n\nIf you have any questions ask',
    ],
  ])('separates the salutation and closing of %j', (text, expected) => {
    expect(formatEmailText(text)).toBe(expected)
  })

  // A full stop or comma right after "day", "questions" or "know" prevents the break. In the last
  // text the label pattern spans line breaks, so the e-mail is returned before "Thanks, Tom" could
  // be split.
  it.each([
    'Hi, it works',
    'History repeats, again',
    'Hello Anna,\nit works',
    ` Hello Anna, it works`,
    `Hello ${'x'.repeat(80)}, it works`,
    'Fine. Have a nice day.',
    'Fine. If you have any questions, ask',
    'Fine. Please let me know.',
    'Fine. Best wishes, Tom',
    'Thanks, we are done',
    'Greeting\n:\nThanks, Tom',
  ])('keeps %j', (text) => {
    expect(formatEmailText(text)).toBe(text)
  })
})
