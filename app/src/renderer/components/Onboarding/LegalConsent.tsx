/*
 * Keeps the user's acceptance of the legal terms as React state backed by a stored timestamp, and
 * draws the checkbox for it. The caller owns the hook's result, spreads it into the component and
 * asks `require()` before it starts a sign-in. A refused attempt marks the checkbox as invalid
 * until the user changes it.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { clearLegalAcceptedAt, getLegalAcceptedAt, saveLegalAcceptedAt } from '../../../services/settings/legalSettings'
import { LegalLink } from '../LegalLink'
import { Checkbox } from '../ui/Checkbox'
import { Label } from '../ui/Label'

type Consent = ReturnType<typeof useLegalConsent>

export function useLegalConsent() {
  // Read once on mount, so an acceptance stored earlier ticks the box from the start.
  const [isGiven, setGiven] = useState(() => getLegalAcceptedAt() !== undefined)
  const [isMissed, setMissed] = useState(false)
  return {
    isGiven,
    /** The user tried to continue without accepting. */
    isMissed,
    give(accepted: boolean) {
      if (accepted) saveLegalAcceptedAt(new Date().toISOString())
      else clearLegalAcceptedAt()
      setGiven(accepted)
      setMissed(false)
    },
    /** Returns whether the sign-in can continue. */
    require() {
      // Sets the mark in both directions: a later attempt with consent removes it again.
      setMissed(!isGiven)
      return isGiven
    },
  }
}

export function LegalConsent({ isGiven, isMissed, give }: Consent) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account.legal' })
  return (
    <div className="flex gap-2.5">
      <Checkbox
        id="legal-consent"
        className="mt-0.5"
        checked={isGiven}
        aria-invalid={isMissed}
        onCheckedChange={(checked) => give(checked === true)}
      />
      <Label htmlFor="legal-consent" className="leading-5 font-normal text-muted">
        {t('beforePrivacy')} <LegalLink path="privacy">{t('privacy')}</LegalLink> {t('beforeTerms')}{' '}
        <LegalLink path="terms">{t('terms')}</LegalLink>
      </Label>
    </div>
  )
}
