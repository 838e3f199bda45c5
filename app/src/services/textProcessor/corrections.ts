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

/** Contracts "I am" and "you are" in front of a word: nobody says "Yes, I'm." */
export const applyLocalCorrections = (text: string): string =>
  text
    .trim()
    .replace(/\bi am\b(?=\s+[\p{L}\p{N}])/giu, "I'm")
    .replace(/\b(you) a(re)\b(?=\s+[\p{L}\p{N}])/giu, "$1'$2")
