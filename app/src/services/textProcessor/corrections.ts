/**
 * The user's vocabulary in a finished text, one step at a time. Local mode works without a network, so this module may read the
 * glossary and the commands but nothing of accounts and services.
 */
import { escapePattern } from '../../utils/escapePattern'
import { getCustomCommandAliases, getCustomCommands } from '../settings/commandsSettings'
import { getCustomGlossary, getSmartGlossary } from '../settings/glossarySettings'
import { applySmartGlossaryCorrections } from './smartGlossaryMatcher'
import { replaceVoiceCommands, type VoiceCommandResult } from './voiceCommandMatcher'

/** Each replacement also works on what the ones before it wrote, and inside of words. */
export const applyManualGlossaryCorrections = (text: string): string =>
  Object.entries(getCustomGlossary())
    .filter(([heard, written]) => heard && written)
    .reduce((result, [heard, written]) => result.replace(new RegExp(escapePattern(heard), 'gi'), () => written), text)

/** A recording brings the terms that held when it began; by default they are those of now. */
export const applySmartGlossaryOnlyCorrections = (text: string, smartGlossary?: unknown[] | null): string =>
  applySmartGlossaryCorrections(text, smartGlossary ?? getSmartGlossary())

export const applyGlossaryCorrections = (text: string): string =>
  applySmartGlossaryOnlyCorrections(applyManualGlossaryCorrections(text))

export const applyCommandReplacements = (text: string): VoiceCommandResult =>
  replaceVoiceCommands(text, getCustomCommands(), getCustomCommandAliases())

/** After these the verb is often stressed, and then it has no short form: "where I am now", "older than you are today". */
const STRESSING_WORD = '(?:what|who|where|when|which|how)(?:ever)?|why|whom|whose|as|than'

/** The verb must not end its clause either: nobody says "Yes, I'm" or "I'm and you're not". */
const contractible = (words: string) =>
  new RegExp(String.raw`\b(?<!\b(?:${STRESSING_WORD})\s+)${words}(?=\s+(?!(?:and|but|or)\b)[\p{L}\p{N}])`, 'giu')

const I_AM = contractible('i am')
const YOU_ARE = contractible('you are')

export const applyLocalCorrections = (text: string): string =>
  text
    .trim()
    .replace(I_AM, "I'm")
    .replace(YOU_ARE, (words) => words.replace(/ a/i, "'"))
