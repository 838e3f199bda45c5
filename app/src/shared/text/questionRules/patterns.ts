import { alternatives, type WordList } from '../wordList'

/** How one language tells a question from a statement by its words alone. */
export interface QuestionRules {
  /** One opener such as "okay" or "und", which is skipped before a cue is looked for. */
  leaders?: RegExp
  /** Cues that outweigh a full stop: a verb before its subject, a question particle, a tag at the end. */
  strong: readonly RegExp[]
  /** Question words. They also open subordinate clauses, so they count only in a clause without a comma. */
  wh?: RegExp
  /** Phrases that mostly ask, such as "tu peux". */
  ask?: RegExp
  /** "Yes" and "no". Behind them an asking phrase is an answer: "Да, можно", "Ne mogu". */
  answers?: RegExp
  /** Openings that look like a cue and make a statement all the same: "Wie besprochen", "Вряд ли". */
  statements?: readonly RegExp[]
  /** The closing mark, "?" unless given. */
  mark?: string
  /** The mark that some languages write where the question begins. */
  opening?: string
}

/** The end of a word that neither an apostrophe nor a hyphen carries on, as they do in "can't" and "dis-moi". */
const NOT_LETTER = "(?![\\p{L}\\p{N}'’-])"

const alt = (list: WordList, edge = NOT_LETTER) => alternatives(list) + edge

/** An entry that opens the sentence. Scripts that join words or write vowels as marks bring their own edge. */
export const start = (list: WordList, edge?: string) => new RegExp(`^${alt(list, edge)}`, 'iu')

/** A verb and its subject at the start: "Can you". */
export const inverted = (verbs: WordList, subjects: WordList) => new RegExp(`^${alt(verbs)}\\s+${alt(subjects)}`, 'iu')

/** A question word with the subject right behind it opens no question: "What you need is sleep". */
export const subordinate = inverted

/** A condition without "if", told by how the main clause begins: "Hast du Zeit, komm vorbei". */
export const condition = (verbs: WordList, mainClauses: WordList) =>
  new RegExp(`^${alt(verbs)}\\s[^,]*,\\s*${alt(mainClauses)}(?!$)`, 'iu')

/** "Yes" and "no" among the leaders. */
export const answers = (list: WordList) => new RegExp(`(?<!\\p{L})${alt(list)}`, 'iu')

/** A tag that closes the sentence: behind a comma only ("…, right"), unless it is `free` to do without ("… isn't it"). */
export const end = (list: WordList, free?: WordList) =>
  new RegExp(`(?:,\\s*¿?${alternatives(list)}${free ? `|(?<=^|[\\s,¿])${alternatives(free)}` : ''})$`, 'iu')

/** "Are you coming or not", but not "I wonder whether he is coming or not". */
export const orNot = (list: WordList, whether: WordList) =>
  new RegExp(
    `(?<=^|[\\s,¿])(?=${alternatives(list)}$)(?<!(?<!\\p{L})${alternatives(whether)}(?!\\p{L}).*)${alternatives(list)}`,
    'iu',
  )

/**
 * An opener with what separates it from the rest. Where an adverb in front puts the verb before its subject in plain
 * statements too ("Dann kannst du gehen"), only the `free` words are openers without a comma.
 */
export const leaders = (list: WordList, free?: WordList) =>
  free === undefined
    ? new RegExp(`^${alt(list)}[\\s,]*`, 'iu')
    : new RegExp(`^(?:${alt(free)}\\s*,?|${alt(list)}\\s*,)\\s*`, 'iu')
