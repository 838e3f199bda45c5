import { normalizeLocalInverseText } from '../../app/src/local/localInverseTextNormalization'

/** How the time of a step grows when its text grows tenfold. */
export interface Growth {
  name: string
  /** Time for 10,000 words, divided by the time for 1,000. */
  ratio: number
  limit: number
}

const SAMPLES: { name: string; language: string; text: string }[] = [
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
  { name: 'Auto', language: 'auto', text: 'Мне тридцать пять лет, и это было в две тысячи двадцать четвёртом году.' },
  { name: 'a list counted aloud', language: 'de', text: 'eins, zwei, drei, vier, fünf, sechs, sieben, acht, neun,' },
  { name: 'counting without commas', language: 'nl', text: 'twintig eenentwintig tweeëntwintig drieëntwintig' },
  { name: 'a list behind a figure', language: 'en', text: '2020, two, three, four, five,' },
  { name: 'interjections', language: 'en', text: 'oh oh' },
]

const ROUNDS = 7

function wordsOf(text: string, count: number): string {
  const words = text.split(' ')
  return Array.from({ length: count }, (_, place) => words[place % words.length]).join(' ')
}

/** The fastest of several rounds, in which a busy machine shows least. */
function fastest(work: () => void): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return Math.min(...times)
}

/** Spoken numbers in figures: 10,000 words take at most fifteen times what 1,000 take. */
export function measure(): Growth[] {
  return SAMPLES.map(({ name, language, text }) => {
    const short = wordsOf(text, 1_000)
    const long = wordsOf(text, 10_000)
    const repeat = (sample: string, times: number) => () => {
      for (let round = 0; round < times; round++) normalizeLocalInverseText(sample, language)
    }
    repeat(short, 30)()
    const ratio = fastest(repeat(long, 1)) / (fastest(repeat(short, 10)) / 10)
    return { name: `spoken numbers: ${name}`, ratio, limit: 15 }
  })
}
