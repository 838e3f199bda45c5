/*
 * Lists the Spanish number words and exports two rule sets that differ in a single entry. The
 * stricter set reads "once" as 11; the one for guessed languages marks it ambiguous, because it is
 * also an English word. That second lexicon is a copy, so the change does not reach the first.
 */
import { addAll, addForms, addSeries, type Lexicon, wordSet } from '../lexicon'
import type { NumberContext, NumberLanguage } from '../numberLanguage'

const ES: Lexicon = new Map()
addAll(ES, 'cero', 0)
// Lookup is by exact spelling, so accented and unaccented forms such as "dieciséis" and
// "dieciseis" are separate keys.
addForms(ES, [
  [1, 'uno un una'],
  [2, 'dos'],
  [3, 'tres'],
  [4, 'cuatro'],
  [5, 'cinco'],
  [6, 'seis'],
  [7, 'siete'],
  [8, 'ocho'],
  [9, 'nueve'],
  [10, 'diez'],
  [11, 'once'],
  [12, 'doce'],
  [13, 'trece'],
  [14, 'catorce'],
  [15, 'quince'],
  [16, 'dieciséis dieciseis'],
  [17, 'diecisiete'],
  [18, 'dieciocho'],
  [19, 'diecinueve'],
])
// These words already contain their ones, so they are marked "teen"; "veinte" itself is added as a
// ten in the series below.
addForms(
  ES,
  [
    [21, 'veintiuno veintiún veintiun veintiuna'],
    [22, 'veintidós veintidos'],
    [23, 'veintitrés veintitres'],
    [24, 'veinticuatro'],
    [25, 'veinticinco'],
    [26, 'veintiséis veintiseis'],
    [27, 'veintisiete'],
    [28, 'veintiocho'],
    [29, 'veintinueve'],
  ],
  { kind: 'teen' },
)
addSeries(ES, 'veinte treinta cuarenta cincuenta sesenta setenta ochenta noventa', { from: 20, step: 10 })
// The hundreds are whole words with fixed values, "doscientos" being 200, so none of them
// multiplies a preceding digit.
addForms(ES, [
  [100, 'cien ciento'],
  [200, 'doscientos doscientas'],
  [300, 'trescientos trescientas'],
  [400, 'cuatrocientos cuatrocientas'],
  [500, 'quinientos quinientas'],
  [600, 'seiscientos seiscientas'],
  [700, 'setecientos setecientas'],
  [800, 'ochocientos ochocientas'],
  [900, 'novecientos novecientas'],
  [1000, 'mil'],
  [1_000_000, 'millón millon millones'],
])
// The lexicon has no ordinals beyond the first.
addAll(ES, 'primero primera primer', 1, { ordinal: true })

const ES_MONTHS = wordSet(`
  enero febrero marzo abril mayo junio julio agosto septiembre setiembre octubre noviembre diciembre
`)

const ES_UNITS = wordSet(`
  año años mes meses semana semanas día días dia dias hora horas minuto minutos segundo segundos euro euros
  dólares dolares peso pesos kilómetro kilómetros kilometro kilometros km metro metros kilo kilos kilogramo
  kilogramos gramo gramos persona personas veces página páginas pagina paginas grado grados miligramo
  miligramos microgramo microgramos nanogramo nanogramos mililitro mililitros litro litros milímetro
  milímetros milimetro milimetros centímetro centímetros centimetro centimetros milimol milimoles micromol
  micromoles mol moles unidad unidades gota gotas comprimido comprimidos tableta tabletas pastilla pastillas
  mg ml mm cm
`)

/** "cinco de mayo" */
const spanishDate = ({ next, after }: NumberContext) =>
  next?.norm === 'de' && after !== undefined && ES_MONTHS.has(after.norm)

/**
 * "ciento" is also the number 100, so the percent rule requires "por" before it. The connector "y"
 * is limited to a ten followed by a digit: "treinta y cinco" is 35.
 */
export const spanish: NumberLanguage = {
  lexicon: ES,
  percent: { previous: 'por', words: wordSet('ciento') },
  connector: { word: 'y', after: new Set(['ten']), before: new Set(['digit']) },
  decimalWord: 'coma',
  decimalSeparator: ',',
  groupSeparator: '\u00a0',
  units: (word) => ES_UNITS.has(word),
  unitsRaw: /^[ \t\u00a0]+por[ \t\u00a0]+ciento(?!\p{L})/iu,
  timePrepositions: wordSet('las la'),
  dayBeforeMonth: spanishDate,
  // In "primero de mayo" the next word is "de" and the one after it a month, so the result is "1".
  // In "primero a casa" it is undefined and the word stays.
  ordinal: ({ value }, context) => (spanishDate(context) ? String(value) : undefined),
  and: wordSet('y e'),
  links: wordSet('o u a por y menos'),
  unwrittenDecimalWords: wordSet('punto'),
}

/** "Once" is also English: "She visited Los Angeles once." */
export const guessedSpanish: NumberLanguage = {
  ...spanish,
  lexicon: new Map(ES).set('once', { value: 11, kind: 'teen', ambiguous: true }),
}
