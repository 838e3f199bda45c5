/** The last steps of every dictation before it is pasted. They need no network. */
import { dropPunctuationAfterColon } from '../shared/text/colonPunctuation'
import { getVoiceCommandPeriodRemoval } from './settings/commandsSettings'
import type { DictationPunctuationMode } from './settings/formattingSettings'
import {
  applyCommandReplacements,
  applyLocalCorrections,
  applyManualGlossaryCorrections,
  applySmartGlossaryOnlyCorrections,
} from './textProcessor/corrections'

export interface FinalTextOptions {
  punctuationMode?: DictationPunctuationMode
  /** Off when a cleanup in the cloud already applied the Smart Glossary. */
  applyGlossary?: boolean
  /** The terms that held when the recording began. By default those of now. */
  smartGlossary?: unknown[] | null
}

export async function handleNewTranscript(
  rawText: string,
  { punctuationMode = 'standard', applyGlossary = true, smartGlossary }: FinalTextOptions = {},
): Promise<string> {
  const replaced = applyManualGlossaryCorrections(rawText)
  const spelled = applyGlossary ? applySmartGlossaryOnlyCorrections(replaced, smartGlossary) : replaced
  const { text, hasVoiceCommandReplacements } = applyCommandReplacements(spelled)
  const finished = dropPunctuationAfterColon(applyLocalCorrections(text))

  const isWithoutPeriod =
    punctuationMode === 'casual' || (hasVoiceCommandReplacements && getVoiceCommandPeriodRemoval())
  return isWithoutPeriod ? dropFinalPeriod(finished) : finished
}

/** Looks through what closes behind the period. Three dots are no period. */
const dropFinalPeriod = (text: string) => text.replace(/(?<!\.\.)\.(?=["')\]}]*\s*$)/, '')
