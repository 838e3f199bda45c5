import { X } from 'lucide-react'
import { type KeyboardEvent, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Input } from '../components/ui/Input'
import { useProviderMode } from '../hooks/useProviderMode'
import { ChoiceList, ChoiceRow } from './ChoiceList'
import { languageChoices, searchLanguages } from './languageChoices'

interface PromptLanguageListProps {
  selectedLanguage: string
  recentLanguageCodes?: readonly string[]
  handleLanguageSelect: (code: string) => void
  maxHeight: number
}

const NONE: readonly string[] = []

export function PromptLanguageList({
  selectedLanguage,
  recentLanguageCodes = NONE,
  handleLanguageSelect,
  maxHeight,
}: PromptLanguageListProps) {
  const { t, i18n } = useTranslation('promptDropdown', { keyPrefix: 'languageSelection' })
  const mode = useProviderMode()
  const [query, setQuery] = useState('')
  const field = useRef<HTMLInputElement>(null)

  const choices = useMemo(
    () =>
      languageChoices({
        isLocalMode: mode === 'local',
        recent: recentLanguageCodes,
        autoLabel: t(mode === 'cloud' ? 'noTranslation' : 'detect'),
      }),
    [mode, recentLanguageCodes, i18n.resolvedLanguage],
  )

  function clear() {
    setQuery('')
    field.current?.focus()
  }
  function clearByKey(event: KeyboardEvent) {
    if (event.key !== 'Escape' || !query) return
    event.stopPropagation()
    clear()
  }
  return (
    <div className="flex flex-col gap-2">
      <div className="relative">
        <Input
          ref={field}
          autoFocus
          placeholder={t('searchPlaceholder')}
          aria-label={t('searchPlaceholder')}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={clearByKey}
          className="pr-9 text-[0.8125rem]"
        />
        {query && (
          <button
            type="button"
            title={t('clearSearch')}
            aria-label={t('clearSearch')}
            onClick={clear}
            className="absolute inset-y-1 right-1 flex w-7 items-center justify-center rounded-md text-muted hover:bg-marked hover:text-text"
          >
            <X className="size-4" />
          </button>
        )}
      </div>
      <ChoiceList style={{ height: maxHeight }}>
        {searchLanguages(choices, query).map(({ code, label }) => (
          <ChoiceRow key={code} isChosen={code === selectedLanguage} onChoose={() => handleLanguageSelect(code)}>
            {label}
          </ChoiceRow>
        ))}
      </ChoiceList>
    </div>
  )
}
