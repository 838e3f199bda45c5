/*
 * Shows an account's cloud usage in one of three states: the figures as soon as there is a
 * summary, a failure card when loading failed with nothing to show, and placeholders otherwise.
 * The summary is tested before the error, so figures that are already there outlast a failed
 * refresh.
 */
import { CloudOff } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { Page } from '../../components/layout/Page'
import { Card } from '../../components/ui/Card'
import { EmptyState } from '../../components/ui/EmptyState'
import { Skeleton } from '../../components/ui/Skeleton'
import { useAuthController } from '../../runtime/useAuthController'
import { CloudUsageView } from './CloudUsageView'
import { RefreshButton } from './RefreshButton'
import { useCloudUsageSummary } from './useCloudUsageSummary'

export function CloudUsagePage() {
  const { t } = useTranslation('usageInsights')
  const { cloudAccount, profile } = useAuthController()
  // Without a session the device's account still sees its cached rows, or else that they cannot be loaded.
  const userId = cloudAccount ?? profile?.id
  const { cloudSummary, hasSummary, error, refreshSummary } = useCloudUsageSummary(userId)
  // Besides turning the button's icon, this hides the failure card during a retry, so the
  // placeholders return until the answer is in.
  const [isRefreshing, setRefreshing] = useState(false)

  async function refresh() {
    setRefreshing(true)
    const isLoaded = await refreshSummary()
    setRefreshing(false)
    // The toast is for a failure behind visible figures; without figures the card already reports
    // it. `hasSummary` is the value from the render in which the button was clicked.
    if (isLoaded === false && hasSummary) toast.error(t('cloud.loadFailed'))
  }

  return (
    <Page
      title={t('page.title')}
      actions={<RefreshButton isRefreshing={isRefreshing} disabled={!userId} onClick={refresh} />}
    >
      {hasSummary ? (
        <CloudUsageView rows={cloudSummary} />
      ) : error && !isRefreshing ? (
        <Card>
          <EmptyState role="status" icon={CloudOff} title={t('cloud.loadFailed')} />
        </Card>
      ) : (
        <div role="status" className="grid gap-3">
          <p className="text-muted">{t('cloud.loading')}</p>
          <Skeleton className="h-24 rounded-xl" />
          <Skeleton className="h-72 rounded-xl" />
        </div>
      )}
    </Page>
  )
}
