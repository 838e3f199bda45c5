import { useProviderMode } from '../../hooks/useProviderMode'
import { CloudUsagePage } from './CloudUsagePage'
import { LocalUsageView } from './LocalUsageView'
import { OwnKeyUsagePage } from './OwnKeyUsagePage'

const PAGES = { cloud: CloudUsagePage, 'bring-your-key': OwnKeyUsagePage, local: LocalUsageView }

/** Each service mode counts its usage in its own way, and has its own page. */
export function UsageInsightsRoute() {
  const UsageInsightsPage = PAGES[useProviderMode()]
  return <UsageInsightsPage />
}
