/** The final text steps of every dictation before it is pasted. They run offline. */
import { dropPunctuationAfterColon } from '../shared/text/colonPunctuation'
import { getVoiceCommandPeriodRemoval } from './settings/commandsSettings'
import {
  applyCommandReplacements,
  applyManualGlossaryCorrections,
  applySmartGlossaryOnlyCorrections,
} from './textProcessor/corrections'

export interface FinalTextOptions {
  styleMode?: string
  /** False when the cloud cleanup has already applied the Smart Glossary. */
  applyGlossary?: boolean
  /** The terms at the start of the recording. Defaults to the currently stored terms. */
  smartGlossary?: unknown[] | null
}

export async function handleNewTranscript(
  rawText: string,
  { styleMode, applyGlossary = true, smartGlossary }: FinalTextOptions = {},
): Promise<string> {
  const replaced = applyManualGlossaryCorrections(rawText)
  const spelled = applyGlossary ? applySmartGlossaryOnlyCorrections(replaced, smartGlossary) : replaced
  const { text, hasVoiceCommandReplacements, endsAsStored } = applyCommandReplacements(spelled, styleMode)
  const finished = dropPunctuationAfterColon(text)

  const isWithoutPeriod = styleMode === 'casual' || (hasVoiceCommandReplacements && getVoiceCommandPeriodRemoval())
  return isWithoutPeriod && !endsAsStored ? dropFinalPeriod(finished) : finished
}

/** Removes the final period, also before closing quotes or brackets. An ellipsis ("...") is kept. */
const dropFinalPeriod = (text: string) => text.replace(/(?<!\.\.)\.(?=["')\]}]*\s*$)/, '')
