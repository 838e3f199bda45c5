/*
 * Reports, for several kinds of text, how normalising spoken numbers behaves as the input gets
 * longer. Each sample is repeated to the size that `measureGrowth` asks for and normalised with
 * its own language setting, and the reports are joined one per line.
 */
import { normalizeLocalInverseText } from '../../app/src/local/localInverseTextNormalization'
import { measureGrowth, repeatWords } from './growth'

/**
 * The lists end in a comma, so that the next repetition continues them: "neun," is followed by
 * "eins,". Repeating "hundert und" likewise makes one unbroken chain of hundreds.
 */
const TEXTS: { name: string; language: string; text: string }[] = [
  {
    name: 'English prose',
    language: 'en',
    text: 'We met at three thirty, and twenty five people paid a hundred and twenty euros each.',
  },
  {
    name: 'German prose',
    language: 'de',
    text: 'Das Kalium liegt bei vier, acht Millimol, und um drei Uhr dreißig kamen zweihundertfünf Leute.',
  },
  {
    name: 'prose in Auto',
    language: 'auto',
    text: 'Мне тридцать пять лет, и это было в две тысячи двадцать четвёртом году.',
  },
  { name: 'a list counted aloud', language: 'de', text: 'eins, zwei, drei, vier, fünf, sechs, sieben, acht, neun,' },
  { name: 'counting without commas', language: 'nl', text: 'twintig eenentwintig tweeëntwintig drieëntwintig' },
  { name: 'hundreds in a row', language: 'de', text: 'hundert und' },
  { name: 'lists after digits', language: 'en', text: '2020, two, three, four, five,' },
  { name: 'interjections', language: 'en', text: 'oh oh' },
]

export const measureSpokenNumbers = (): string =>
  TEXTS.map(({ name, language, text }) =>
    measureGrowth(
      `Spoken numbers, ${name}`,
      (size) => repeatWords(text, size),
      (sample) => normalizeLocalInverseText(sample, language),
    ),
  ).join('\n')
