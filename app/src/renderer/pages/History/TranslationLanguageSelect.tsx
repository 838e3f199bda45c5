/*
 * Renders a labelled language picker that keeps no choice of its own: the value comes from the
 * caller and a picked code goes back through onChange. One generated id ties both the label and
 * the hint to the trigger.
 */
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { Label } from '../../components/ui/Label'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../components/ui/Select'
import { languageChoices } from '../../promptDropdown/languageChoices'

export function TranslationLanguageSelect({ value, onChange }: { value: string; onChange: (code: string) => void }) {
  // Keys without a prefix resolve in 'history', the first namespace; those of 'settings' need the
  // prefix.
  const { t } = useTranslation(['history', 'settings'])
  const id = useId()
  // The label passed for the automatic entry asks the user to choose a language, since 'auto'
  // cannot be confirmed as a translation target.
  const languages = languageChoices({ isLocalMode: false, recent: [], autoLabel: t('regenerateDialog.chooseLanguage') })
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>{t('settings:tooltips.languageLabel')}</Label>
      <Select value={value} onValueChange={onChange}>
        <SelectTrigger id={id} aria-describedby={`${id}-hint`}>
          <SelectValue placeholder={t('settings:tooltips.languagePlaceholder')} />
        </SelectTrigger>
        <SelectContent>
          {languages.map(({ code, label }) => (
            <SelectItem key={code} value={code}>
              {label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <p id={`${id}-hint`} className="text-xs text-muted">
        {t('regenerateDialog.languageTooltip')}
      </p>
    </div>
  )
}
