/** The spoken language of Local mode, and how to tell speech in another language from silence. */
import { getLocalSpeechLanguage } from '../services/settings/languageSettings'
import { resolveLocalSpeechLanguage } from '../shared/localSpeechLanguages'
import type { ProcessingSnapshot } from '../shared/processingSnapshot'

/** Less voice than this without any text is a cough or a hesitation. */
const UNRECOGNIZED_SPEECH_MIN_MS = 1000
/** After this much voice without any text, the user is warned while still recording. */
export const EARLY_UNRECOGNIZED_SPEECH_MS = 3000

/** A language code or "auto". */
export const readLocalSpeechLanguage = (): string => resolveLocalSpeechLanguage(getLocalSpeechLanguage())

/** Whether a recording that gave no text did hold speech. */
export const isUnrecognizedLocalSpeech = ({ audio_speech_ms = 0, silent_hint }: ProcessingSnapshot = {}): boolean =>
  audio_speech_ms >= UNRECOGNIZED_SPEECH_MIN_MS && !silent_hint
