/*
 * Offers the interface languages in a dropdown and passes the choice on to `chooseUiLanguage`. It
 * holds no state of its own.
 */
import { useTranslation } from 'react-i18next'
import { UI_LANGUAGES, type UiLanguage, uiLanguageFor } from '../../shared/uiLanguage'
import { chooseUiLanguage } from '../i18n/uiLanguage'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './ui/Select'

/** Selects the interface language. */
export function UiLanguageSelect({ id, triggerClassName }: { id?: string; triggerClassName?: string }) {
  // `i18n.language` is the source of the selected value, so the dropdown shows a new language once
  // i18next has switched to it. `uiLanguageFor` turns that value into one of the options. These
  // are shown as codes in capitals: 'de' appears as DE.
  const { t, i18n } = useTranslation('settings')
  return (
    <Select value={uiLanguageFor(i18n.language)} onValueChange={(language) => chooseUiLanguage(language as UiLanguage)}>
      <SelectTrigger id={id} aria-label={t('basic.uiLanguage.label')} className={triggerClassName}>
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="end">
        {UI_LANGUAGES.map((language) => (
          <SelectItem key={language} value={language}>
            {language.toUpperCase()}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
