/** Which expected languages can be chosen together. That depends on the live provider. */
import {
  isDeepgramLanguageSupported,
  isDeepgramMonolingualOnlyLanguage,
} from '../../services/live/deepgram/deepgramLanguageSupport'
import { isSonioxLanguageSupported } from '../../services/live/soniox/sonioxLanguageSupport'
import { MAX_LANGUAGE_HINTS } from '../../services/settings/languageSettings'
import { WHISPER_LANGUAGES } from '../../shared/languages'
import type { LiveProviderId } from '../../shared/liveTranscription'

export function expectedLanguageRules(provider: LiveProviderId | null) {
  const offered = WHISPER_LANGUAGES.filter(({ code }) => {
    if (provider === 'deepgram') return isDeepgramLanguageSupported(code)
    return provider === 'soniox' ? isSonioxLanguageSupported(code) : code !== 'auto'
  })
  /** The provider recognises such a language only on its own. */
  const standsAlone = (code: string) => provider === 'deepgram' && isDeepgramMonolingualOnlyLanguage(code)

  return {
    offered,
    standsAlone,

    normalize(codes: string[]): string[] {
      const known = [...new Set(codes)].filter((code) => offered.some((language) => language.code === code))
      const single = known.find(standsAlone)
      return single ? [single] : known.slice(0, MAX_LANGUAGE_HINTS)
    },

    /** A standalone language replaces the selection, so it needs no free slot. */
    canAdd: (code: string, selection: string[]) =>
      !selection.some(standsAlone) && (standsAlone(code) || selection.length < MAX_LANGUAGE_HINTS),
  }
}
