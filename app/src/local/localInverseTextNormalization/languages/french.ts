/*
 * Builds the French lexicon, deriving the regular ordinals from the cardinals already in it, and
 * exports the rules for reading and formatting French numbers. The reader handles what a
 * single-word lookup cannot: "quatre-vingt" takes two tokens, and "premier" after a number starts
 * something new. The ordinal rule then decides from the value and the following month whether a
 * figure is written.
 */
import { addAll, addSeries, type Lexicon, type LexiconEntry, wordSet } from '../lexicon'
import type { LexiconRead, NumberContext, NumberLanguage, NumberSegment } from '../numberLanguage'
import { joined, type WordToken } from '../words'
import { pad2 } from '../writtenNumbers'

const FR: Lexicon = new Map()
addAll(FR, 'zéro', 0)
addAll(FR, 'un une', 1)
addSeries(FR, 'deux trois quatre cinq six sept huit neuf', { from: 2 })
addAll(FR, 'dix', 10, { dix: true })
// Stops at 16 because 17 to 19 are spoken as "dix" plus a digit: "dix-sept".
addSeries(FR, 'onze douze treize quatorze quinze seize', { from: 11 })
addSeries(FR, 'vingt trente quarante cinquante', { from: 20, step: 10 })
// The vig flag is set on 60 and 80, the two tens on which French counts up to nineteen:
// "soixante-dix" is 70 and "quatre-vingt-dix" is 90.
addAll(FR, 'soixante', 60, { vig: true })
addAll(FR, 'cent cents', 100, { kind: 'mul', bareOk: true })
addAll(FR, 'mille mil', 1000)
addAll(FR, 'million millions', 1_000_000)
addAll(FR, 'milliard milliards', 1_000_000_000)

/** "quatre" → "quatrième", "cinq" → "cinquième", "neuf" → "neuvième" */
const frOrdinal = (cardinal: string) => `${cardinal.replace(/e$/, '').replace(/q$/, 'qu').replace(/f$/, 'v')}ième`

/**
 * The plural and variant spellings would only produce malformed ordinals, and the forms for 1 are
 * added separately below.
 */
const WITHOUT_ORDINAL = wordSet('zéro un une cents mil millions milliards')
// Loops over a copy, because a Map visits entries added during iteration: each new ordinal would
// be turned into another ordinal without end.
for (const [word, { value, ...rules }] of [...FR]) {
  if (WITHOUT_ORDINAL.has(word)) continue
  const form = frOrdinal(word)
  // The remaining rules carry over from the cardinal, so "centième" still multiplies like "cent"
  // and "soixantième" keeps its vig flag.
  addAll(FR, `${form} ${form}s`, value, { ...rules, ordinal: true, bareOk: true })
}
addAll(FR, 'premier première premiers premières', 1, { ordinal: true })
addAll(FR, 'unième unièmes', 1, { ordinal: true, compoundOnly: true })

const EIGHTY: LexiconEntry = { value: 80, kind: 'ten', vig: true }
const EIGHTIETH: LexiconEntry = { ...EIGHTY, ordinal: true }
/** The words that combine with a preceding "quatre" to mean 80 or 80th. */
const AFTER_FOUR = new Map([
  ['vingt', EIGHTY],
  ['vingts', EIGHTY],
  ['vingtième', EIGHTIETH],
  ['vingtièmes', EIGHTIETH],
])

function readEntry(text: string, tokens: WordToken[], index: number): LexiconRead {
  const token = tokens[index]
  const next = tokens[index + 1]
  if (token?.norm === 'quatre' && joined(text, token, next)) {
    // A width of 2 consumes both tokens, so "vingt" is not read again as 20.
    const eighty = AFTER_FOUR.get(next?.norm ?? '')
    if (eighty) return { entry: eighty, width: 2 }
  }
  const entry = FR.get(token?.norm ?? '')
  // "les vingt premiers clients" means "the first twenty"; the 21st is "vingt et unième".
  const previous = tokens[index - 1]
  // "unième" is exempt through compoundOnly, which is how "vingt et unième" can still reach 21.
  const first = entry?.ordinal && entry.value === 1 && !entry.compoundOnly
  const countsFirst = first && FR.has(previous?.norm ?? '') && joined(text, previous, token)
  return { entry: countsFirst ? undefined : entry, width: 1 }
}

const FR_MONTHS = wordSet(`
  janvier février fevrier mars avril mai juin juillet août aout septembre octobre novembre décembre decembre
`)

const FR_UNITS = wordSet(`
  an ans année années mois semaine semaines jour jours heure heures minute minutes seconde secondes euro euros
  dollar dollars kilomètre kilomètres km mètre mètres kilo kilos kilogramme kilogrammes gramme grammes
  personne personnes fois page pages degré degrés étage étages milligramme milligrammes microgramme
  microgrammes nanogramme nanogrammes millilitre millilitres litre litres millimètre millimètres centimètre
  centimètres millimole millimoles micromole micromoles mole moles unité unités goutte gouttes comprimé
  comprimés mg ml mm cm
`)

const beforeMonth = ({ next }: NumberContext) => next !== undefined && FR_MONTHS.has(next.norm)

function ordinal({ value, words, compoundOnly }: NumberSegment, context: NumberContext): string | undefined {
  // "unième" is no ordinal by itself, so a segment of that one word is rejected.
  if (compoundOnly && words === 1) return undefined
  // "deuxième" therefore stays a word unless a month follows, while "vingtième" becomes "20e". The
  // check also means that a value of 1 gets past this line only before a month: "premier mai"
  // gives "1er".
  if (value < 10 && !beforeMonth(context)) return undefined
  if (value === 1) return context.rawWord.startsWith('première') ? '1re' : '1er'
  return `${value}e`
}

/**
 * "cent" is also the number 100, so the percent rule names the "pour" before it. The connector
 * "et" may lead to a teen as well as a digit, for "soixante et onze" (71). Minutes are padded, so
 * 5 is written as "05".
 */
export const french: NumberLanguage = {
  lexicon: FR,
  readEntry,
  percent: { previous: 'pour', words: wordSet('cent cents') },
  connector: { word: 'et', after: new Set(['ten']), before: new Set(['digit', 'teen']) },
  decimalWord: 'virgule',
  decimalSeparator: ',',
  groupSeparator: '\u00a0',
  units: (word) => FR_UNITS.has(word),
  unitsRaw: /^[ \t\u00a0]+pour[ \t\u00a0-]?cent(?!\p{L})/iu,
  timePrepositions: new Set(),
  clock: { words: wordSet('heure heures'), format: (hour, minute) => `${hour}\u00a0h\u00a0${pad2(minute)}` },
  dayBeforeMonth: beforeMonth,
  ordinal,
  and: wordSet('et'),
  links: wordSet('ou à sur heure heures'),
  unwrittenDecimalWords: wordSet('point'),
}
