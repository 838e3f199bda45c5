/*
 * Shows a badge beside the window title. The flash that confirms a new selection comes first and
 * needs no session; otherwise the count appears only for an active session.
 */
import { useTranslation } from 'react-i18next'
import type { ContextSessionSnapshot } from '../../../shared/ask'
import { Badge } from '../ui/Badge'
import { AskTooltip } from './AskTooltip'

/** How many selections the conversation remembers. */
export function AskContextChip({ session, flash }: { session?: ContextSessionSnapshot; flash: boolean }) {
  const { t } = useTranslation('settings')
  if (flash) return <Badge className="animate-fade-in">{t('askWindow.contextAdded')}</Badge>
  // A count of 0 is treated like a missing session, so no empty badge is drawn.
  if (!session?.active || !session.itemCount) return null
  const text = t('askWindow.contextCount', { count: session.itemCount })
  const hint = t('askTooltips.rememberedSelections')
  return (
    <AskTooltip label={hint} side="bottom">
      <Badge variant="secondary" role="note" aria-label={`${text}. ${hint}`} className="[-webkit-app-region:no-drag]">
        {text}
      </Badge>
    </AskTooltip>
  )
}
