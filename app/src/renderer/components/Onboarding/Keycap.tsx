import { useTranslation } from 'react-i18next'
import { styled } from '../ui/styled'

const Cap = styled(
  'kbd',
  'inline-flex h-6 min-w-7 items-center justify-center gap-1 rounded-md border bg-surface px-1.5 font-sans text-xs font-bold text-text shadow-[0_1px_0_var(--color-line)]',
)

/** A shortcut such as "Ctrl+Alt+C" as a row of keys within a line of text, or "Not set". */
export function Keycap({ hotkey }: { hotkey: string }) {
  const { t } = useTranslation('settings')
  const keys = hotkey.split('+').flatMap((key) => key.trim() || [])
  if (!keys.length) return t('interface.hotkeys.notSet')
  return (
    <span className="inline-flex gap-1 align-baseline whitespace-nowrap">
      {keys.map((key) => (
        <Cap key={key}>{key}</Cap>
      ))}
    </span>
  )
}

/** Spells out the Option key, whose sign not everybody knows. */
export const KeyLabel = ({ hotkey }: { hotkey: string }) =>
  hotkey === '⌥' ? (
    <Cap>
      <span aria-hidden>⌥</span>Option
    </Cap>
  ) : (
    <Keycap hotkey={hotkey} />
  )
