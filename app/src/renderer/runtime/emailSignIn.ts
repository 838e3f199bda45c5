/** Sign-in with a code sent by e-mail. */
import type { Session } from '@supabase/supabase-js'
import { sendEmailOtp, verifyEmailOtp } from '../../services/account/supabase'
import { restoreArchivedUsageForCurrentUser } from '../../services/account/supabaseAuth'
import { recordSignUp } from './accountAnalytics'
import { applySession } from './accountSession'
import { type AuthState, getAuthState, setSignInStep } from './authStore'
import { errorText, signInError } from './signInErrors'

const BUSY: AuthState['status'][] = ['sending', 'resending', 'verifying', 'oauth-starting', 'oauth-waiting']

export async function handleRequestOtp(email: string): Promise<void> {
  const isResend = getAuthState().status === 'code-sent'
  if (!email || BUSY.includes(getAuthState().status)) return
  const step = isResend ? 'resending' : 'sending'
  setSignInStep(step, { email })
  let next: () => void
  try {
    const { error } = await sendEmailOtp(email)
    if (error) throw error
    next = () => setSignInStep('code-sent')
  } catch (error) {
    console.error('Failed to send OTP', error)
    const text = errorText(error, 'sending')
    next = () => setSignInStep(isResend ? 'code-sent' : 'needs-email', { error: text })
  }
  // The user may have chosen another sign-in method in the meantime.
  if (getAuthState().status === step) next()
}

export const handleResendOtp = () => handleRequestOtp(getAuthState().email)

export const handleChangeEmail = () => setSignInStep('needs-email', { email: '' })

export async function handleVerifyOtp(token: string): Promise<void> {
  if (!token) return
  const { email } = getAuthState()
  setSignInStep('verifying')
  try {
    const { data, error } = await verifyEmailOtp({ email, token })
    if (error) throw error
    if (!data.session) throw signInError('session')
    applySession(data.session)
    void finishSignIn(data.session)
  } catch (error) {
    console.error('Failed to verify OTP', error)
    if (getAuthState().status !== 'verifying') return
    setSignInStep('code-sent', { error: errorText(error, 'code') })
  }
}

async function finishSignIn(session: Session): Promise<void> {
  recordSignUp(session, 'email_otp')
  // Invalidate the link in the same e-mail.
  await window.vudedirAuth.clearAuthState().catch((error) => console.warn('Failed to clear auth state', error))
  const { restored } = await restoreArchivedUsageForCurrentUser()
  if (restored) console.log('Successfully restored archived usage for user:', session.user.id)
}
