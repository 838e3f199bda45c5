import i18next from 'i18next'
import { toast } from 'sonner'
import { signOut } from '../../services/account/supabase'

/**
 * The sign-out that the user asks for; returns whether it succeeded. Its warning stays until it is closed: somebody else may use
 * the computer next.
 */
export async function logOut(): Promise<boolean> {
  const { error } = await signOut()
  if (!error) return true
  console.error('Logout failed:', error)
  toast.error(i18next.t('sidebarFooter:logoutFailed'), { duration: Number.POSITIVE_INFINITY, closeButton: true })
  return false
}
