/*
 * Draws one service mode as a large button that shows whether the mode is in use, can be chosen or
 * is unavailable. The card only reports the click; the parent knows the current mode and starts
 * the switch.
 */
import { Check, ChevronRight, Cloud, KeyRound, Laptop } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import type { ProviderCapability } from '../../../services/providers'
import { Badge } from '../../components/ui/Badge'

/**
 * Looked up by the entry's id, so a new mode needs an icon here before its card can be drawn.
 */
const icons = { cloud: Cloud, local: Laptop, 'bring-your-key': KeyRound }

interface ServiceModeCardProps {
  entry: ProviderCapability
  isCurrent: boolean
  /** No mode can be chosen at the moment. */
  isBlocked: boolean
  /**
   * Reached only from an enabled button: the mode must be selectable, available and not current,
   * with nothing blocking the page.
   */
  onSelect: () => void
}

/**
 * `aria-current` is written out as "false" too, which lets the page tests find the other cards by
 * that attribute. The current card is disabled like a blocked one but is not dimmed, so it still
 * reads as the active choice.
 */
export function ServiceModeCard({ entry, isCurrent, isBlocked, onSelect }: ServiceModeCardProps) {
  const { t } = useTranslation('providers')
  // `status` also picks the mark at the right edge: an arrow for 'available', otherwise a badge
  // with the status. The current mode's badge takes precedence over both.
  const { id, status, isSelectable } = entry
  const Icon = icons[id]
  return (
    <button
      type="button"
      aria-current={isCurrent}
      disabled={isCurrent || isBlocked || !isSelectable || status !== 'available'}
      onClick={onSelect}
      className={twMerge(
        'flex items-center gap-4 rounded-xl border bg-surface p-5 text-left transition enabled:hover:border-accent/60',
        isCurrent ? 'border-accent ring-1 ring-accent' : 'disabled:opacity-50',
      )}
    >
      <span className="grid size-11 shrink-0 place-content-center rounded-xl bg-accent/10 text-accent-text">
        <Icon className="size-5" />
      </span>
      <span className="grid grow gap-0.5">
        <span className="text-base font-semibold tracking-tight">{t(`modes.${id}.title`)}</span>
        <span className="text-muted">{t(`modes.${id}.description`)}</span>
      </span>
      {isCurrent ? (
        <Badge>
          <Check />
          {t('page.activeBadge')}
        </Badge>
      ) : status === 'available' ? (
        <ChevronRight className="size-4 shrink-0 text-muted" />
      ) : (
        <Badge variant="secondary">{t(`badges.${status}`)}</Badge>
      )}
    </button>
  )
}
