/*
 * Lets the user move the account to another sign-in address in two steps: request the change, then
 * check whether it has been confirmed by e-mail. `send` and `check` both go through `run`, which
 * allows one at a time and turns errors into a result to show. The pending address comes from the
 * request just made or from the user record, so the instructions also appear when the change was
 * requested earlier. After a check the fresh record goes to the parent, which passes it back in as
 * `user`.
 */
import type { User } from '@supabase/supabase-js'
import { type FormEvent, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { getCurrentUser, getSupabaseClient } from '../../../../services/account/supabase'
import { AUTH_SUCCESS_REDIRECT_URL } from '../../../../services/account/supabaseClient'
import { errorCode } from '../../../../shared/errors'
import { Alert } from '../../../components/ui/Alert'
import { Button } from '../../../components/ui/Button'
import { Input } from '../../../components/ui/Input'
import { Label } from '../../../components/ui/Label'
import { SettingsRow } from '../../../components/ui/SettingsRow'

const isSameAddress = (one = '', other = '') => one.toLowerCase() === other.toLowerCase()

/** An account made with Apple may have a relay address, which its owner cannot use to sign in elsewhere. */
export function SignInEmailChange({ user, onUserChange }: { user: User; onUserChange: (user: User) => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account.signInEmail' })
  const id = useId()
  /** Undefined while the form is closed. */
  const [typed, setTyped] = useState<string>()
  const [requested, setRequested] = useState<string>()
  const [isBusy, setBusy] = useState(false)
  const [result, setResult] = useState<'confirmed' | 'waiting' | 'inUse' | 'failed'>()
  // The request made here wins, because `user` is not refreshed after sending and may not name the
  // new address yet.
  const pending = requested ?? user.new_email
  const email = typed?.trim() ?? ''
  const canSend = !isBusy && email !== '' && !isSameAddress(email, user.email)

  async function run(action: () => Promise<void>) {
    // The check button is not disabled while busy, so this guard is what stops a second click.
    if (isBusy) return
    setBusy(true)
    setResult(undefined)
    try {
      await action()
    } catch (error) {
      // Both codes mean that the address belongs to another account, which the user can solve by
      // choosing a different one. Anything else, including a thrown error without a code, is shown
      // as a general failure.
      setResult(['email_exists', 'user_already_exists'].includes(errorCode(error) ?? '') ? 'inUse' : 'failed')
    }
    setBusy(false)
  }

  async function send() {
    // Keeps just the origin of the configured address: a path such as `/auth/done` is replaced by
    // `/`. Without a configured address no redirect is passed.
    const emailRedirectTo = AUTH_SUCCESS_REDIRECT_URL ? new URL('/', AUTH_SUCCESS_REDIRECT_URL).href : undefined
    const { data, error } = await getSupabaseClient().auth.updateUser({ email }, { emailRedirectTo })
    if (error) throw error
    // The address named in the answer is preferred, with the typed one as a fallback. Closing the
    // form afterwards brings the check button into view, as it is hidden while the form is open.
    setRequested(data.user.new_email || email)
    setTyped(undefined)
  }

  async function check() {
    const { user: fresh, error } = await getCurrentUser(true)
    // The session may have moved to another account in the meantime. Its record must not reach
    // `onUserChange`, so a differing or missing id ends as a failure.
    if (error || fresh?.id !== user.id) throw error ?? new Error('Another account is signed in.')
    const isConfirmed = isSameAddress(fresh.email, pending)
    // Once confirmed, the local request is dropped and the fresh record alone decides whether
    // anything is pending. While waiting it is kept, so the instructions stay and the check can be
    // repeated.
    if (isConfirmed) setRequested(undefined)
    setResult(isConfirmed ? 'confirmed' : 'waiting')
    onUserChange(fresh)
  }

  function submit(event: FormEvent) {
    // Without this, the browser would submit the form itself and reload the page.
    event.preventDefault()
    if (canSend) void run(send)
  }

  // Closes the form and clears its message, but leaves an earlier request pending, as cancelling
  // here does not withdraw it.
  function cancel() {
    setTyped(undefined)
    setResult(undefined)
  }

  return (
    <section aria-label={t('title')} className="grid gap-3">
      <SettingsRow label={<h3>{t('title')}</h3>} description={t('description')}>
        {typed === undefined && (
          <Button variant="outline" size="sm" onClick={() => setTyped('')}>
            {t('change')}
          </Button>
        )}
      </SettingsRow>
      {typed !== undefined && (
        <form className="grid gap-1.5" onSubmit={submit}>
          <Label htmlFor={id}>{t('newEmail')}</Label>
          <div className="flex gap-2">
            <Input
              id={id}
              type="email"
              required
              autoFocus
              value={typed}
              onChange={(event) => setTyped(event.target.value)}
            />
            <Button type="submit" variant="outline" disabled={!canSend}>
              {t('send')}
            </Button>
            <Button variant="ghost" onClick={cancel}>
              {t('cancel')}
            </Button>
          </div>
        </form>
      )}
      {pending && (
        <div className="flex items-center gap-6">
          <p role="status" className="grow text-[0.8125rem] wrap-anywhere">
            {t('confirmInstructions', { email: pending })}
          </p>
          {typed === undefined && (
            <Button variant="outline" size="sm" onClick={() => run(check)}>
              {t('check')}
            </Button>
          )}
        </div>
      )}
      {(result === 'confirmed' || result === 'waiting') && (
        <p role="status" className="text-[0.8125rem] font-medium">
          {t(result)}
        </p>
      )}
      {(result === 'inUse' || result === 'failed') && <Alert variant="destructive">{t(result)}</Alert>}
    </section>
  )
}
