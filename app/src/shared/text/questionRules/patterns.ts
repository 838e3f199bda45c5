import { alternatives, type WordList } from '../wordList'

/** One language's rules for distinguishing a question from a statement by its words. */
export interface QuestionRules {
  /** Matches one opening word such as "okay" or "und", which is skipped before looking for a cue. */
  leaders?: RegExp
  /** Cues strong enough to replace a full stop: a verb before its subject, a question particle, a final tag. */
  strong: readonly RegExp[]
  /** Question words. They also open subordinate clauses, so they count only in a clause without a comma. */
  wh?: RegExp
  /** Phrases that usually start a question, such as "tu peux". */
  ask?: RegExp
  /** "Yes" and "no". After them an `ask` phrase is an answer, not a question: "Да, можно", "Ne mogu". */
  answers?: RegExp
  /** Openings that look like a cue but start a statement: "Wie besprochen", "Вряд ли". */
  statements?: readonly RegExp[]
  /** The closing mark; defaults to "?". */
  mark?: string
  /** The mark that some languages write where the question begins. */
  opening?: string
}

/** The end of a word. An apostrophe or hyphen continues the word, as in "can't" and "dis-moi". */
const NOT_LETTER = "(?![\\p{L}\\p{N}'’-])"

const alt = (list: WordList, edge = NOT_LETTER) => alternatives(list) + edge

/** Matches an entry at the start of the sentence. Scripts without spaces or with vowel marks pass their own `edge`. */
export const start = (list: WordList, edge?: string) => new RegExp(`^${alt(list, edge)}`, 'iu')

/** A verb and its subject at the start: "Can you". */
export const inverted = (verbs: WordList, subjects: WordList) => new RegExp(`^${alt(verbs)}\\s+${alt(subjects)}`, 'iu')

/** A question word directly followed by a subject does not start a question: "What you need is sleep". */
export const subordinate = inverted

/** A condition without "if", recognised by how the main clause begins: "Hast du Zeit, komm vorbei". */
export const condition = (verbs: WordList, mainClauses: WordList) =>
  new RegExp(`^${alt(verbs)}\\s[^,]*,\\s*${alt(mainClauses)}(?!$)`, 'iu')

/** Matches "yes" or "no" among the skipped leaders. */
export const answers = (list: WordList) => new RegExp(`(?<!\\p{L})${alt(list)}`, 'iu')

/**
 * Matches a tag at the end of the sentence. Tags in `list` need a comma before them ("…, right"); those in `free` do
 * not ("… isn't it").
 */
export const end = (list: WordList, free?: WordList) =>
  new RegExp(`(?:,\\s*¿?${alternatives(list)}${free ? `|(?<=^|[\\s,¿])${alternatives(free)}` : ''})$`, 'iu')

const AGREEMENT = `
  okay|ok|okej|okei|oké|okey|ок|окей|да|хорошо|ладно|добре|гаразд|vale|de acuerdo|d'accord|va bene|tá bom|bine|dobra|
  dobrze|dobře|dobre|dobro|jó|rendben`

/** Thanks or assent before what would else be a tag: "Thanks, okay", "Спасибо, хорошо", but not "Super, oder". */
export const reply = (list: WordList) => new RegExp(`^${alternatives(list)}\\s*,\\s*${alternatives(AGREEMENT)}$`, 'iu')

/** "Are you coming or not", but not "I wonder whether he is coming or not". */
export const orNot = (list: WordList, whether: WordList) =>
  new RegExp(
    `(?<=^|[\\s,¿])(?=${alternatives(list)}$)(?<!(?<!\\p{L})${alternatives(whether)}(?!\\p{L}).*)${alternatives(list)}`,
    'iu',
  )

/**
 * Matches an opening word and the separator after it. In some languages a leading adverb inverts verb and subject in
 * statements too ("Dann kannst du gehen"). These pass `free`: only its words count without a comma.
 */
export const leaders = (list: WordList, free?: WordList) =>
  free === undefined
    ? new RegExp(`^${alt(list)}[\\s,]*`, 'iu')
    : new RegExp(`^(?:${alt(free)}\\s*,?|${alt(list)}\\s*,)\\s*`, 'iu')
