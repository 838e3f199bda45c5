/** Words and phrases separated by "|", in the order in which they are tried. A line may end behind any of them. */
export type WordList = string

/** The entries as the alternatives of a pattern. */
export const alternatives = (list: WordList) => `(?:${list.replace(/\s*\n\s*/g, '')})`

export const entries = (list: WordList) => list.split('|').map((entry) => entry.trim())
