/** The on-device recogniser writes spelled names, phone numbers and e-mail addresses as they were spoken. This joins them. */
import { AFTER, BEFORE } from '../../shared/text/phrases'
import { writeEmailAddresses } from './emailAddresses'
import { anyEntry, PLUS_WORDS, SPACE } from './words'

/** Expects numbers in figures. The order matters: the last two steps need letters and figures already joined. */
export const applyLocalWrittenForms = (text: string): string =>
  writeEmailAddresses(writePlusSign(joinSingleFigures(joinSpelledLetters(text))))

const HYPHENATED_LETTERS = /(?<![\p{L}\p{N}-])\p{L}(?:-\p{L}){2,}(?![\p{L}\p{N}-])/gu
/** Capitals only: spaced small letters may be one-letter words. "I I I" is a stutter. */
const SPACED_CAPITALS = new RegExp(`${BEFORE}(?!I${SPACE}I${SPACE}I)\\p{Lu}(?:${SPACE}\\p{Lu}){2,}${AFTER}`, 'gu')

const joinSpelledLetters = (text: string) =>
  text
    .replace(HYPHENATED_LETTERS, (letters) => letters.replaceAll('-', ''))
    .replace(SPACED_CAPITALS, (capitals) => capitals.replace(/\s/g, ''))

const GAP = `(?:${SPACE}*,)?${SPACE}+`
/** An optional lead group such as an area code, then single figures that are no part of a decimal, date or time. */
const FIGURE_RUN = new RegExp(
  `(?<![\\p{L}\\p{N}.,:])(?:(\\d{3,}|0\\d?)${GAP})?(\\d(?:${GAP}\\d)+)(?![\\p{L}\\p{N}]|[.,:]\\d)`,
  'gu',
)
/** Fewer figures without a lead group are more likely counting than a number. */
const SHORTEST_RUN = 4

const joinSingleFigures = (text: string) =>
  text.replace(FIGURE_RUN, (spoken, lead: string | undefined, run: string) => {
    const figures = run.replace(/\D/g, '')
    if (lead) return `${lead} ${figures}`
    return figures.length >= SHORTEST_RUN ? figures : spoken
  })

/** "Plus" before at least seven figures starts a phone number, not a sum. */
const PHONE_PLUS = new RegExp(`${BEFORE}${anyEntry(PLUS_WORDS)}${SPACE}+(?=\\d(?: *\\d){6})`, 'giu')

const writePlusSign = (text: string) => text.replace(PHONE_PLUS, '+')
