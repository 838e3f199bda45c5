/*
 * Describes Dutch numbers as compounds built from parts, since Dutch writes numbers such as
 * "vijfendertig" as one word. A table of the values below 100 feeds the compound rules, which add
 * hundreds, thousands, ordinal endings and scales. The exported rule set joins these with the
 * units, months and linking words.
 */
import { buildBelow100, createCompound } from '../compoundNumbers'
import { wordSet } from '../lexicon'
import type { NumberContext, NumberLanguage } from '../numberLanguage'

const NL_ONES = 'een twee drie vier vijf zes zeven acht negen'

const NL_BELOW_100 = buildBelow100({
  zero: 'nul',
  ones: NL_ONES,
  unitStems: NL_ONES,
  teens: 'tien elf twaalf dertien veertien vijftien zestien zeventien achttien negentien',
  tens: 'twintig dertig veertig vijftig zestig zeventig tachtig negentig',
  // "twee" and "drie" end in "e" and take "ën", as in "tweeëntwintig" (22), with plain "en"
  // accepted too; "vier" takes just "en". The accented "één" is set after the table is built, so
  // no compounds are generated from it.
  joiners: (stem) => (stem.endsWith('e') ? ['ën', 'en'] : ['en']),
}).set('één', 1)

/**
 * The fixes repair what is left once an ordinal suffix is cut off: "eerste" leaves "eer", which
 * becomes "een", and "derde" leaves "der", which becomes "drie".
 */
const NL_COMPOUND = createCompound({
  below100: NL_BELOW_100,
  hundred: 'honderd',
  thousand: 'duizend',
  ordinalSuffixes: ['ste', 'de', 'e'],
  ordinalFixes: [
    [/eer$/, 'een'],
    [/der$/, 'drie'],
  ],
  scales: new Map([
    ['miljoen', 1_000_000],
    ['miljard', 1_000_000_000],
  ]),
  articles: wordSet('een één'),
  articleIsDigit: true,
  joiner: 'en',
})

const NL_MONTHS = wordSet('januari februari maart april mei juni juli augustus september oktober november december')

const NL_UNITS = wordSet(`
  jaar jaren maand maanden week weken dag dagen uur uren minuut minuten seconde seconden procent euro dollar
  kilometer meter kilo gram mensen personen keer pagina's pagina graden milligram microgram nanogram
  milliliter liter millimeter centimeter millimol micromol mol eenheid eenheden druppel druppels tablet
  tabletten mg ml mm cm
`)

const beforeMonth = ({ next }: NumberContext) => next !== undefined && NL_MONTHS.has(next.norm)

export const dutch: NumberLanguage = {
  compound: NL_COMPOUND,
  decimalWord: 'komma',
  decimalSeparator: ',',
  groupSeparator: '.',
  units: (word) => NL_UNITS.has(word),
  timePrepositions: wordSet('om rond tot vanaf'),
  dayBeforeMonth: beforeMonth,
  // Dutch dates take a bare figure, so "derde mei" gives "3"; elsewhere an ordinal yields
  // undefined.
  ordinal: ({ value }, context) => (beforeMonth(context) ? String(value) : undefined),
  and: wordSet('en'),
  links: new Set(['of', 'tot', 'à', 'bij', 'uur', 'voor', 'over', 'voor half', 'over half']),
  unwrittenDecimalWords: wordSet('punt'),
}
