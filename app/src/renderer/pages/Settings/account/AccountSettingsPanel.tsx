/*
 * Decides what the account tab shows from the state of the user record: a loading text, a notice
 * with just the local data, or the full set of sections. The provider mode then adds or drops
 * single sections. The record is fetched by a hook here and passed down, and a changed sign-in
 * address comes back up through its setter, so the overview row and the change form show the same
 * user.
 */
import { Info } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { EncryptedSyncSection } from '../../../components/EncryptedSync/EncryptedSyncSection'
import { Alert } from '../../../components/ui/Alert'
import { LocalDataSection } from '../localData/LocalDataSection'
import type { LocalDataManagement } from '../localData/useLocalDataManagement'
import { SettingsGroupCard } from '../SettingsGroupCard'
import type { SettingsForm } from '../useSettingsForm'
import { AccountOverview } from './AccountOverview'
import { ByokSupportCard } from './ByokSupportCard'
import { DangerZoneSection } from './DangerZoneSection'
import { SignInEmailChange } from './SignInEmailChange'
import { useAccountUser } from './useAccountUser'

export function AccountSettingsPanel({ form, localData }: { form: SettingsForm; localData: LocalDataManagement }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account' })
  const [user, setUser] = useAccountUser()

  // `undefined` means still loading and `null` means no user, so the two must be told apart
  // strictly.
  if (user === undefined) {
    return (
      <p role="status" className="py-10 text-center text-muted">
        {t('loading')}
      </p>
    )
  }
  if (user === null) {
    return (
      <>
        <Alert>
          <Info />
          <p>{t('notSignedIn')}</p>
        </Alert>
        <LocalDataSection form={form} localData={localData} />
      </>
    )
  }
  // The address form is keyed by the user's id, so a different account starts with a fresh form
  // instead of inheriting a typed or requested address. `isBusy` blocks the account deletion while
  // a local data task runs.
  return (
    <>
      {form.providerMode === 'bring-your-key' && <ByokSupportCard />}
      <SettingsGroupCard title={t('overview.title')}>
        <AccountOverview providerMode={form.providerMode} user={user} />
        {user.identities?.some(({ provider }) => provider === 'apple') && (
          <SignInEmailChange key={user.id} user={user} onUserChange={setUser} />
        )}
      </SettingsGroupCard>
      {form.providerMode !== 'local' && <EncryptedSyncSection />}
      <LocalDataSection form={form} localData={localData} />
      <DangerZoneSection
        isBusy={Boolean(localData.running)}
        onRequestDataExport={() => localData.openDialog('backup')}
      />
    </>
  )
}
