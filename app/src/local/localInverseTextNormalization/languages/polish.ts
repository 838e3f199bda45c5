/*
 * Expands Polish number words into their inflected forms when the module loads, and exports them
 * with the rules for dates, years, decades and hours. Stems and ending lists are combined so that
 * case forms lead to the same value, with irregular words spelled out. The ordinal rule relies on
 * the neighbouring word, because the same ordinal may be a date, a year, a decade or plain
 * counting.
 */
import { addAll, addForms, inflect, type Lexicon, wordSet, words } from '../lexicon'
import type { NumberContext, NumberLanguage, NumberSegment } from '../numberLanguage'

/** Endings of nouns, and of adjectives with a hard and a soft stem. */
const NOUN = '- a ie em y ów om ami ach'
/**
 * With this list the stem "pierwsz" gives "pierwszy" and "pierwszego"; the soft list below turns
 * "drug" into "drugi" and "drugiego".
 */
const HARD = 'y a e ego ej emu ym ą ych ymi'
const SOFT = 'i a ie iego iej iemu im ą ich imi'

/**
 * The hundreds from 200 to 900 are single words with their own values, so no multiplication is
 * involved.
 */
const CARDINALS: [number, string][] = [
  [0, 'zero zera zeru zerem'],
  [1, 'jeden jedna jedno jednego jednej jednemu jednym jedną'],
  [2, 'dwa dwie dwóch dwu dwom dwóm dwoma dwiema'],
  [3, 'trzy trzech trzem trzema'],
  [4, 'cztery czterech czterem czterema'],
  [5, 'pięć pięciu pięcioma'],
  [6, 'sześć sześciu sześcioma'],
  [7, 'siedem siedmiu siedmioma'],
  [8, 'osiem ośmiu ośmioma'],
  [9, 'dziewięć dziewięciu dziewięcioma'],
  [10, 'dziesięć dziesięciu dziesięcioma'],
  [100, 'sto stu stoma'],
  [200, 'dwieście dwustu dwustoma'],
  [300, 'trzysta trzystu trzystoma'],
  [400, 'czterysta czterystu czterystoma'],
  [500, 'pięćset pięciuset'],
  [600, 'sześćset sześciuset'],
  [700, 'siedemset siedmiuset'],
  [800, 'osiemset ośmiuset'],
  [900, 'dziewięćset dziewięciuset'],
  [1000, 'tysiąc tysiąca tysiącu tysiącem tysiące tysięcy tysiącom tysiącami tysiącach'],
  [1_000_000, inflect('milion', NOUN)],
  [1_000_000_000, inflect('miliard', NOUN)],
]

/** Nominative, and the stem before "-stu" and "-stoma". */
const TEENS_AND_TENS: [number, string, string][] = [
  [11, 'jedenaście', 'jedena'],
  [12, 'dwanaście', 'dwuna'],
  [13, 'trzynaście', 'trzyna'],
  [14, 'czternaście', 'czterna'],
  [15, 'piętnaście', 'piętna'],
  [16, 'szesnaście', 'szesna'],
  [17, 'siedemnaście', 'siedemna'],
  [18, 'osiemnaście', 'osiemna'],
  [19, 'dziewiętnaście', 'dziewiętna'],
  [20, 'dwadzieścia', 'dwudzie'],
  [30, 'trzydzieści', 'trzydzie'],
  [40, 'czterdzieści', 'czterdzie'],
]

/** Nominative and genitive. */
const TENS: [number, string, string][] = [
  [50, 'pięćdziesiąt', 'pięćdziesięciu'],
  [60, 'sześćdziesiąt', 'sześćdziesięciu'],
  [70, 'siedemdziesiąt', 'siedemdziesięciu'],
  [80, 'osiemdziesiąt', 'osiemdziesięciu'],
  [90, 'dziewięćdziesiąt', 'dziewięćdziesięciu'],
]

/**
 * Has no entries for 2 and 3: "drugi" needs the soft endings and "trzeci" is listed form by form
 * where the lexicon is filled.
 */
const ORDINAL_STEMS: [number, string][] = [
  [1, 'pierwsz'],
  [4, 'czwart'],
  [5, 'piąt'],
  [6, 'szóst'],
  [7, 'siódm'],
  [8, 'ósm'],
  [9, 'dziewiąt'],
  [10, 'dziesiąt'],
  [11, 'jedenast'],
  [12, 'dwunast'],
  [13, 'trzynast'],
  [14, 'czternast'],
  [15, 'piętnast'],
  [16, 'szesnast'],
  [17, 'siedemnast'],
  [18, 'osiemnast'],
  [19, 'dziewiętnast'],
  [20, 'dwudziest'],
  [30, 'trzydziest'],
  [40, 'czterdziest'],
  [50, 'pięćdziesiąt'],
  [60, 'sześćdziesiąt'],
  [70, 'siedemdziesiąt'],
  [80, 'osiemdziesiąt'],
  [90, 'dziewięćdziesiąt'],
  [100, 'setn'],
  [200, 'dwusetn'],
  [300, 'trzechsetn'],
  [400, 'czterechsetn'],
  [500, 'pięćsetn'],
  [600, 'sześćsetn'],
  [700, 'siedemsetn'],
  [800, 'osiemsetn'],
  [900, 'dziewięćsetn'],
  [1000, 'tysięczn'],
]

const PL: Lexicon = new Map()
addForms(PL, CARDINALS)
// For 11 the stem "jedena" yields "jedenastu" and "jedenastoma".
for (const [value, word, stem] of TEENS_AND_TENS) addAll(PL, `${word} ${inflect(stem, 'stu stoma')}`, value)
// Dropping the final "u" before adding "oma" turns "pięćdziesięciu" into "pięćdziesięcioma".
for (const [value, word, genitive] of TENS) addAll(PL, `${word} ${genitive} ${genitive.slice(0, -1)}oma`, value)
addAll(PL, inflect('drug', SOFT), 2, { ordinal: true })
addAll(PL, 'trzeci trzecia trzecie trzeciego trzeciej trzeciemu trzecim trzecią trzecich trzecimi', 3, {
  ordinal: true,
})
for (const [value, stem] of ORDINAL_STEMS) addAll(PL, inflect(stem, HARD), value, { ordinal: true })
// The year 2000 is a single adjective, "dwutysięczny", so it needs an entry of its own.
addAll(PL, inflect('dwutysięczn', HARD), 2000, { kind: 'thousands', ordinal: true })

/**
 * The names are in the genitive, the form that follows a day: "trzeciego maja".
 */
const PL_MONTHS = wordSet(`
  stycznia lutego marca kwietnia maja czerwca lipca sierpnia września października listopada grudnia
`)
const PL_YEAR = wordSet('rok roku rokiem r')
const PL_DECADES = wordSet('lata latach latami lat')

/** Words for "a few", which make the number before them vague: "dwadzieścia kilka lat". */
const SOME = wordSet('parę paru kilka kilku')

const PL_UNITS = wordSet(`
  lat lata rok roku tydzień dni dzień dnia zł euro km kilo kg osób osoby ludzi razy mol mole moli jednostek
  kropel tabletek mg ml mm cm
`)
/** Stems of inflected unit words. */
const PL_UNIT_STEMS = words(`
  miesiąc miesięc tygodni godzin minut sekund procent złot dolar kilometr metr kilogram gram stron stopni
  piętr miligram mikrogram nanogram mililitr litr milimetr centymetr milimol mikromol jednostk kropl tabletk
`)
/**
 * Allows any run of letters after a stem, including none, so "minut", "minuty" and "minutach" all
 * match. The anchors keep a stem from matching in the middle of a word.
 */
const INFLECTED_UNIT = new RegExp(`^(?:${PL_UNIT_STEMS.join('|')})\\p{L}*$`, 'u')

function ordinal({ value }: NumberSegment, { previous, next, rawWord }: NumberContext): string | undefined {
  // Tested first, so a day below 10 is still written as a figure: "trzeciego maja" gives "3".
  if (next && PL_MONTHS.has(next.norm)) return String(value)
  // "pierwszy rok" is the first year, not the year 1.
  if (next && PL_YEAR.has(next.norm)) return value < 10 ? undefined : String(value)
  // "lata dziewięćdziesiąte" gives "90.". The value must be a whole ten and the word must have a
  // plural ending, so 95 or a form in "-ego" is not taken for a decade.
  const decade = previous && PL_DECADES.has(previous.norm) && value % 10 === 0 && /(?:ych|e)$/.test(rawWord)
  return decade ? `${value}.` : undefined
}

/**
 * Ten and one are both ordinals in Polish, as in "dwudziesty piąty" for 25th, which is why
 * compound ordinals are enabled.
 */
export const polish: NumberLanguage = {
  lexicon: PL,
  compoundOrdinals: true,
  decimalWord: 'przecinek',
  decimalSeparator: ',',
  groupSeparator: '\u00a0',
  units: (word) => PL_UNITS.has(word) || INFLECTED_UNIT.test(word),
  timePrepositions: wordSet('o około do po od'),
  // Hours are spoken as feminine ordinals: "o piątej" passes, while "piąty" does not.
  ordinalHour: (word) => word.endsWith('ej'),
  ordinal,
  staysSpoken: (_segment, { next }) => next !== undefined && SOME.has(next.norm),
  and: wordSet('i'),
  links: wordSet('lub albo czy do na po i'),
  unwrittenDecimalWords: wordSet('kropka'),
}
