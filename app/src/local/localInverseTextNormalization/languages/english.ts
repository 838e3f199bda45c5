/*
 * Supplies the English number lexicon and the context checks that decide whether a number word is
 * really meant as a number. Words are looked up through a reader that hides "oh" when it is an
 * exclamation. Further checks look at the tokens around a finished segment to settle its ordinal
 * ending, whether a leading "a" belongs to it, and whether the phrase should stay in words. In a
 * segment, start is its first token and end is the token just after it.
 */
import { addAll, addSeries, type Lexicon, wordSet } from '../lexicon'
import type { LexiconRead, NumberContext, NumberLanguage, NumberSegment } from '../numberLanguage'
import type { WordToken } from '../words'

const EN: Lexicon = new Map()
addAll(EN, 'zero', 0)
addAll(EN, 'oh', 0, { ambiguous: true })
addSeries(EN, 'one two three four five six seven eight nine', { from: 1 })
addSeries(EN, 'ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen', { from: 10 })
addSeries(EN, 'twenty thirty forty fifty sixty seventy eighty ninety', { from: 20, step: 10 })
addAll(EN, 'hundred', 100, { kind: 'mul' })
addAll(EN, 'thousand', 1000)
addAll(EN, 'million', 1_000_000)
addAll(EN, 'billion', 1_000_000_000)
addSeries(EN, 'first second third fourth fifth sixth seventh eighth ninth', { from: 1, ordinal: true })
addSeries(EN, 'tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth', {
  from: 10,
  ordinal: true,
})
addSeries(EN, 'twentieth thirtieth fortieth fiftieth sixtieth seventieth eightieth ninetieth', {
  from: 20,
  step: 10,
  ordinal: true,
})
// Keeps the "mul" kind of "hundred", so the ordinal can follow a digit in the same way: "two
// hundredth".
addAll(EN, 'hundredth', 100, { kind: 'mul', ordinal: true })
addAll(EN, 'thousandth', 1000, { ordinal: true })
addAll(EN, 'millionth', 1_000_000, { ordinal: true })

const EN_MONTHS = wordSet(`
  january february march april may june july august september october november december
`)
/** Words after which a lower-case "may" or "march" is the month and not the verb. */
const DATE_OPENERS = wordSet('on by from until till since before after of')

/**
 * The plural forms matter beyond plain lookup: the article check adds an "s" to the next word and
 * searches here, so dropping "dollars" would change how "a hundred dollar bill" is handled.
 */
const EN_UNITS = wordSet(`
  year years month months week weeks day days hour hours minute minutes second seconds percent per euro euros
  dollar dollars pound pounds cent cents kilometer kilometers kilometre kilometres km mile miles meter meters
  metre metres kilogram kilograms kilo kilos kg gram grams o'clock people time times page pages item items
  point points degree degrees milligram milligrams microgram micrograms nanogram nanograms milliliter
  milliliters millilitre millilitres liter liters litre litres millimeter millimeters millimetre millimetres
  centimeter centimeters centimetre centimetres millimol millimole millimoles micromol micromole micromoles
  mole moles unit units drop drops tablet tablets mg ml mm cm
`)
const MULTIPLIERS = wordSet('hundred thousand million billion')
const VAGUE = wordSet('few several couple')
const FRACTIONS = wordSet('half quarter third something')
/** "Nineteen nineties" and "eighteen hundreds" have no common form in figures. */
const PLURALS = wordSet(
  'twenties thirties forties fifties sixties seventies eighties nineties teens hundreds thousands',
)

/** At the start of a sentence and before a comma, "oh" is not a zero: "Oh, seven people came". */
function isExclamation(text: string, tokens: WordToken[], index: number): boolean {
  const token = tokens[index]
  // Tokens are checked against the source text here because the comma must follow the word
  // directly.
  if (token?.norm !== 'oh' || text[token.end] !== ',') return false
  const previous = tokens[index - 1]
  // The text between the two words must hold a sentence end, followed at most by quotes, brackets
  // or spaces. In "It works. Oh, seven" that text is ". " and matches; in "three oh, five" it is a
  // single space, so "oh" remains a zero.
  return !previous || /[.!?…\n]["'“‘(\s]*$/.test(text.slice(previous.end, token.start))
}

function readEntry(text: string, tokens: WordToken[], index: number): LexiconRead {
  return { entry: isExclamation(text, tokens, index) ? undefined : EN.get(tokens[index]?.norm ?? ''), width: 1 }
}

function isMonth(tokens: WordToken[], index: number): boolean {
  const word = tokens[index]
  if (!word || !EN_MONTHS.has(word.norm)) return false
  // Compares the original spelling and not the normalised one, so a capitalised "May" counts as a
  // month wherever it stands. Lower-case "may" does so as the first word or after an opener: "on
  // may" passes, "we may" does not.
  const maybeVerb = word.text === 'may' || word.text === 'march'
  return !maybeVerb || index === 0 || DATE_OPENERS.has(tokens[index - 1]?.norm ?? '')
}

function nextToMonth({ start, end }: NumberSegment, { tokens, previous, next, after }: NumberContext): boolean {
  // Covers "May third", where the month is the token just before the segment.
  if (previous && isMonth(tokens, start - 1)) return true
  // In "third of May" the next token is "of", so the month is one place further, at end + 1.
  if (next?.norm === 'of') return after !== undefined && isMonth(tokens, end + 1)
  return next !== undefined && isMonth(tokens, end)
}

function englishOrdinalSuffix(value: number): string {
  // The tens digit decides first: 12 and 111 both have 1 there and take "th". Otherwise the last
  // digit picks the ending, so 22 gives "nd", while 4 is past the end of the list and falls back
  // to "th".
  const teen = Math.floor(value / 10) % 10 === 1
  return (teen ? undefined : ['th', 'st', 'nd', 'rd'][value % 10]) ?? 'th'
}

function ordinal(segment: NumberSegment, context: NumberContext): string | undefined {
  // Without a month "thirty second" is a length of time.
  const needsMonth = segment.value < 10 || context.rawWord === 'second'
  // So "third" alone stays a word and "May third" gives "3rd", while "twenty third" gives "23rd"
  // with no month near it.
  if (needsMonth && !nextToMonth(segment, context)) return undefined
  return `${segment.value}${englishOrdinalSuffix(segment.value)}`
}

const opensWithMultiplier = ({ firstToken }: NumberSegment) => MULTIPLIERS.has(firstToken.norm)

/** The "a" is part of the number in "a hundred and twenty euros", but not in "a hundred and twenty dollar bill". */
function takesArticle(segment: NumberSegment, { previous, next, after, hyphenated }: NumberContext): boolean {
  if (previous?.norm !== 'a' || !opensWithMultiplier(segment) || hyphenated) return false
  // For "dollar bill" the next word plus "s" is a known unit and another word follows, so the
  // amount describes the bill and "a" belongs to the noun. In "a hundred dollars" the lookup is
  // for "dollarss" and fails, so the article is taken.
  const measuresNoun = next && after && next.norm !== 'euro' && EN_UNITS.has(`${next.norm}s`)
  return !measuresNoun
}

/** Whether the number ends in a part that stays a word: "twenty two and a half", "two hundred and something". */
function hasSpokenRest({ end }: NumberSegment, { tokens, next, after }: NumberContext): boolean {
  // With "and a half" the tokens at end, end + 1 and end + 2 are "and", "a" and "half", so the
  // fraction word is one place later than in "and something".
  const fraction = after?.norm === 'a' ? tokens[end + 2] : after
  return next?.norm === 'and' && FRACTIONS.has(fraction?.norm ?? '')
}

/** Vague amounts stay in words: "a few hundred thousand", "a couple of hundred thousand". So do decades. */
function staysSpoken(segment: NumberSegment, context: NumberContext): boolean {
  const { tokens, previous, next } = context
  if (PLURALS.has(next?.norm ?? '') || hasSpokenRest(segment, context)) return true
  // For "a couple of hundred", "of" stands just before the segment and "couple" two places before
  // its start. "a few hundred" needs one step back.
  const vague = previous?.norm === 'of' ? tokens[segment.start - 2]?.norm === 'couple' : VAGUE.has(previous?.norm ?? '')
  // A number that opens with its own digit or ten is exact even after a vague word: "a couple of
  // twenty euro notes" may still be converted.
  return vague && opensWithMultiplier(segment)
}

/**
 * The raw unit pattern works on the text itself, so "pm" and "p.m." both match, and its lookahead
 * stops "am" from matching the start of "amount".
 */
export const english: NumberLanguage = {
  lexicon: EN,
  readEntry,
  connector: { word: 'and', after: new Set(['mul', 'scale']), before: new Set(['digit', 'teen', 'ten']) },
  decimalWord: 'point',
  decimalSeparator: '.',
  groupSeparator: ',',
  units: (word) => EN_UNITS.has(word),
  unitsRaw: /^[ \t\u00a0]*[ap]\.?m\.?(?!\p{L})/iu,
  timePrepositions: wordSet('at around by until till about before after from'),
  twelveHourClock: true,
  yearPairs: true,
  priceVerbs: wordSet('cost costs pay pays paid charge charges charged'),
  ordinal,
  takesArticle,
  staysSpoken,
  and: wordSet('and'),
  links: wordSet('or to by past'),
  unwrittenDecimalWords: wordSet('dot'),
}
