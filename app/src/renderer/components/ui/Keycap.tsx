import { useTranslation } from 'react-i18next'
import { styled } from './styled'

const Cap = styled(
  'kbd',
  'inline-flex h-6 min-w-7 items-center justify-center gap-1 rounded-md border bg-surface px-1.5 font-sans text-xs font-semibold text-text shadow-[0_1px_0_var(--color-line)]',
)

interface KeycapProps {
  /** As `hotkeyText` writes it. */
  hotkey: string
  /** For a picture of the keys, beside a text that names them. */
  isLarge?: boolean
}

/** A shortcut such as "Ctrl+Alt+C" as a row of keys, also within a line of text, or "Not set". */
export function Keycap({ hotkey, isLarge }: KeycapProps) {
  const { t } = useTranslation('settings')
  const keys = hotkey.split('+').flatMap((key) => key.trim() || [])
  if (!keys.length) return t('interface.hotkeys.notSet')
  return (
    <span className={`inline-flex align-baseline whitespace-nowrap ${isLarge ? 'gap-1.5' : 'gap-1'}`}>
      {keys.map((key) => (
        <Cap
          key={key}
          className={isLarge ? 'h-10 min-w-10 rounded-lg border-b-3 px-2.5 text-sm shadow-none' : undefined}
        >
          {key}
        </Cap>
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

/** What starts and stops a dictation, within a sentence: the floating button if no key does. */
export function DictationKey({ hotkey }: { hotkey: string }) {
  const { t } = useTranslation('common')
  return hotkey ? <KeyLabel hotkey={hotkey} /> : t('micButton')
}
