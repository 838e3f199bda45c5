/**
 * Replaces voice command phrases with their stored text. Cleanup models may change a phrase's case or hyphenate it, so
 * matching ignores case and the kind of separator.
 */
import { AFTER, BEFORE } from '../../shared/text/phrases'
import { escapePattern } from '../../utils/escapePattern'

export interface VoiceCommandResult {
  text: string
  hasVoiceCommandReplacements: boolean
  /** The last words are a stored text, so its final period is not the speaker's. */
  endsAsStored: boolean
}

const SEPARATOR = '[\\s\\-_\u2010-\u2015]'
const SEPARATORS = new RegExp(`${SEPARATOR}+`)

/** Lower-casing the Turkish "İ" gives "i" plus a combining dot, which would match neither "İ" nor "i". */
const LOWER_CASE_DOTTED_I = 'i\u0307'
const ANY_DOTTED_I = '(?:i\u0307?|İ)'

/** Two phrases with the same key are the same phrase. */
export function normalizeTriggerKey(phrase: unknown): string {
  const words = String(phrase ?? '')
    .normalize('NFC')
    .split(SEPARATORS)
  return words.filter(Boolean).join(' ').toLowerCase().replaceAll(LOWER_CASE_DOTTED_I, 'i')
}

/** Returns a command's aliases without empty ones, duplicates and repeats of the main phrase. */
export function normalizeCommandAliases(aliases: unknown, mainPhrase = ''): string[] {
  const seen = new Set(['', normalizeTriggerKey(mainPhrase)])
  const phrases = Array.isArray(aliases) ? aliases.map((alias) => String(alias ?? '').trim()) : []
  return phrases.filter((phrase) => {
    const key = normalizeTriggerKey(phrase)
    return !seen.has(key) && seen.add(key)
  })
}

/** Maps each phrase key to its replacement. Main phrases take precedence over the aliases of any command. */
function readCommands(commands: Record<string, string>, aliases: Record<string, string[]>): Map<string, string> {
  const replacements = new Map<string, string>()
  const add = (phrase: unknown, replacement: string) => {
    const key = normalizeTriggerKey(phrase)
    if (key && !replacements.has(key)) replacements.set(key, replacement)
  }
  const entries = Object.entries(commands).filter(([, replacement]) => typeof replacement === 'string')
  for (const [phrase, replacement] of entries) add(phrase, replacement)
  for (const [phrase, replacement] of entries)
    for (const alias of Array.isArray(aliases[phrase]) ? aliases[phrase] : []) add(alias, replacement)
  return replacements
}

/** Matches each phrase as whole words. Of the phrases that start at the same position, the longest wins. */
function patternOf(keys: Iterable<string>): RegExp {
  const phrases = [...keys]
    .sort((one, other) => other.length - one.length)
    .map((key) => escapePattern(key).replaceAll(' ', `${SEPARATOR}+`).replaceAll('i', ANY_DOTTED_I))
  return new RegExp(`${BEFORE}(?:${phrases.join('|')})${AFTER}`, 'giu')
}

/** @param finishWords is applied to the spoken text, but not to the stored texts */
export function replaceVoiceCommands(
  text: string,
  commands: Record<string, string>,
  aliases: Record<string, string[]> = {},
  finishWords = (words: string) => words,
): VoiceCommandResult {
  const replacements = readCommands(commands, aliases)
  const normalised = text.normalize('NFC')
  const phrases = text && replacements.size ? [...normalised.matchAll(patternOf(replacements.keys()))] : []
  let result = ''
  let position = 0
  for (const { 0: phrase, index } of phrases) {
    const replacement = replacements.get(normalizeTriggerKey(phrase))
    if (replacement === undefined) continue
    result += finishWords(normalised.slice(position, index)) + replacement
    position = index + phrase.length
  }
  if (position === 0) return { text: finishWords(text), hasVoiceCommandReplacements: false, endsAsStored: false }
  return {
    text: result + finishWords(normalised.slice(position)),
    hasVoiceCommandReplacements: true,
    endsAsStored: position === normalised.length,
  }
}
