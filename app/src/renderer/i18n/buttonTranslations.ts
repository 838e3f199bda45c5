import { type Texts, textsByLanguage } from './textsByLanguage'

/** The texts of the floating button, its notices and its menus. These windows run all day, so they load no others. */
export const buttonTranslations = textsByLanguage(
  import.meta.glob<Texts>('./*/{common,failures,promptDropdown}.json', { eager: true, import: 'default' }),
)
