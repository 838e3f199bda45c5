/*
 * Offers sign-in with Google, Apple or an e-mail address, and the consent that all of them need. A
 * click or a submitted form first goes through `mayContinueWith`, which notes the choice and asks
 * for the consent; only then does the auth controller start the sign-in. Its `authState` comes
 * back to drive the loading labels, the disabled buttons and the errors. A missing consent and a
 * failed sign-in share one place under each button.
 */
import { type FormEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { APPLE_SIGN_IN_ENABLED } from '../../../services/config'
import { isMac } from '../../../shared/operatingSystem'
import { useAuthController } from '../../runtime/useAuthController'
import { Button } from '../ui/Button'
import { Input } from '../ui/Input'
import { Label } from '../ui/Label'
import { Hint } from './Hint'
import { LegalConsent, useLegalConsent } from './LegalConsent'
import { AppleMark, GoogleMark } from './ProviderMarks'
import { StepHeading } from './StepHeading'

type Choice = 'google' | 'apple' | 'email'

/** Every sign-in method requires accepting the terms first. */
export function SignInChoices() {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account' })
  const { authState, handleRequestOtp, handleContinueWithGoogle, handleContinueWithApple } = useAuthController()
  // Starts with the address the auth state already knows; later changes there do not overwrite
  // what the user types.
  const [email, setEmail] = useState(authState.email)
  const [emailHint, setEmailHint] = useState<'email.requiredHint' | 'email.invalidHint'>()
  const [lastChoice, setLastChoice] = useState<Choice>()
  const consent = useLegalConsent()
  const isStarting = (provider: string) => authState.status === 'oauth-starting' && authState.oauthProvider === provider
  // Any sign-in under way locks all the buttons, so a second one cannot be started beside it.
  const isBusy = authState.status !== 'needs-email'

  function mayContinueWith(choice: Choice) {
    // Noted before the check, because a refusal needs to know which button to appear under.
    setLastChoice(choice)
    return consent.require()
  }
  /** Each problem is shown under the button that caused it. */
  function problemOf(choice: Choice) {
    // A missing consent hides an older sign-in error until the box is ticked. For the other
    // buttons the result is false, which `Hint` renders as nothing.
    if (consent.isMissed) return choice === lastChoice && t('legal.requiredHint')
    // Without a provider the error belongs to the e-mail form.
    return choice === (authState.oauthProvider ?? 'email') && authState.error
  }
  function submit(event: FormEvent) {
    event.preventDefault()
    const address = email.trim()
    // An empty field and a malformed address get different hints. The address is checked before
    // the consent, so a user with both problems sees the one at the field first.
    const hint = !address ? 'email.requiredHint' : isEmailAddress(address) ? undefined : 'email.invalidHint'
    setEmailHint(hint)
    if (!hint && mayContinueWith('email')) void handleRequestOtp(address)
  }
  return (
    <>
      <StepHeading title={t('signInTitle')} description={t('signInDescription')} />
      <div className="grid gap-2">
        <Button
          variant="outline"
          size="lg"
          disabled={isBusy}
          onClick={() => mayContinueWith('google') && handleContinueWithGoogle()}
        >
          <GoogleMark />
          {isStarting('google') ? t('google.loading') : t('google.button')}
        </Button>
        <Hint>{problemOf('google')}</Hint>
        {isMac && APPLE_SIGN_IN_ENABLED && (
          <Button
            variant="outline"
            size="lg"
            disabled={isBusy}
            onClick={() => mayContinueWith('apple') && handleContinueWithApple()}
          >
            <AppleMark />
            {isStarting('apple') ? t('apple.loading') : t('apple.button')}
          </Button>
        )}
        <Hint>{problemOf('apple')}</Hint>
      </div>
      <div className="flex items-center gap-3 text-xs text-muted before:h-px before:flex-1 before:bg-line after:h-px after:flex-1 after:bg-line">
        {t('or')}
      </div>
      <form onSubmit={submit} noValidate className="grid gap-3">
        <div className="grid gap-1.5">
          <Label htmlFor="sign-in-email">{t('email.label')}</Label>
          <Input
            id="sign-in-email"
            type="email"
            autoFocus
            autoComplete="email"
            placeholder={t('email.placeholder')}
            className="h-11"
            aria-invalid={emailHint !== undefined}
            aria-describedby="sign-in-email-hint"
            value={email}
            onChange={(event) => {
              setEmail(event.target.value)
              // The hint judged the old text, so it goes with the first edit and returns only on
              // the next submit.
              setEmailHint(undefined)
            }}
          />
          <Hint id="sign-in-email-hint">{emailHint && t(emailHint)}</Hint>
        </div>
        <Button type="submit" size="lg" disabled={isBusy}>
          {authState.status === 'sending' ? t('email.sending') : t('email.button')}
        </Button>
        <Hint>{problemOf('email')}</Hint>
      </form>
      <LegalConsent {...consent} />
    </>
  )
}

const isEmailAddress = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)
