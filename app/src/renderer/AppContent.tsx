/*
 * Chooses what the main window shows from a single value, the screen that useMainScreen returns,
 * and wraps the pages in the providers they need. The sign-in status and the profile decide
 * separately whether dictation may run and whether the user may be told of updates. Two hooks at
 * the end do the navigation: one follows requests from the main process, the other returns to Home
 * around a sign-in. Both call useNavigate, so this component must be rendered inside a router.
 */
import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { isMac } from '../shared/operatingSystem'
import { AppRouter } from './AppRouter'
import { ErrorBoundary } from './components/ErrorBoundary'
import { FeedbackDialogProvider } from './components/FeedbackDialogContext'
import { LoadingIndicator } from './components/LoadingIndicator'
import { AnimatedBackground } from './components/layout/AnimatedBackground'
import { AppLayout } from './components/layout/AppLayout'
import { DeviceModeBanner } from './components/layout/DeviceModeBanner'
import { WindowTitleBar } from './components/layout/WindowTitleBar'
import { withTitleBar } from './components/layout/withTitleBar'
import { AccessibilityGate } from './components/Onboarding/AccessibilityGate'
import { OnboardingLite } from './components/Onboarding/OnboardingLite'
import { RenderProfiler } from './components/RenderProfiler'
import { useUpdates } from './components/Updates/useUpdates'
import { VersionBlockedDialog } from './components/Updates/VersionBlockedDialog'
import { VersionStatusBanner } from './components/Updates/VersionStatusBanner'
import { WhatsNewProvider } from './components/WhatsNew/WhatsNewProvider'
import { SIGN_IN_PATH } from './remedies'
import { handleSignInFromDevice } from './runtime/accountSession'
import { logOut } from './runtime/logOut'
import { hasAcceptedTerms } from './runtime/signInSummary'
import { useAuthController } from './runtime/useAuthController'
import { useDictationLock } from './runtime/useDictationLock'
import { useMainScreen } from './runtime/useMainScreen'
import type { Theme } from './runtime/useTheme'

/** Shows the sign-in screen, then the onboarding, then the pages. */
export function AppContent({ themeMode, toggleTheme }: Theme) {
  const auth = useAuthController()
  const { authState, profile, isProfileLoading } = auth
  const { status, cloudSession } = authState

  const screen = useMainScreen()
  const isInUse = status === 'authenticated' || status === 'device'
  // A profile counts as pending only while there is none at all. When a known profile is loaded
  // again, isProfileLoading is true but profilePending stays false.
  useDictationLock({
    policyReady: isInUse && hasAcceptedTerms(profile),
    profilePending: isInUse && isProfileLoading && !profile,
    onboardingPending: screen === 'onboarding',
  })
  // Stricter than policyReady above: a user who accepted the terms but has no
  // onboarding_completed_at passes there, yet gets no release notes and mayNotify stays false.
  const isSettledIn = hasAcceptedTerms(profile) && Boolean(profile?.onboarding_completed_at)
  const updates = useUpdates({ isInUse, mayNotify: isInUse && isSettledIn })
  useMainProcessRequests(status === 'device')
  useHomeAfterSignIn(screen)

  // The dialog for a blocked version stands outside the screen branches, so it can cover any of
  // them, even the sign-in. The boundary named "page" sits inside the layout, so a page that fails
  // to render leaves the layout standing.
  return (
    <FeedbackDialogProvider email={profile?.email ?? ''}>
      <RenderProfiler id="AnimatedBackground">
        <AnimatedBackground />
      </RenderProfiler>
      {screen === 'loading' && (
        <>
          {!isMac && <WindowTitleBar />}
          <LoadingIndicator />
        </>
      )}
      {screen === 'pages' && (
        <AccessibilityGate>
          <WhatsNewProvider enabled={isSettledIn && !updates.needsTheWindow}>
            <AppLayout themeMode={themeMode} toggleTheme={toggleTheme}>
              {cloudSession && <DeviceModeBanner reason={cloudSession} onSignIn={auth.handleSignInFromDevice} />}
              <VersionStatusBanner {...updates.banner} />
              <RenderProfiler id="AppRouter">
                <ErrorBoundary name="page">
                  <AppRouter />
                </ErrorBoundary>
              </RenderProfiler>
            </AppLayout>
          </WhatsNewProvider>
        </AccessibilityGate>
      )}
      {(screen === 'sign-in' || screen === 'onboarding') && (
        <ErrorBoundary name="onboarding" frame={withTitleBar}>
          <OnboardingLite />
        </ErrorBoundary>
      )}
      <VersionBlockedDialog {...updates.dialog} />
    </FeedbackDialogProvider>
  )
}

/** Handles requests from the tray menu and the other windows. */
function useMainProcessRequests(canSignIn: boolean): void {
  const navigate = useNavigate()
  // An effect event sees the canSignIn of the latest render, so the subscriptions below can be
  // made once and still follow the status. The sign-in path starts a sign-in in device mode, and
  // is an ordinary navigation otherwise.
  const follow = useEffectEvent((route: string) => {
    if (route === SIGN_IN_PATH && canSignIn) handleSignInFromDevice()
    else navigate(route)
  })
  useEffect(() => {
    const subscriptions = [
      window.desktopAPI.onNavigateTo((_event, route) => follow(route)),
      window.desktopAPI.onSignOutRequest(() => void logOut()),
    ]
    // Each subscription returns the function that ends it. Without this cleanup, a second mount
    // would handle every request twice.
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [])
}

/** Another user must not land on the page that the last one left. */
function useHomeAfterSignIn(screen: ReturnType<typeof useMainScreen>): void {
  const { authState, justLoggedInViaDeepLink, clearDeepLinkLogin } = useAuthController()
  const navigate = useNavigate()
  // The flag alone is not enough: the navigation waits until the status is authenticated as well.
  const isLinkDue = justLoggedInViaDeepLink && authState.status === 'authenticated'
  useEffect(() => {
    if (screen !== 'sign-in' && !isLinkDue) return
    navigate('/', { replace: true })
    // Clearing the flag makes isLinkDue false and runs the effect again, which then returns early
    // unless the sign-in screen is showing. If the flag stayed set, a later change of screen would
    // send the user to Home again.
    if (isLinkDue) clearDeepLinkLogin()
  }, [screen, isLinkDue, navigate, clearDeepLinkLogin])
}
