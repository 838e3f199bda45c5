import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { productAddresses } from '../../../shared/serviceAddresses'
import { LEGAL_ACCEPTED_KEY } from '../../runtime/accountProfile'
import { Checkbox } from '../ui/Checkbox'
import { ExternalLink } from '../ui/ExternalLink'
import { Label } from '../ui/Label'
import { Hint } from './Hint'

type Consent = ReturnType<typeof useLegalConsent>

/** When the user accepted the terms on this device. The account's profile takes it over after the sign-in. */
export function useLegalConsent() {
  const [isGiven, setGiven] = useState(() => window.localStorage.getItem(LEGAL_ACCEPTED_KEY) !== null)
  const [isMissed, setMissed] = useState(false)
  return {
    isGiven,
    /** Somebody tried to go on without it. */
    isMissed,
    give(accepted: boolean) {
      if (accepted) window.localStorage.setItem(LEGAL_ACCEPTED_KEY, new Date().toISOString())
      else window.localStorage.removeItem(LEGAL_ACCEPTED_KEY)
      setGiven(accepted)
      setMissed(false)
    },
    /** Answers whether the sign-in can go on. */
    require() {
      setMissed(!isGiven)
      return isGiven
    },
  }
}

export function LegalConsent({ isGiven, isMissed, give }: Consent) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.account.legal' })
  return (
    <div className="grid gap-1.5">
      <div className="flex gap-2.5">
        <Checkbox
          id="legal-consent"
          className="mt-0.5"
          checked={isGiven}
          aria-invalid={isMissed}
          onCheckedChange={(checked) => give(checked === true)}
        />
        <Label htmlFor="legal-consent" className="leading-5 font-normal text-muted">
          {t('beforePrivacy')} <DocumentLink path="privacy">{t('privacy')}</DocumentLink> {t('beforeTerms')}{' '}
          <DocumentLink path="terms">{t('terms')}</DocumentLink>
        </Label>
      </div>
      <Hint>{isMissed && t('requiredHint')}</Hint>
    </div>
  )
}

/** Plain text where the deployment names no website. */
function DocumentLink({ path, children }: { path: string; children: string }) {
  if (!productAddresses.website) return children
  return <ExternalLink href={`${productAddresses.website}/${path}`}>{children}</ExternalLink>
}
