/*
 * A button with a turning icon that both the cloud page and the own-key page place in their
 * header; the page holds the state and does the work.
 */
import { RefreshCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../components/ui/Button'

interface RefreshButtonProps {
  /**
   * `aria-disabled` does not stop clicks by itself, so the click handler is left out as long as
   * this is true.
   */
  isRefreshing: boolean
  /**
   * Disables the button for real, which the cloud page does while it has no user id.
   */
  disabled?: boolean
  onClick: () => void
}

/** While it refreshes it is only `aria-disabled`, so that it keeps the keyboard focus. */
export function RefreshButton({ isRefreshing, disabled, onClick }: RefreshButtonProps) {
  const { t } = useTranslation('usageInsights')
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={disabled}
      aria-disabled={isRefreshing}
      aria-busy={isRefreshing}
      className="aria-disabled:opacity-50"
      onClick={isRefreshing ? undefined : onClick}
    >
      <RefreshCw className={isRefreshing ? 'motion-safe:animate-spin' : undefined} />
      {t('page.refresh')}
    </Button>
  )
}
