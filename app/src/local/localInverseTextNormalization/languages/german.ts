/*
 * Sets out how German number words are composed and how the results are written. The table below
 * 100 supplies the parts for the compound rules, which deal with hundreds, thousands, scales and
 * inflected ordinals. The exported rule set adds units, clock times and the words that may link
 * numbers.
 */
import { buildBelow100, createCompound } from '../compoundNumbers'
import { wordSet } from '../lexicon'
import type { NumberLanguage } from '../numberLanguage'
import { pad2 } from '../writtenNumbers'

/**
 * The number standing alone is "eins", but inside a compound it is "ein", as in "einundzwanzig"
 * (21), hence two separate lists of ones.
 */
const DE_BELOW_100 = buildBelow100({
  zero: 'null',
  ones: 'eins zwei drei vier fünf sechs sieben acht neun',
  unitStems: 'ein zwei drei vier fünf sechs sieben acht neun',
  teens: 'zehn elf zwölf dreizehn vierzehn fünfzehn sechzehn siebzehn achtzehn neunzehn',
  tens: 'zwanzig dreißig vierzig fünfzig sechzig siebzig achtzig neunzig',
  joiners: () => ['und'],
})
  .set('ein', 1)
  .set('zwo', 2)

/**
 * The "st" suffixes come before the "t" ones, since cutting "te" from "zwanzigste" would leave
 * "zwanzigs". The fixes then restore the cardinal: "dritte" leaves "drit" and becomes "drei". The
 * pattern for "er" is anchored at both ends because "vier", left over from "vierte", also ends in
 * "er".
 */
const DE_COMPOUND = createCompound({
  below100: DE_BELOW_100,
  hundred: 'hundert',
  thousand: 'tausend',
  innerJoiner: 'und',
  ordinalSuffixes: ['sten', 'ster', 'stes', 'stem', 'ste', 'ten', 'ter', 'tes', 'tem', 'te'],
  ordinalFixes: [
    [/^er$/, 'eins'],
    [/drit$/, 'drei'],
    [/sieb$/, 'sieben'],
    [/ach$/, 'acht'],
  ],
  scales: new Map([
    ['million', 1_000_000],
    ['millionen', 1_000_000],
    ['milliarde', 1_000_000_000],
    ['milliarden', 1_000_000_000],
  ]),
  articles: wordSet('ein eine einen einem einer eines'),
  joiner: 'und',
})

const DE_MONTHS = wordSet('januar februar märz april mai juni juli august september oktober november dezember')

const DE_UNITS = wordSet(`
  jahr jahre jahrn jahren monat monate monatn monaten tag tage tagn tagen woche wochen stunde stunden minute
  minuten sekunde sekunden prozent euro dollar kilometer meter kilo kilogramm gramm uhr personen leute
  menschen mal seite seiten grad milligramm mikrogramm nanogramm milliliter millilitern liter litern
  millimeter millimetern zentimeter zentimetern millimol mikromol mol einheit einheiten tropfen tablette
  tabletten mg ml mm cm
`)

/** Units of measure, as opposed to things that are counted. */
const DE_MEASURES = wordSet(`
  milligramm mikrogramm nanogramm gramm milliliter liter millimeter zentimeter millimol mikromol mol prozent
  grad mg ml mm cm
`)

/**
 * The clock format moves "Uhr" behind the figures: "drei Uhr dreißig" becomes "3:30 Uhr". Links
 * such as "vor halb" are single entries containing a space, so they are listed in a plain Set.
 */
export const german: NumberLanguage = {
  compound: DE_COMPOUND,
  decimalWord: 'komma',
  decimalSeparator: ',',
  groupSeparator: '.',
  units: (word) => DE_UNITS.has(word),
  timePrepositions: wordSet('um gegen bis ab von'),
  clock: { words: wordSet('uhr'), format: (hour, minute) => `${hour}:${pad2(minute)} Uhr` },
  splitDecimal: {
    units: DE_MEASURES,
    labels: wordSet('segment stadium stufe typ grad klasse nummer punkt kapitel seite wirbel'),
  },
  // "dritten Mai" gives "3."; without a month the result is undefined.
  ordinal: ({ value }, { next }) => (next && DE_MONTHS.has(next.norm) ? `${value}.` : undefined),
  and: wordSet('und'),
  links: new Set(['oder', 'bis', 'uhr', 'vor', 'nach', 'vor halb', 'nach halb']),
  unwrittenDecimalWords: wordSet('punkt'),
}
