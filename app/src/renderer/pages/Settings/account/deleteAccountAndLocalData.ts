import i18next from 'i18next'
import { toast } from 'sonner'
import { deleteAccount } from '../../../../services/account/supabase'
import { resetLocalAccountData } from '../../../../services/localData/wipe'
import { getStorageNamespace } from '../../../../services/settings'

const RELOAD_AFTER_MS = 2000

/** Rejects when the backend refuses, and this computer's data is then untouched. The result is a toast: the page is gone by then. */
export async function deleteAccountAndLocalData(): Promise<void> {
  // Taken first, because the deletion signs out.
  const namespace = getStorageNamespace()
  const { isAccountRemoved } = await deleteAccount()
  const isWiped = await resetLocalAccountData(namespace)

  const t = i18next.getFixedT(null, 'settings', 'account.dialogs.delete')
  if (isAccountRemoved && isWiped) {
    toast.success(t('deleted'))
    setTimeout(() => window.location.reload(), RELOAD_AFTER_MS)
    return
  }
  // No reload here: it would take the warning away.
  const warnings = [!isAccountRemoved && t('accountRemains'), !isWiped && t('localDataRemains')].filter(Boolean)
  toast.warning(warnings.join(' '), { duration: Number.POSITIVE_INFINITY, closeButton: true })
}
