import i18next from 'i18next'
import { toast } from 'sonner'
import { signOut } from '../../services/account/supabase'

/**
 * Signs the user out and returns whether it succeeded. The failure warning stays until dismissed, because somebody else
 * may use the computer next.
 */
export async function logOut(): Promise<boolean> {
  const { error } = await signOut()
  if (!error) return true
  console.error('Logout failed:', error)
  toast.error(i18next.t('sidebarFooter:logoutFailed'), { duration: Number.POSITIVE_INFINITY, closeButton: true })
  return false
}
