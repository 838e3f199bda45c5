import { UI_LANGUAGES, type UiLanguage } from '../../shared/uiLanguage'

/** Nested keys with texts as leaves. */
export interface Texts {
  [key: string]: string | Texts
}

export type UiTranslations = Record<UiLanguage, Record<string, Texts>>

/** Takes the files by their paths, such as "./de/common.json". */
export function textsByLanguage(files: Record<string, Texts>): UiTranslations {
  const textsOf = (language: UiLanguage) =>
    Object.fromEntries(
      Object.entries(files).flatMap(([path, texts]) => {
        const [, folder, namespace = ''] = path.split(/[/.]+/)
        return folder === language ? [[namespace, texts]] : []
      }),
    )
  return Object.fromEntries(UI_LANGUAGES.map((language) => [language, textsOf(language)])) as UiTranslations
}
