/*
 * Shows the session's email address beside a sign-out button. With the sidebar reduced to icons,
 * the address is hidden and the button stays.
 */
import { LogOut } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { logOut } from '../../runtime/logOut'
import { Button } from '../ui/Button'
import { useSessionEmail } from './useSessionEmail'

/** The signed-in account and the sign-out button. */
export function SidebarAccount() {
  const { t } = useTranslation('sidebarFooter')
  const email = useSessionEmail()
  // The address is empty on the first render, until the session lookup answers, so the row appears
  // slightly later. Hooks must stay above this return.
  if (!email) return null
  return (
    <div className="mt-1 flex items-center gap-2 border-t pt-2 pl-2 icons-only:pl-0">
      <div className="min-w-0 flex-1 icons-only:hidden">
        <div className="text-xs text-muted">{t('loggedInAs')}</div>
        <div className="truncate text-[0.8125rem]" title={email}>
          {email}
        </div>
      </div>
      <Button
        variant="ghost"
        size="icon"
        className="size-8 text-muted hover:text-text"
        title={t('logout')}
        aria-label={t('logout')}
        onClick={logOut}
      >
        <LogOut />
      </Button>
    </div>
  )
}
