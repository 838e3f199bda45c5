/*
 * Shows a status strip with the reason and, depending on the network, a sign-in button or a hint
 * that signing in needs a connection. The reason comes from the auth state, but the live online
 * check can override its text.
 */
import { CloudOff } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useIsOnline } from '../../hooks/useIsOnline'
import type { AuthState } from '../../runtime/authStore'
import { Button } from '../ui/Button'

/**
 * Maps each reason to a text key under `deviceMode`; a new reason needs an entry here.
 */
const texts = { offline: 'offline', 'slow-network': 'unreachable', 'signed-out': 'signedOut' } as const

interface DeviceModeBannerProps {
  reason: NonNullable<AuthState['cloudSession']>
  onSignIn: () => void
}

/** Explains why the cloud is unavailable while Local mode keeps working. */
export function DeviceModeBanner({ reason, onSignIn }: DeviceModeBannerProps) {
  const { t } = useTranslation('providers', { keyPrefix: 'deviceMode' })
  // When the connection returns under the reason `offline`, the text changes to `unreachable` and
  // the button replaces the hint.
  const isOnline = useIsOnline()
  // The backend can also be down while the device is online.
  const text = reason === 'offline' && isOnline ? 'unreachable' : texts[reason]
  return (
    <div role="status" className="mx-6 mb-4 flex items-center gap-3 rounded-xl border bg-surface px-4 py-2.5 md:mx-10">
      <CloudOff className="size-4 shrink-0 text-muted" />
      <p className="flex-1">{t(text)}</p>
      {isOnline ? (
        <Button variant="outline" size="sm" onClick={onSignIn}>
          {t('signIn')}
        </Button>
      ) : (
        <p className="max-w-44 text-xs text-muted">{t('signInNeedsNetwork')}</p>
      )}
    </div>
  )
}
