/** Records sign-ups and application use in the analytics, and forwards the main process's events. */
import type { Session } from '@supabase/supabase-js'
import { logAnalyticsEvent } from '../../services/analytics'
import type { MainAnalyticsEvent } from '../../shared/recordingState'
import { during } from './authStore'

const NEW_ACCOUNT_MS = 10 * 60_000
const HEARTBEAT_MS = 5 * 60_000

/** Does nothing unless the account was just created. */
export function recordSignUp({ user }: Session, source: 'email_otp' | 'deep_link'): void {
  // Written as a negated comparison so that an unparsable `created_at`, which gives NaN, also
  // returns. An account created 9 minutes ago passes, one created exactly 10 minutes ago does not.
  if (!(Date.now() - Date.parse(user.created_at) < NEW_ACCOUNT_MS)) return
  // An `email_otp` sign-up without a recorded provider counts as `email`; for a deep link the
  // provider stays null, since the link alone does not tell it.
  const provider = user.app_metadata.provider ?? (source === 'email_otp' ? 'email' : null)
  void logAnalyticsEvent('signup_completed', { source, provider })
}

export function recordUseOfAccount(): void {
  during('authenticated', () => {
    void logAnalyticsEvent('app_opened', { source: 'desktop' })
    const heartbeat = window.setInterval(
      () => logAnalyticsEvent('session_heartbeat', { source: 'desktop' }),
      HEARTBEAT_MS,
    )
    return () => clearInterval(heartbeat)
  })
  during('authenticated', forwardMainAnalytics)
}

function forwardMainAnalytics(): () => void {
  const { desktopAPI } = window
  // The two promises below cannot be cancelled, so this flag keeps their late results from being
  // logged after the cleanup has run.
  let isActive = true
  const forward = (record: MainAnalyticsEvent) => {
    if (isActive && typeof record?.event === 'string') void logAnalyticsEvent(record.event, record.props ?? {})
  }
  // The listener is attached before readiness is announced and the backlog is drained, so an event
  // sent in response to either call already has a receiver.
  const unsubscribe = desktopAPI.onMainAnalyticsEvent(forward)
  desktopAPI.setMainAnalyticsReady(true)
  desktopAPI.drainMainAnalyticsEvents().then(
    (events) => events.forEach(forward),
    (error) => console.warn('Failed to drain main-process analytics events', error),
  )
  desktopAPI.getAccessibilityStatus().then(
    ({ supported, trusted, platform, error }) => {
      if (!isActive || !supported) return
      void logAnalyticsEvent('accessibility_status_checked', {
        source: 'desktop_startup',
        supported: true,
        trusted: typeof trusted === 'boolean' ? trusted : null,
        platform: platform || 'unknown',
        error_code: error ?? null,
      })
    },
    (error) => console.warn('Failed to read accessibility status', error),
  )
  return () => {
    isActive = false
    desktopAPI.setMainAnalyticsReady(false)
    unsubscribe()
  }
}
