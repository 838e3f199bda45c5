import { useTranslation } from 'react-i18next'
import { UI_LANGUAGES, type UiLanguage } from '../../shared/uiLanguage'
import { chooseUiLanguage } from '../i18n/uiLanguage'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './ui/Select'

/** Selects the interface language. */
export function UiLanguageSelect({ id, triggerClassName }: { id?: string; triggerClassName?: string }) {
  const { t, i18n } = useTranslation('settings')
  const current = UI_LANGUAGES.find((language) => i18n.language.startsWith(language)) ?? 'en'
  return (
    <Select value={current} onValueChange={(language) => chooseUiLanguage(language as UiLanguage)}>
      <SelectTrigger id={id} aria-label={t('basic.uiLanguage.label')} className={triggerClassName}>
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {UI_LANGUAGES.map((language) => (
          <SelectItem key={language} value={language}>
            {language.toUpperCase()}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
