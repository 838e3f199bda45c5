import { alternatives, type WordList } from './wordList'

/** Word boundaries for the cleanup signals. Unlike in the question rules, apostrophes and hyphens end a word. */
export const BEFORE = '(?<![\\p{L}\\p{N}])'
export const AFTER = '(?![\\p{L}\\p{N}])'

/** Builds a pattern fragment that matches any of the phrases. A space matches any run of spaces and tabs. */
export const alternation = (phrases: WordList) => alternatives(phrases).replaceAll(' ', '[ \\t]+')

/** Finds any of the phrases as whole words. */
export const anyOf = (phrases: WordList) => new RegExp(BEFORE + alternation(phrases) + AFTER, 'iu')

/** Combines one kind of word list across all languages. */
export const ofAllLanguages = <Kind extends string>(records: Record<string, { [K in Kind]?: WordList }>, kind: Kind) =>
  Object.values(records)
    .flatMap((record) => record[kind] ?? [])
    .join('|')

/** Converts a value to a string; a missing value becomes an empty string. */
export const asText = (value: unknown) => String(value || '')

/** Collapses whitespace to single spaces and trims the ends. */
export const normalizeText = (value: unknown) => asText(value).replace(/\s+/g, ' ').trim()

export function countWords(value: unknown): number {
  const text = normalizeText(value)
  return text ? text.split(' ').length : 0
}
