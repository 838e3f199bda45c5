/** The rows of the language list: their names, order and search. */
import { WHISPER_LANGUAGES } from '../../shared/languages'
import { isLocalSpeechLanguage } from '../../shared/localSpeechLanguages'
import { languageLabel } from '../i18n/languageName'

export interface LanguageChoice {
  code: string
  label: string
  englishName: string
}

interface OfferedLanguages {
  isLocalMode: boolean
  /** The newest first. */
  recent: readonly string[]
  /** The label of the first row, the automatic option. */
  autoLabel: string
}

export function languageChoices({ isLocalMode, recent, autoLabel }: OfferedLanguages): LanguageChoice[] {
  const rank = ({ code }: LanguageChoice) => (recent.includes(code) ? recent.indexOf(code) : recent.length)
  const languages = WHISPER_LANGUAGES.filter(
    ({ code }) => code !== 'auto' && (!isLocalMode || isLocalSpeechLanguage(code)),
  ).map(({ code, name }) => ({ code, label: languageLabel(code), englishName: name }))
  languages.sort((one, other) => rank(one) - rank(other) || one.label.localeCompare(other.label))
  return [{ code: 'auto', label: autoLabel, englishName: 'Choose Language' }, ...languages]
}

export function searchLanguages(choices: LanguageChoice[], query: string): LanguageChoice[] {
  const wanted = query.trim().toLowerCase()
  return choices.filter(({ label, englishName, code }) =>
    `${label} ${englishName} ${code}`.toLowerCase().includes(wanted),
  )
}

/** The row to preselect. Prefers a match at the start of a name, because "en" also occurs in "Armenian". */
export function likeliestRow(found: LanguageChoice[], query: string): number {
  const start = query.trim().toLowerCase()
  const isMeant = ({ label, englishName, code }: LanguageChoice) =>
    [label, englishName, code].some((name) => name.toLowerCase().startsWith(start))
  return start ? Math.max(0, found.findIndex(isMeant)) : -1
}
