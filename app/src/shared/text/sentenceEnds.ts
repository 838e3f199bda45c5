/** Tells the dots that end a sentence from those of abbreviations, initials and ordinals, in all languages at once. */
import { escapePattern } from '../../utils/escapePattern'
import { ABBREVIATIONS } from './abbreviations'
import { BEFORE, ofAllLanguages } from './phrases'
import { entries } from './wordList'

function anyOfKind(kind: 'leading' | 'beforeNumber' | 'others'): string {
  const patterns = entries(ofAllLanguages(ABBREVIATIONS, kind)).map((entry) =>
    escapePattern(entry)
      .replace(/^\p{Ll}/u, (letter) => `[${letter}${letter.toUpperCase()}]`)
      .replaceAll(' ', '\\s?'),
  )
  return `(?:${[...new Set(patterns)].join('|')})`
}

const after = (...words: string[]) => String.raw`\.(?<=${BEFORE}(?:${words.join('|')})\.)`

/** "p.m", "z. B", "и т. д" */
const LETTER_CHAIN = String.raw`\p{L}\.\s?\p{L}`
const CHAIN_GOES_ON = String.raw`${after('\\p{L}')}(?=\s?(?:\p{L}|\p{Ll}{2})\.)`
const SHORT_NUMBER = String.raw`(?<!\p{N}[.,:])\p{N}{1,2}`
const NAME_PARTICLES = 'van|von|vom|zu|de|del|della|di|da|du|den|der|ten|ter|af'

/**
 * A pattern fragment, for patterns with the flag "u". It matches a dot that belongs to the word before it and may stay
 * before a comma or a lower-case word: "ca. fünf", "Inc., who", "am 3., 4. und 5. Mai", "J. van Dyke".
 */
export const DOT_OF_WORD = `(?:${[
  after(LETTER_CHAIN, anyOfKind('leading'), anyOfKind('others')),
  CHAIN_GOES_ON,
  String.raw`${after(anyOfKind('beforeNumber'))}(?=\s*\p{N})`,
  String.raw`${after(SHORT_NUMBER)}(?=\s+\p{Ll}|,)`,
  String.raw`${after('\\p{Lu}')}(?=\s+(?:${NAME_PARTICLES})\s)`,
].join('|')})`

/** After one of these, a number with a dot is a German ordinal: "am 3. Mai", "1. und 2. Mai", but not "I am 25." */
const BEFORE_ORDINAL = String.raw`(?:(?<!I )am|im|vom|zum|zur|beim|der|die|das|dem|den|des|\d\. (?:und|oder|bis))`
const GERMAN_MONTHS = 'Januar|Jänner|Februar|März|April|Mai|Juni|Juli|August|September|Oktober|November|Dezember'

const GAP = String.raw`["'’”»)\]]*\s+`
const DOT_INSIDE_SENTENCE = new RegExp(
  [
    `${DOT_OF_WORD}${GAP}[\\p{Ll}\\p{N}]`,
    `${after(anyOfKind('leading'), `${BEFORE_ORDINAL} \\d{1,2}`)}${GAP}\\S`,
    CHAIN_GOES_ON,
    String.raw`${after('\\d{1,2}')}\s(?:${GERMAN_MONTHS})(?!\p{L})`,
    // "J. Smith", but not "So do I. We".
    String.raw`${after('(?!I)\\p{Lu}')}\s+\p{Lu}`,
  ].join('|'),
  'uy',
)

/** Whether the sentence goes on after the dot at `index`: "Dr. Smith", "5 p.m. today". */
export function dotContinuesSentence(text: string, index: number): boolean {
  DOT_INSIDE_SENTENCE.lastIndex = index
  return DOT_INSIDE_SENTENCE.test(text)
}
