/*
 * Builds the Danish number lexicon when the module loads and exports it with the units, joining
 * words and ordinal rule that number rewriting needs. Values come from the position of a word in
 * its list, so the order of those lists is part of the data. The tens list is used twice, once for
 * the tens themselves and once to generate the compounds from 21 to 99.
 */
import { addAll, addSeries, type Lexicon, wordSet, words } from '../lexicon'
import type { NumberLanguage } from '../numberLanguage'

const TENS = 'tyve tredive fyrre halvtreds tres halvfjerds firs halvfems'

const DA: Lexicon = new Map()
addAll(DA, 'nul', 0)
addAll(DA, 'et', 1)
addSeries(DA, 'en to tre fire fem seks syv otte ni', { from: 1 })
addSeries(DA, 'ti elleve tolv tretten fjorten femten seksten sytten atten nitten', { from: 10 })
addSeries(DA, TENS, { from: 20, step: 10 })
// "femogtyve": the ones come first, all in one word.
for (const [place, ten] of words(TENS).entries()) {
  // "tyve" is at place 0, so its compounds start at (0 + 2) * 10 + 1 = 21 with "enogtyve";
  // "halvtreds" at place 3 starts at 51. They are marked "teen" and not "ten" because the ones are
  // already inside the word.
  const compounds = words('en to tre fire fem seks syv otte ni').map((one) => `${one}og${ten}`)
  addSeries(DA, compounds.join(' '), { from: (place + 2) * 10 + 1, kind: 'teen' })
}
addAll(DA, 'hundrede hundred', 100, { kind: 'mul', bareOk: true })
addAll(DA, 'tusind tusinde', 1000)
addAll(DA, 'million millioner', 1_000_000)
addAll(DA, 'milliard milliarder', 1_000_000_000)
addAll(DA, 'første', 1, { ordinal: true })
addAll(DA, 'anden andet', 2, { ordinal: true })
addSeries(DA, 'tredje fjerde femte sjette syvende ottende niende', { from: 3, ordinal: true })
// These words run from 10 to 31 without a gap, which covers the days of a month. Leaving one out
// would lower the value of every word after it.
addSeries(
  DA,
  `tiende ellevte tolvte trettende fjortende femtende sekstende syttende attende nittende tyvende enogtyvende toogtyvende treogtyvende fireogtyvende femogtyvende seksogtyvende syvogtyvende otteogtyvende niogtyvende tredivte enogtredivte`,
  { from: 10, kind: 'teen', ordinal: true },
)

const DA_MONTHS = wordSet(`
  januar februar marts april maj juni juli august september oktober november december
`)

const DA_UNITS = wordSet(`
  år måned måneder uge uger dag dage time timer minut minutter sekund sekunder procent kroner kr euro dollar
  dollars kilometer km meter kilo gram personer mennesker gange side sider grader milligram mikrogram nanogram
  milliliter liter millimeter centimeter millimol mikromol mol enhed enheder dråbe dråber tablet tabletter mg
  ml mm cm
`)

export const danish: NumberLanguage = {
  lexicon: DA,
  connector: { word: 'og', after: new Set(['mul', 'scale']), before: new Set(['digit', 'teen', 'ten']) },
  decimalWord: 'komma',
  decimalSeparator: ',',
  groupSeparator: '.',
  units: (word) => DA_UNITS.has(word),
  timePrepositions: wordSet('klokken kl'),
  // "tredje maj" gives "3." with the Danish ordinal point. Before any other word the result is
  // undefined, so "den anden dag" keeps its words.
  ordinal: ({ value }, { next }) => (next && DA_MONTHS.has(next.norm) ? `${value}.` : undefined),
  and: wordSet('og'),
  links: new Set(['eller', 'til', 'i', 'over', 'i halv', 'over halv']),
  unwrittenDecimalWords: wordSet('punktum'),
}
