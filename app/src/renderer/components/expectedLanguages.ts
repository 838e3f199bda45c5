/** Which expected languages can be chosen together. That depends on the live provider. */
import { isSonioxLanguageSupported } from '../../services/live/soniox/sonioxLanguageSupport'
import { MAX_LANGUAGE_HINTS } from '../../services/settings/languageSettings'
import { WHISPER_LANGUAGES } from '../../shared/languages'
import type { LiveProviderId } from '../../shared/liveTranscription'

export const offeredLanguages = (provider: LiveProviderId | null) =>
  WHISPER_LANGUAGES.filter(({ code }) => code !== 'auto' && (provider !== 'soniox' || isSonioxLanguageSupported(code)))

export function normalizeSelection(codes: string[], provider: LiveProviderId | null): string[] {
  const offered = new Set(offeredLanguages(provider).map(({ code }) => code))
  return [...new Set(codes)].filter((code) => offered.has(code)).slice(0, MAX_LANGUAGE_HINTS)
}
