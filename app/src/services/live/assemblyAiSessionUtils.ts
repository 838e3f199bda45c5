/** What AssemblyAI's live service knows, and what it takes of the user's languages and terms. */
import { distinctLanguages, distinctTerms } from './liveSessionUtils'

export const ASSEMBLY_AI_LIVE_MODELS = {
  WHISPER_RT: 'whisper-rt',
  /** For several expected languages, all of them among its own. */
  UNIVERSAL_STREAMING_MULTILINGUAL: 'universal-streaming-multilingual',
  UNIVERSAL_3_6_PRO: 'universal-3-6-pro',
} as const

export const MULTILINGUAL_LANGUAGES = ['en', 'es', 'de', 'fr', 'pt', 'it']

/** As its prompt names them. */
export const LANGUAGE_NAMES: Record<string, string | undefined> = {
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

export const normalizeAssemblyAiLanguageCodes = (codes?: unknown): string[] => distinctLanguages(codes).slice(0, 10)
export const normalizeAssemblyAiKeyterms = (terms?: unknown): string[] => distinctTerms(terms, 50).slice(0, 100)
