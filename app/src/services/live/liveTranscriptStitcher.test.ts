/*
 * Gives the stitcher one text per case and compares the whole result. The first table holds texts
 * that must change, with their reasons in the order of the steps: ellipses first, then lower-case
 * continuations. The second holds texts that must come back as they were, such as abbreviations
 * and numbers.
 */
import { expect, it } from 'vitest'
import { stitchLiveTranscriptFragments } from './liveTranscriptStitcher'

const joined = ['lowercase_continuation']
/**
 * The pattern takes a letter or digit and up to 48 more characters before the mark. "a" with 48
 * dashes still fits; with 49, in the second table, it does not.
 */
const dashes = '-'.repeat(48)

it.each<[heard: string, text: string, reasons?: string[]]>([
  ['Hello world. this is\n a test', 'Hello world this is a test', joined],
  ['Das ist gut. und dann', 'Das ist gut und dann', joined],
  ['Привет. как дела', 'Привет как дела', joined],
  ['¿Qué? sí', '¿Qué sí', joined],
  ["done. l'avion", "done l'avion", joined],
  ['Hello. World. again', 'Hello. World again', joined],
  ['one! two? three. four', 'one two? three four', joined],
  [`a${dashes}. then`, `a${dashes} then`, joined],
  ['Well… I think so', 'Well I think so', ['ellipsis']],
  ['Yes... OK', 'Yes OK', ['ellipsis']],
  ['Wait.... OK', 'Wait. OK', ['ellipsis']],
  ['wait.... ok', 'wait ok', ['ellipsis', ...joined]],
  ['a.....b', 'a..b', ['ellipsis']],
  ['...', '', ['ellipsis']],
  ['Hello ( world ) , fine !', 'Hello (world), fine!'],
  ['Bonjour\u202f!', 'Bonjour!'],
  ['a T-shirt and T-shirts', 'a T-Shirt and T-shirts'],
])('stitches %j', (heard, text, reasons = []) => {
  expect(stitchLiveTranscriptFragments(heard)).toEqual({ text, reasons, changed: true })
})

it.each([
  'Wait!! no',
  'Hi?ok',
  '3.5 million',
  'Done! 123',
  "word. 'quoted'",
  'Test 。 next',
  `a-${dashes}. then`,
  'At 5 p.m. today, e.g. this, z.B. heute, z. B. so, in the U.S. army.',
  'Milk, eggs etc. and bread',
  'am 3. und 4. Mai',
  'Das kostet ca. fünf Euro bzw. sechs inkl. aller Teile.',
  'Ask Mr. van Dyke vs. the others, or J. van Dyke.',
  'I have one. iPhone is better.',
  'the .NET framework and .5 percent',
  '',
])('keeps %j', (text) => {
  expect(stitchLiveTranscriptFragments(text)).toEqual({ text, reasons: [], changed: false })
})
