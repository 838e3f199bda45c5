import { BEFORE } from './phrases'
import { alternatives } from './wordList'

/** Abbreviations that never end a sentence, although a capital or a digit follows them. Case-sensitive. */
const LEADING_ABBREVIATIONS = String.raw`
  Mr|Mrs|Ms|Dr|Prof|St|M|Mme|Sr|Sra|Hr|Fr|Nr|vs|ca|bzw|ggf|inkl|e\.g|i\.e|z|z\. ?B|d\. ?h`

/** After one of these words, a number with a dot is a German ordinal: "am 3. Mai", but not "I am 25." */
const GERMAN_ARTICLES = '(?<!I )am|im|vom|zum|zur|beim|der|die|das|dem|den|des'

const AFTER_ABBREVIATION = new RegExp(
  String.raw`(?<=${BEFORE}(?:${alternatives(LEADING_ABBREVIATIONS)}|(?:${GERMAN_ARTICLES}) \d{1,2}))\.[ \u00a0]+\S`,
  'uy',
)

/** Any short word or number is taken for an abbreviation or ordinal if the text continues in lower case. */
const BEFORE_LOWER_CASE = new RegExp(String.raw`(?<=${BEFORE}[\p{L}\p{N}]{1,3})\.[ \u00a0]+\p{Ll}`, 'uy')

/** Whether the dot at `index` belongs to an abbreviation or ordinal inside a sentence: "Dr. Smith", "5 p.m. today". */
export function dotContinuesSentence(text: string, index: number): boolean {
  return [BEFORE_LOWER_CASE, AFTER_ABBREVIATION].some((pattern) => {
    pattern.lastIndex = index
    return pattern.test(text)
  })
}
