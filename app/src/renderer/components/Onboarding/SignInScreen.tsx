/*
 * Lays out the sign-in screen: the current step in a scrolling column, the hero beside it. The
 * auth controller holds the state, and this code only maps its status to a step, so moving on
 * means changing that status rather than calling anything here.
 */
import { useTranslation } from 'react-i18next'
import mark from '../../../../assets/logo.svg'
import { useAuthController } from '../../runtime/useAuthController'
import { Button } from '../ui/Button'
import { BrowserStep } from './BrowserStep'
import { CodeStep } from './CodeStep'
import { SignInChoices } from './SignInChoices'
import { SignInHero } from './SignInHero'

/** Draws the step that the sign-in has reached. */
export const SignInScreen = () => (
  <div className="flex min-h-0 flex-1">
    <main className="flex-1 overflow-y-auto px-6">
      {/* Nearly centred, yet nothing moves when a hint appears or a shorter step follows. */}
      <div className="mx-auto flex max-w-sm flex-col gap-6 pt-[max(0.5rem,(100dvh-35rem)/2)] pb-6">
        <img src={mark} alt="" className="size-12" draggable={false} />
        <SignInStep />
        <BackToDeviceMode />
      </div>
    </main>
    <SignInHero />
  </div>
)

/**
 * Draws nothing unless the user came here from device mode, so a user without that way back sees
 * no link.
 */
function BackToDeviceMode() {
  const { t } = useTranslation('providers', { keyPrefix: 'deviceMode' })
  const { leftDeviceMode, handleReturnToDevice } = useAuthController()
  return (
    leftDeviceMode && (
      <Button variant="link" size="sm" className="-mx-3 self-start" onClick={handleReturnToDevice}>
        {t('goBack')}
      </Button>
    )
  )
}

/**
 * `resending` shares the branch of `code-sent`, so `CodeStep` stays mounted and keeps its state
 * while a new code is requested. Any status not named here falls back to the choices.
 */
function SignInStep() {
  const { status } = useAuthController().authState
  if (status === 'code-sent' || status === 'resending') return <CodeStep />
  if (status === 'oauth-waiting') return <BrowserStep />
  return <SignInChoices />
}
