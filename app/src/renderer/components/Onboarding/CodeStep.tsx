import { type FormEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthController } from '../../runtime/useAuthController'
import { Button } from '../ui/Button'
import { Input } from '../ui/Input'
import { Label } from '../ui/Label'
import { Hint } from './Hint'
import { StepHeading } from './StepHeading'

/** The backend decides how long its codes are: 6 to 10 digits. */
const MOST_DIGITS = 10

/** Not `maxLength`, which would cut off a pasted code that has spaces in it. */
const toCode = (typed: string) => typed.replace(/\D/g, '').slice(0, MOST_DIGITS)

export function CodeStep() {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account' })
  const { authState, handleVerifyOtp, handleResendOtp, handleChangeEmail } = useAuthController()
  const [code, setCode] = useState('')
  // Verifying replaces this screen, so an error that arrives while it stays is about the resend.
  const [hasResent, setResent] = useState(false)
  const isResending = authState.status === 'resending'
  const field = useRef<HTMLInputElement>(null)

  function submit(event: FormEvent) {
    event.preventDefault()
    void handleVerifyOtp(code)
  }
  function resend() {
    setResent(true)
    field.current?.focus()
    void handleResendOtp()
  }
  return (
    <>
      <StepHeading title={t('code.title')} description={t('code.description', { email: authState.email })} />
      <form onSubmit={submit} className="grid gap-3">
        <div className="grid gap-1.5">
          <Label htmlFor="sign-in-code">{t('code.label')}</Label>
          <Input
            ref={field}
            id="sign-in-code"
            autoFocus
            autoComplete="one-time-code"
            inputMode="numeric"
            className="h-12 text-center text-xl font-medium tracking-[0.4em] tabular-nums"
            value={code}
            onChange={(event) => setCode(toCode(event.target.value))}
          />
        </div>
        <Button type="submit" size="lg" disabled={!code}>
          {t('code.button')}
        </Button>
        {/* The error is about the code before the one that is being typed. */}
        <Hint>{!hasResent && !code && authState.error}</Hint>
      </form>
      <div className="grid gap-1">
        <div className="-mx-3 flex flex-wrap justify-between gap-1">
          <Button variant="link" size="sm" disabled={isResending} onClick={resend}>
            {t(isResending ? 'email.sending' : 'code.resend')}
          </Button>
          <Button variant="link" size="sm" onClick={handleChangeEmail}>
            {t('code.changeEmail')}
          </Button>
        </div>
        <Hint>{hasResent && authState.error}</Hint>
        <p role="status" className="text-[0.8125rem] text-muted">
          {hasResent && !isResending && !authState.error && t('code.resent')}
        </p>
      </div>
    </>
  )
}
