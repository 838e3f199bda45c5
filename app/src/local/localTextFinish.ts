/** The deterministic steps from the recogniser's answer to finished text. */
import { getDictationStyleMode } from '../services/settings/formattingSettings'
import {
  applyCommandReplacements,
  applyManualGlossaryCorrections,
  applySmartGlossaryOnlyCorrections,
} from '../services/textProcessor/corrections'
import { cleanupLocalTranscript } from '../shared/text/localTranscriptCleanup'
import { isLocalItnEnabled, normalizeLocalInverseText } from './localInverseTextNormalization'
import { applyLocalWrittenForms } from './localWrittenForms'

/** Writes numbers in figures, then joins spelled letters, phone numbers and e-mail addresses. */
export const writeSpokenForms = (text: string, language: string): string =>
  isLocalItnEnabled() ? applyLocalWrittenForms(normalizeLocalInverseText(text, language)) : text

/** For a regenerated recording. A live dictation gets these steps from the transcription processor. */
export function finishLocalText(rawText: string, smartGlossary: unknown[], language: string): string {
  const cleaned = cleanupLocalTranscript(rawText, { language })
  if (!cleaned) return ''
  const spelled = applySmartGlossaryOnlyCorrections(applyManualGlossaryCorrections(cleaned), smartGlossary)
  return applyCommandReplacements(spelled, getDictationStyleMode()).text
}
