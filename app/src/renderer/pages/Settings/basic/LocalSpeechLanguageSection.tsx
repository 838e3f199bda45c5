/*
 * Lets the user pick the language for local speech or leave the choice on automatic. The stored
 * setting is checked first, then shown in a select whose hint depends on it. Each pick is saved
 * and passed to sendSettingsUpdate at once, and the component keeps no copy of its own.
 */
import { useTranslation } from 'react-i18next'
import { getLocalSpeechLanguage, saveLocalSpeechLanguage } from '../../../../services/settings'
import { sendSettingsUpdate } from '../../../../services/settings/setting'
import { isLocalSpeechLanguage, LOCAL_SPEECH_LANGUAGES } from '../../../../shared/localSpeechLanguages'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../../components/ui/Select'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { useSetting } from '../../../hooks/useSetting'
import { languageLabel } from '../../../i18n/languageName'
import { SettingsGroupCard } from '../SettingsGroupCard'

export function LocalSpeechLanguageSection() {
  const { t, i18n } = useTranslation('settings', { keyPrefix: 'localSpeechLanguage' })
  const stored = useSetting(getLocalSpeechLanguage)
  // A stored value that fails the check shows as 'auto', so the select and the hint agree on an
  // item that exists.
  const chosen = isLocalSpeechLanguage(stored) ? stored : 'auto'
  // Sorted by the displayed name under the rules of the interface language. The map call has
  // already made a new array, so the sort leaves the shared constant in its order.
  const languages = LOCAL_SPEECH_LANGUAGES.map((code) => ({ code, name: languageLabel(code) })).sort((one, other) =>
    one.name.localeCompare(other.name, i18n.language),
  )

  return (
    <SettingsGroupCard title={t('title')}>
      <SettingsRow
        htmlFor="local-speech-language"
        label={t('label')}
        description={t(chosen === 'auto' ? 'autoHint' : 'fixedHint')}
      >
        <Select
          value={chosen}
          onValueChange={(code) => sendSettingsUpdate('localSpeechLanguage', saveLocalSpeechLanguage(code))}
        >
          <SelectTrigger id="local-speech-language" className="w-60">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItem value="auto">{t('auto')}</SelectItem>
            {languages.map(({ code, name }) => (
              <SelectItem key={code} value={code}>
                {name}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </SettingsRow>
    </SettingsGroupCard>
  )
}
