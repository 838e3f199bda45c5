/*
 * Lets the user search the languages and choose one with the mouse or the keyboard. The query
 * filters the choices, and one row of the result is marked: the likeliest match until an arrow key
 * moves the mark. Enter chooses the marked row and a click chooses the clicked one, both through
 * `handleLanguageSelect`. The field tells assistive technology which row is marked through
 * `aria-activedescendant`, so its ids must match those of the rows.
 */
import { X } from 'lucide-react'
import { type KeyboardEvent, useId, useMemo, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Input } from '../components/ui/Input'
import { useProviderMode } from '../hooks/useProviderMode'
import { ChoiceList, ChoiceRow } from './ChoiceList'
import { languageChoices, likeliestRow, searchLanguages } from './languageChoices'

interface PromptLanguageListProps {
  selectedLanguage: string
  recentLanguageCodes?: readonly string[]
  handleLanguageSelect: (code: string) => void
  maxHeight: number
}

/**
 * A shared constant, because a `[]` as the default value would be a new array on each render and
 * make `useMemo` rebuild the choices every time.
 */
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
  // Undefined until an arrow key is pressed, and again after each change of the query.
  const [markedRow, setMarkedRow] = useState<number>()
  const field = useRef<HTMLInputElement>(null)
  const list = useId()

  // The interface language is a dependency because the automatic row's label is translated here.
  const choices = useMemo(
    () =>
      languageChoices({
        isLocalMode: mode === 'local',
        recent: recentLanguageCodes,
        autoLabel: t(mode === 'cloud' ? 'noTranslation' : 'detect'),
      }),
    [mode, recentLanguageCodes, i18n.resolvedLanguage],
  )

  const found = searchLanguages(choices, query)
  const marked = markedRow ?? likeliestRow(found, query)

  function search(text: string) {
    setQuery(text)
    // A row number is only meaningful for the current results, so a new query gives up the mark
    // and starts from the likeliest row again.
    setMarkedRow(undefined)
  }
  function clear() {
    search('')
    // A click on the clear button takes the focus from the field, and the arrow keys work only
    // while the field has it.
    field.current?.focus()
  }
  /** The focus stays in the search field while the arrow keys move through the list. */
  function onKeyDown(event: KeyboardEvent) {
    const { key } = event
    // While an input method is composing text, Enter and the arrow keys belong to it and must not
    // choose a language.
    if (event.nativeEvent.isComposing) return
    if (key === 'Escape' && query) {
      // `PromptWindowFrame` listens for Escape on the window and closes the submenu. Stopping the
      // event here makes the first Escape only clear the search; with an empty query it passes
      // through and closes.
      event.stopPropagation()
      clear()
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      // Keeps the text cursor from jumping to the start or end of the field.
      event.preventDefault()
      const next = marked + (key === 'ArrowDown' ? 1 : -1)
      // The mark stops at both ends: with five rows, ArrowDown on row 4 gives 5, which is cut back
      // to 4. With no results the upper limit is -1, so it becomes 0, where Enter finds no choice
      // and does nothing.
      setMarkedRow(Math.max(0, Math.min(next, found.length - 1)))
    } else if (key === 'Enter') {
      const choice = found[marked]
      if (choice) handleLanguageSelect(choice.code)
    }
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
          role="combobox"
          aria-expanded
          aria-controls={list}
          aria-activedescendant={found[marked] && `${list}-${found[marked].code}`}
          onChange={(event) => search(event.target.value)}
          onKeyDown={onKeyDown}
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
      <ChoiceList id={list} aria-label={t('title')} style={{ height: maxHeight }}>
        {found.map(({ code, label }, row) => (
          <ChoiceRow
            key={code}
            id={`${list}-${code}`}
            isChosen={code === selectedLanguage}
            isMarked={row === marked}
            onChoose={() => handleLanguageSelect(code)}
          >
            {label}
          </ChoiceRow>
        ))}
      </ChoiceList>
    </div>
  )
}
