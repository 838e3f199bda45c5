import { lazy, Suspense } from 'react'
import { isMac } from '../../../shared/operatingSystem'
import { useAuthController } from '../../runtime/useAuthController'
import { WindowTitleBar } from '../layout/WindowTitleBar'
import { TransitionOverlay } from '../TransitionOverlay'
import { SignInScreen } from './SignInScreen'

/** Most starts never show it, so it is loaded on demand. */
const OnboardingFlow = lazy(async () => ({ default: (await import('./OnboardingFlow')).OnboardingFlow }))

/**
 * The sign-in screen, then a new user's first steps. It takes the place of the pages instead of covering them, so that
 * dialogs and menus appear above it.
 */
export function OnboardingLite() {
  const { profile } = useAuthController()
  return (
    <div className="flex h-full flex-col">
      {profile ? (
        // Shown at once, because it continues the loading indicator of the sign-in.
        <Suspense fallback={<TransitionOverlay />}>
          <OnboardingFlow key={profile.id} profile={profile} />
        </Suspense>
      ) : (
        <>
          {!isMac && <WindowTitleBar />}
          <SignInScreen />
        </>
      )}
    </div>
  )
}
