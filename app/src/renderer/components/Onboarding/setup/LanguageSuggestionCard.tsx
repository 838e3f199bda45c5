/*
 * Lets the user choose the expected languages, by chips for the likely ones and by a picker for
 * the rest. Both edit the same `value`, which the parent owns: a click only reports a new list
 * through `onChange`, and the chips follow once it comes back.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { getActiveLiveTranscriptionProvider } from '../../../../services/live/liveProviderSettings'
import { MAX_LANGUAGE_HINTS } from '../../../../services/settings/languageSettings'
import { useSetting } from '../../../hooks/useSetting'
import { languageName } from '../../../i18n/languageName'
import { expectedLanguageRules } from '../../expectedLanguages'
import { PreferredLanguagesSelect } from '../../PreferredLanguagesSelect'
import { ChoiceChip } from '../ChoiceChip'
import { StageCard } from '../StepLayout'
import { suggestedLanguages } from './suggestedLanguages'

interface LanguageSuggestionCardProps {
  value: string[]
  onChange: (codes: string[]) => void
}

export function LanguageSuggestionCard({ value, onChange }: LanguageSuggestionCardProps) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup.language' })
  // What may be chosen depends on the active live transcription provider, so the rules follow that
  // setting.
  const rules = expectedLanguageRules(useSetting(getActiveLiveTranscriptionProvider))
  // The chips keep their order, so that none moves away from under the pointer. A language from the picker is appended.
  const [suggested] = useState(() => suggestedLanguages(value))
  // With `en, de` suggested and `de, ja` chosen, the chips are `en, de, ja`. A code that the
  // provider's rules reject on its own gets no chip. A suggested language keeps its chip when
  // deselected, but one that came only from the picker loses it.
  const chips = [...new Set([...suggested, ...value])].filter((code) => rules.normalize([code]).length)

  // Removing filters the list as it is, while adding appends the code and passes the result
  // through the rules. A chosen chip is never disabled, so a full list can still be shortened.
  const toggle = (code: string) =>
    onChange(value.includes(code) ? value.filter((other) => other !== code) : rules.normalize([...value, code]))

  return (
    <StageCard className="divide-y">
      <div className="grid gap-1 p-6">
        <h2 className="text-base font-semibold tracking-tight">{t('cardTitle')}</h2>
        <p className="text-[0.8125rem] text-muted">{t('cardDescription', { count: MAX_LANGUAGE_HINTS })}</p>
        <fieldset aria-label={t('cardTitle')} className="mt-4 flex flex-wrap gap-2">
          {chips.map((code) => (
            <ChoiceChip
              key={code}
              isChosen={value.includes(code)}
              disabled={!value.includes(code) && !rules.canAdd(code, value)}
              onClick={() => toggle(code)}
            >
              <span className="first-letter:uppercase">{languageName(code)}</span>
            </ChoiceChip>
          ))}
        </fieldset>
      </div>
      <div className="px-6 py-5">
        <PreferredLanguagesSelect value={value} onChange={onChange} hidesSelection />
      </div>
    </StageCard>
  )
}
