import { alternatives, type WordList } from './wordList'

/** Word edges of the cleanup signals. Unlike those of the question rules, apostrophes and hyphens end a word. */
export const BEFORE = '(?<![\\p{L}\\p{N}])'
export const AFTER = '(?![\\p{L}\\p{N}])'

/** The phrases as one alternative. Each space in them stands for any run of spaces and tabs. */
export const alternation = (phrases: WordList) => alternatives(phrases).replaceAll(' ', '[ \\t]+')

/** Finds any of the phrases as whole words. */
export const anyOf = (phrases: WordList) => new RegExp(BEFORE + alternation(phrases) + AFTER, 'iu')

/** One kind of words out of the records of all languages. */
export const ofAllLanguages = <Kind extends string>(records: Record<string, { [K in Kind]?: WordList }>, kind: Kind) =>
  Object.values(records)
    .flatMap((record) => record[kind] ?? [])
    .join('|')

/** What the signals read: a missing value is an empty text. */
export const asText = (value: unknown) => String(value || '')

/** The text with single spaces between its words. */
export const normalizeText = (value: unknown) => asText(value).replace(/\s+/g, ' ').trim()

export function countWords(value: unknown): number {
  const text = normalizeText(value)
  return text ? text.split(' ').length : 0
}
