import { isMac } from '../../../shared/operatingSystem'
import { WindowTitleBar } from '../layout/WindowTitleBar'
import { SignInScreen } from './SignInScreen'

/** Covers the window until somebody is signed in. */
export const OnboardingLite = () => (
  <div className="fixed inset-0 z-1350 flex flex-col">
    {!isMac && <WindowTitleBar />}
    <SignInScreen />
  </div>
)
