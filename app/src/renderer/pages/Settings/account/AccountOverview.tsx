/*
 * Shows the signed-in account as three rows: the service mode, the data routing, and the address
 * with its creation date and the sign-out button. It expects a loaded user, so the caller has to
 * deal with loading and signed-out states first. The mode decides both the badge text and whether
 * the routing can be changed.
 */
import type { User } from '@supabase/supabase-js'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { ProviderMode } from '../../../../shared/providerMode'
import { Badge } from '../../../components/ui/Badge'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { uiLocale } from '../../../i18n/uiLocale'
import { logOut } from '../../../runtime/logOut'
import { DataRoutingRow } from './DataRoutingRow'

/**
 * Maps each mode to the last part of its translation key, which differs for one of them:
 * `bring-your-key` is looked up as `serviceModes.byok`.
 */
const MODE_TEXTS = { cloud: 'cloud', 'bring-your-key': 'byok', local: 'local' } as const

export function AccountOverview({ providerMode, user }: { providerMode: ProviderMode; user: User }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account.overview' })
  const navigate = useNavigate()
  const createdAt = Date.parse(user.created_at)
  // An unreadable date parses to NaN, which is falsy, so the row says "unknown". Without that
  // check, `format` would throw a RangeError on NaN and the rows would not render.
  const date = createdAt ? new Intl.DateTimeFormat(uiLocale(), { dateStyle: 'long' }).format(createdAt) : t('unknown')

  async function signOut() {
    // After a failure the reload would take the warning away.
    if (await logOut()) window.location.reload()
  }

  return (
    <>
      <SettingsRow
        label={
          <>
            {t('activeServiceMode')} <Badge>{t(`serviceModes.${MODE_TEXTS[providerMode]}`)}</Badge>
          </>
        }
        description={t('serviceModeHelp')}
      >
        <Button variant="outline" size="sm" onClick={() => navigate('/providers')}>
          {t('manageServiceModes')}
        </Button>
      </SettingsRow>
      <DataRoutingRow isCloudMode={providerMode === 'cloud'} />
      <SettingsRow
        label={t('account')}
        description={
          <>
            <p className="text-text wrap-anywhere select-text">{user.email}</p>
            <p>{t('accountCreated', { date })}</p>
          </>
        }
      >
        <Button variant="outline" size="sm" onClick={signOut}>
          {t('signOut')}
        </Button>
      </SettingsRow>
    </>
  )
}
