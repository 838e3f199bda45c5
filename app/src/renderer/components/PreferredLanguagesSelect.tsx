/*
 * Renders a dropdown with a searchable list of languages, and the chosen ones as removable badges
 * below it. The parent owns the value: the component keeps only the search text and reports each
 * change through `onChange`. What is offered, what can be added and what a valid selection looks
 * like comes from rules that depend on the active live transcription provider. Each render
 * normalizes the value by these rules and shows the result, and an effect hands that result to the
 * parent if it differs. Menu rows and badges both change the selection through `toggle`.
 */
import { ChevronDown, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { getActiveLiveTranscriptionProvider } from '../../services/live/liveProviderSettings'
import { MAX_LANGUAGE_HINTS } from '../../services/settings/languageSettings'
import { useSetting } from '../hooks/useSetting'
import { languageLabel } from '../i18n/languageName'
import { expectedLanguageRules } from './expectedLanguages'
import { Badge } from './ui/Badge'
import { Button } from './ui/Button'
import { DropdownMenu, DropdownMenuCheckboxItem, DropdownMenuContent, DropdownMenuTrigger } from './ui/DropdownMenu'
import { SearchInput } from './ui/SearchInput'

interface PreferredLanguagesSelectProps {
  /**
   * May hold codes that the current rules reject. They are not shown, and `onChange` receives the
   * list without them.
   */
  value: string[]
  /** Also called automatically when the value contains a language that the live provider does not support. */
  onChange: (codes: string[]) => void
  /**
   * Blocks the menu's button and the badges' remove buttons, but not the automatic correction.
   */
  disabled?: boolean
  /**
   * Merged after the default classes, so a width given here replaces `w-80`.
   */
  contentClassName?: string
  /** For a page that shows the chosen languages itself. */
  hidesSelection?: boolean
}

/** The languages that the user expects to speak. */
export function PreferredLanguagesSelect({
  value,
  onChange,
  disabled,
  contentClassName,
  hidesSelection,
}: PreferredLanguagesSelectProps) {
  const { t, i18n } = useTranslation('settings', { keyPrefix: 'basic.preferredLanguages' })
  // Read through `useSetting`, so that the rules follow when the user switches the provider.
  const rules = expectedLanguageRules(useSetting(getActiveLiveTranscriptionProvider))
  const [search, setSearch] = useState('')
  // When the menu's panel itself gets the focus, it passes it on to this field, so that typing
  // searches at once.
  const searchField = useRef<HTMLInputElement>(null)
  const list = useRef<HTMLDivElement>(null)

  const selection = rules.normalize(value)
  // Compares the contents, since two arrays are never equal by identity. As text, ['en', 'de'] is
  // 'en,de', so a different order counts as a difference too.
  const needsCorrection = String(selection) !== String(value)
  // An effect event sees the latest `selection` and `onChange` without making them dependencies. A
  // parent that passes a new function at each render does not set off the effect again.
  const correct = useEffectEvent(() => onChange(selection))
  // Runs when the mismatch appears, not at each render until the parent passes the corrected
  // value.
  useEffect(() => {
    if (needsCorrection) correct()
  }, [needsCorrection])

  // An empty search matches every row, because each text includes the empty string.
  const wanted = search.trim().toLowerCase()
  // A row matches by its displayed label or by the name from the rules, so a language can be found
  // under either. Selected rows come first: if `one` is selected and `other` is not, 0 - 1 gives
  // -1. Within each group the labels follow the alphabet of the interface language. `map` makes a
  // new array, so sorting leaves `rules.offered` as it was.
  const rows = rules.offered
    .map(({ code, name }) => ({ code, english: name, name: languageLabel(code), isSelected: selection.includes(code) }))
    .filter(({ name, english }) => `${name}\n${english}`.toLowerCase().includes(wanted))
    .sort((one, other) => +other.isSelected - +one.isSelected || one.name.localeCompare(other.name, i18n.language))
  // Shown twice: on the closed button and at the foot of the menu.
  const count = t('selected', { count: selection.length, max: MAX_LANGUAGE_HINTS })

  function toggle(code: string) {
    // Adding goes through the rules, which may change the rest of the selection too. Removing only
    // drops the one code.
    onChange(
      selection.includes(code) ? selection.filter((other) => other !== code) : rules.normalize([...selection, code]),
    )
    // Brings back the full list for the next choice, as the menu stays open after a selection.
    setSearch('')
  }

  /** The menu would treat letters as type-ahead, and it ignores arrow keys pressed in a field. */
  function keepKeyInField(event: KeyboardEvent) {
    // Escape has to reach the menu, which closes on it.
    if (event.key === 'Escape') return
    event.stopPropagation()
    if (event.key !== 'ArrowDown') return
    // Keeps the key from its default effect, such as scrolling, while the focus moves.
    event.preventDefault()
    // Moves to the first row that can be chosen, from where the menu handles the arrow keys
    // itself. If no row matches the search, the focus stays in the field.
    list.current?.querySelector<HTMLElement>('[role=menuitemcheckbox]:not([data-disabled])')?.focus()
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <DropdownMenu modal={false} onOpenChange={() => setSearch('')}>
        <DropdownMenuTrigger asChild>
          <Button variant="outline" disabled={disabled} className="w-full px-3 font-normal">
            <span className="truncate">{t('select')}</span>
            <span className="ml-auto text-[0.8125rem] text-muted tabular-nums">{count}</span>
            <ChevronDown className="text-muted" />
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent
          align="start"
          collisionPadding={8}
          className={twMerge(
            'flex max-h-(--radix-dropdown-menu-content-available-height) w-80 flex-col',
            contentClassName,
          )}
          onFocus={(event) => event.target === event.currentTarget && searchField.current?.focus()}
        >
          <div className="relative p-1">
            <SearchInput
              ref={searchField}
              autoFocus
              placeholder={t('search')}
              value={search}
              onChange={(event) => setSearch(event.target.value)}
              onKeyDown={keepKeyInField}
            />
            {search && (
              <Button
                variant="ghost"
                size="icon"
                aria-label={t('clearSearch')}
                className="absolute top-2 right-2 size-7 text-muted"
                onClick={() => {
                  setSearch('')
                  // The clear button disappears together with the search text, and the focus would
                  // be lost with it.
                  searchField.current?.focus()
                }}
              >
                <X />
              </Button>
            )}
          </div>
          {/* Of a fixed height, so that the menu does not move to the button's other side while the user types. */}
          <div ref={list} className="h-72 overflow-y-auto p-1">
            {rows.map(({ code, name, isSelected }) => (
              <DropdownMenuCheckboxItem
                key={code}
                checked={isSelected}
                disabled={!isSelected && !rules.canAdd(code, selection)}
                onCheckedChange={() => toggle(code)}
                onSelect={(event) => event.preventDefault()}
              >
                {name}
              </DropdownMenuCheckboxItem>
            ))}
            {!rows.length && <p className="px-2 py-4 text-center text-muted">{t('noResults')}</p>}
          </div>
          <p className="-mx-1 border-t px-4 pt-2 pb-1 text-xs text-muted tabular-nums">{count}</p>
        </DropdownMenuContent>
      </DropdownMenu>

      {selection.length > 0 && !hidesSelection && (
        <fieldset aria-label={t('label')} className="flex flex-wrap gap-2">
          {selection.map((code) => (
            <Badge key={code} className="py-1 pr-1 text-[0.8125rem]">
              {languageLabel(code)}
              <button
                type="button"
                aria-label={t('removeAria', { language: languageLabel(code) })}
                disabled={disabled}
                className="app-button rounded-sm p-1 hover:bg-accent/15"
                onClick={() => toggle(code)}
              >
                <X />
              </button>
            </Badge>
          ))}
        </fieldset>
      )}
      {selection.some(rules.standsAlone) && <p className="text-[0.8125rem] text-muted">{t('singleLanguageOnly')}</p>}
    </div>
  )
}
