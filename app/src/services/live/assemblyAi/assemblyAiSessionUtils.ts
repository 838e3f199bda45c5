/** How a run connects to AssemblyAI: its token, its model and the address that carries all of its settings. */

import { createError } from '../../../shared/errors'
import { baseLanguage } from '../../../shared/text/baseLanguage'
import { createAssemblyAiStreamingToken } from '../../cloud/supabaseCloud'
import {
  getAssemblyAiEndpointingConfig,
  getAssemblyAiLiveEndpoint,
  getAssemblyAiLiveSampleRate,
  getAssemblyAiSpeechMode,
  getAssemblyAiSpeechModelOverride,
} from '../assemblyAiLiveSettings'
import { distinctLanguages, distinctTerms } from '../liveSessionUtils'

/**
 * The routing by language below picks between the first two. The third is reached through the
 * override and gets a different set of address parameters.
 */
export const ASSEMBLY_AI_LIVE_MODELS = {
  WHISPER_RT: 'whisper-rt',
  UNIVERSAL_STREAMING_MULTILINGUAL: 'universal-streaming-multilingual',
  UNIVERSAL_3_6_PRO: 'universal-3-6-pro',
} as const

/**
 * Base codes without a region. One selected language outside this list is enough to rule out the
 * multilingual streaming model.
 */
const MULTILINGUAL_LANGUAGES = ['en', 'es', 'de', 'fr', 'pt', 'it']

/**
 * Used for the wording of the prompt. A code that is absent here appears in the prompt as the bare
 * code.
 */
const LANGUAGE_NAMES: Record<string, string | undefined> = {
  af: 'Afrikaans',
  ar: 'Arabic',
  da: 'Danish',
  de: 'German',
  en: 'English',
  es: 'Spanish',
  et: 'Estonian',
  fa: 'Persian',
  fi: 'Finnish',
  fr: 'French',
  he: 'Hebrew',
  hi: 'Hindi',
  it: 'Italian',
  ja: 'Japanese',
  ko: 'Korean',
  nl: 'Dutch',
  no: 'Norwegian',
  pt: 'Portuguese',
  ro: 'Romanian',
  ru: 'Russian',
  sv: 'Swedish',
  tr: 'Turkish',
  vi: 'Vietnamese',
  zh: 'Chinese',
}

/**
 * The cut to 10 comes after distinctLanguages has run, so it applies to the finished list and
 * keeps its first entries.
 */
export const normalizeAssemblyAiLanguageCodes = (codes?: unknown): string[] => distinctLanguages(codes).slice(0, 10)
/**
 * The same order as above, with at most 100 terms kept.
 */
export const normalizeAssemblyAiKeyterms = (terms?: unknown): string[] => distinctTerms(terms, 50).slice(0, 100)

/** Every run gets its own token, since a token opens one session only. */
export async function createTemporaryToken() {
  console.log('[AA-LIVE renderer] requesting temporary token via Cloud Run')
  const session = await createAssemblyAiStreamingToken({ expiresInSeconds: 300, maxSessionDurationSeconds: 600 })
  // Without this id the run stops here, before any socket address is built from the token.
  if (!session.liveSessionId) {
    throw createError('assemblyai-live-session-id-missing', 'Cloud Run did not return an AssemblyAI live session id.')
  }
  // Logs the lifetime alone. The token itself must not reach the console.
  console.log('[AA-LIVE renderer] temporary token received', { expiresInSeconds: session.expiresInSeconds })
  return session
}

export interface AssemblyAiModelConfig {
  speechModel: string
  languageHints: string[]
  /** For the log. */
  routingReason: string
}

/**
 * The checks run from strongest to weakest and the first match wins. Without an override, ['de']
 * gives whisper-rt, ['de', 'en'] gives universal-streaming-multilingual, and ['de', 'ja'] goes
 * back to whisper-rt because 'ja' is not in the multilingual list.
 */
export function getAssemblyAiLiveModelForLanguageHints(hints: string[]): AssemblyAiModelConfig {
  // Hints that come out empty are removed before the list is counted, since the count decides the
  // route.
  const languageHints = hints.map(baseLanguage).filter(Boolean)
  // Each route carries the cleaned hints along, including the override, because buildWebSocketUrl
  // may need them for the prompt.
  const route = (speechModel: string, routingReason: string) => ({ speechModel, languageHints, routingReason })
  const { WHISPER_RT, UNIVERSAL_STREAMING_MULTILINGUAL } = ASSEMBLY_AI_LIVE_MODELS

  // Has to come first: an override applies whatever languages are selected.
  const override = getAssemblyAiSpeechModelOverride()
  if (override) return route(override, 'development-speech-model-override')
  if (languageHints.length === 0) return route(WHISPER_RT, 'no-language-hints')
  if (languageHints.length === 1) return route(WHISPER_RT, 'single-language-selected')
  // At least two hints are left at this point. On an empty list every() would be true and would
  // pick the multilingual model.
  return languageHints.every((code) => MULTILINGUAL_LANGUAGES.includes(code))
    ? route(UNIVERSAL_STREAMING_MULTILINGUAL, 'multiple-selected-languages-universal-streaming-multilingual-supported')
    : route(WHISPER_RT, 'unsupported-language-selected')
}

/**
 * Builds one line of instructions. For ['de', 'en'] the second sentence reads "Expected languages:
 * German, English; code-switching may occur."; without languages that sentence is left out rather
 * than printed with an empty list.
 */
function buildAssemblyAiTranscriptionPrompt(languageHints: string[]): string {
  const names = normalizeAssemblyAiLanguageCodes(languageHints).map((code) => LANGUAGE_NAMES[code] ?? code)
  return [
    'This audio is personal dictation for messages, e-mails, notes and lists.',
    ...(names.length > 0 ? [`Expected languages: ${names.join(', ')}; code-switching may occur.`] : []),
    'Transcribe it faithfully with natural punctuation, including false starts and self-corrections.',
    "Preserve the speaker's language. Do not translate, answer, summarise or add content.",
  ].join(' ')
}

/**
 * Puts the settings of a run into the query string. The glossary terms, the prompt and the
 * language codes are sent to the pro model alone; the other models get language detection, turn
 * formatting and the two silence limits instead.
 */
export function buildWebSocketUrl(token: string, model: AssemblyAiModelConfig, glossaryTerms: string[]): string {
  const isPro = model.speechModel === ASSEMBLY_AI_LIVE_MODELS.UNIVERSAL_3_6_PRO
  const { minTurnSilenceMs, maxTurnSilenceMs } = getAssemblyAiEndpointingConfig()
  // An empty list becomes undefined, which the loop below leaves out, so the service gets no
  // parameter instead of "[]".
  const jsonList = (items: string[]) => (items.length > 0 ? JSON.stringify(items) : undefined)
  // Spreading false adds nothing, so the silence limits vanish for the pro model without a second
  // branch.
  const parameters = {
    sample_rate: getAssemblyAiLiveSampleRate(),
    speech_model: model.speechModel,
    ...(isPro
      ? {
          mode: getAssemblyAiSpeechMode(),
          language_codes: jsonList(normalizeAssemblyAiLanguageCodes(model.languageHints)),
          prompt: buildAssemblyAiTranscriptionPrompt(model.languageHints),
          keyterms_prompt: jsonList(normalizeAssemblyAiKeyterms(glossaryTerms)),
        }
      : { language_detection: true, format_turns: true }),
    enable_extra_session_information: true,
    ...(!isPro && { min_turn_silence: minTurnSilenceMs, max_turn_silence: maxTurnSilenceMs }),
    token,
  }
  // searchParams does the escaping, which the JSON lists and the prompt need. A parameter that the
  // endpoint address already carries under the same name is replaced, not doubled.
  const url = new URL(getAssemblyAiLiveEndpoint())
  for (const [name, value] of Object.entries(parameters)) {
    if (value !== undefined) url.searchParams.set(name, String(value))
  }
  // The address contains the token, so treat it like the token and keep it out of logs.
  return url.href
}
