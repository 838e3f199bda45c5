/** Words and phrases separated by "|", in matching order. A line break is allowed after any separator. */
export type WordList = string

/** Turns the list into a regular expression alternation. */
export const alternatives = (list: WordList) => `(?:${list.replace(/\s*\n\s*/g, '')})`

export const entries = (list: WordList) => list.split('|').map((entry) => entry.trim())
