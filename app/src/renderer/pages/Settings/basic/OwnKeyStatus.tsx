/*
 * Shows whether the user has stored an own key for the given provider, as a success or a
 * destructive alert.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { ByokProvider } from '../../../../services/settings'
import { Alert, AlertDescription, AlertTitle } from '../../../components/ui/Alert'
import { useStoredApiKey } from '../../../hooks/useStoredApiKey'

export function OwnKeyStatus({ provider }: { provider: ByokProvider }) {
  const { t } = useTranslation('settings', { keyPrefix: 'basic.providerStatus' })
  // Tests whether a key is stored, not whether the provider accepts it. Icon, colours and texts
  // all follow from this one flag.
  const hasKey = useStoredApiKey(provider) !== ''
  return (
    <Alert variant={hasKey ? 'success' : 'destructive'}>
      {hasKey ? <CircleCheck /> : <TriangleAlert />}
      <AlertTitle>{t(hasKey ? 'freeTitle' : 'setupTitle')}</AlertTitle>
      <AlertDescription>{t(hasKey ? 'freeMessage' : 'setupMessage')}</AlertDescription>
    </Alert>
  )
}
