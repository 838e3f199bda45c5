/*
 * Checks that subtitle timings and the translation element are removed while dictated times and
 * ordinary text stay.
 */
import { expect, it } from 'vitest'
import { stripTimestamps, stripTranslationWrapper } from './transcriptText'

// A lone "10:30" survives as dictated speech, but a lone time with seconds is stripped to nothing.
it.each([
  [
    '00:00:01.000 --> 00:00:04.000\nGood morning.\n\n0:00:05,000-->0:00:07,000 align:start\nGood night.',
    'Good morning.\nGood night.',
  ],
  ['One\n0:05\n 1:02:03 \ntwo\n12:34:56.789', 'One\ntwo'],
  ['One\n0:05\n\nNew paragraph', 'One\n\nNew paragraph'],
  ['Meet at 10:30 tomorrow.\n123:45', 'Meet at 10:30 tomorrow.\n123:45'],
  [' 10:30\n', '10:30'],
  ['12:34:56.789', ''],
])('strips subtitle timestamps from %j', (text, stripped) => {
  expect(stripTimestamps(text)).toBe(stripped)
})

// The second case has no closing tag, and the source text before the opening one is dropped.
it.each([
  ['<final_translation>Guten Tag.\n\nBis bald.</final_translation>', 'Guten Tag.\n\nBis bald.'],
  ['Good day.\n<final_translation>\nGuten Tag.', 'Guten Tag.'],
  ['Guten Tag.', 'Guten Tag.'],
])('strips the translation wrapper from %j', (text, stripped) => {
  expect(stripTranslationWrapper(text)).toBe(stripped)
})
