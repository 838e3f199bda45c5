/** The final text steps of every dictation before it is pasted. They run offline. */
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
  /** False when the cloud cleanup has already applied the Smart Glossary. */
  applyGlossary?: boolean
  /** The terms at the start of the recording. Defaults to the currently stored terms. */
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

/** Removes the final period, also before closing quotes or brackets. An ellipsis ("...") is kept. */
const dropFinalPeriod = (text: string) => text.replace(/(?<!\.\.)\.(?=["')\]}]*\s*$)/, '')
