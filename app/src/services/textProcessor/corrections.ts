/**
 * The individual steps that apply the user's vocabulary to a finished text. Local mode uses them offline, so this
 * module may import the glossary and command settings but no account or network code.
 */
import { escapePattern } from '../../utils/escapePattern'
import { getCustomCommandAliases, getCustomCommands } from '../settings/commandsSettings'
import { getCustomGlossary, getSmartGlossary } from '../settings/glossarySettings'
import { applySmartGlossaryCorrections } from './smartGlossaryMatcher'
import { replaceVoiceCommands, type VoiceCommandResult } from './voiceCommandMatcher'

/** Replacements run in order, each on the previous result, and also match inside words. */
export const applyManualGlossaryCorrections = (text: string): string =>
  Object.entries(getCustomGlossary())
    .filter(([heard, written]) => heard && written)
    .reduce((result, [heard, written]) => result.replace(new RegExp(escapePattern(heard), 'gi'), () => written), text)

/** A recording passes the terms from when it started; otherwise the currently stored terms are used. */
export const applySmartGlossaryOnlyCorrections = (text: string, smartGlossary?: unknown[] | null): string =>
  applySmartGlossaryCorrections(text, smartGlossary ?? getSmartGlossary())

export const applyGlossaryCorrections = (text: string): string =>
  applySmartGlossaryOnlyCorrections(applyManualGlossaryCorrections(text))

/** After these words the verb is often stressed and cannot be contracted: "where I am now", "older than you are". */
const STRESSING_WORD = '(?:what|who|where|when|which|how)(?:ever)?|why|whom|whose|as|than'

/** The verb must not end its clause either: nobody says "Yes, I'm" or "I'm and you're not". */
const contractible = (words: string) =>
  new RegExp(String.raw`\b(?<!\b(?:${STRESSING_WORD})\s+)${words}(?=\s+(?!(?:and|but|or)\b)[\p{L}\p{N}])`, 'giu')

const I_AM = contractible('i am')
const YOU_ARE = contractible('you are')

export const contract = (text: string): string =>
  text.replace(I_AM, "I'm").replace(YOU_ARE, (words) => words.replace(/ a/i, "'"))

/**
 * Replaces voice commands by their stored texts, and contracts "I am" and "you are" in the words around them. The formal
 * style keeps those as they are.
 */
export function applyCommandReplacements(text: string, styleMode: string | undefined): VoiceCommandResult {
  const finishWords = styleMode === 'formal' ? undefined : contract
  return replaceVoiceCommands(text.trim(), getCustomCommands(), getCustomCommandAliases(), finishWords)
}
