/** What the onboarding records: ids, counts, codes and times, never a name or anything that was said or typed. */
import { useEffect, useState } from 'react'
import { logAnalyticsEvent } from '../../../services/analytics'
import { isMac } from '../../../shared/operatingSystem'
import { useWindowEvent } from '../../hooks/useWindowEvent'
import { type OnboardingViewId, type Place, viewId } from './onboardingViews'
import type { MicrophoneStatus } from './setup/useMicrophoneCheck'

/**
 * Anything that is not a Mac is reported as 'windows'.
 */
const PLATFORM = isMac ? 'mac' : 'windows'

type Fields = Record<string, unknown>
export type Track = (action: string, fields?: Fields) => void

/** An event under its own name, as opposed to an action of `onboarding_event`. */
export const recordEvent = (name: string, fields: Fields) =>
  void logAnalyticsEvent(name, { source: 'onboarding_lite', ...fields })

/**
 * The start time, the recorded keys and the current view live in this closure, so one call makes
 * one separate record of a run through the flow.
 */
function createAnalytics() {
  const startedAt = performance.now()
  const recorded = new Set<string>()
  let view: { id: OnboardingViewId; enteredAt: number } | undefined

  // `view` is read when an action is tracked, so the action carries the view open at that moment,
  // or null before the first `trackView`. `fields` comes last and can therefore replace a standard
  // field.
  const track: Track = (action, fields) =>
    recordEvent('onboarding_event', {
      action,
      platform: PLATFORM,
      view: view?.id ?? null,
      ms_since_start: Math.round(performance.now() - startedAt),
      ...fields,
    })

  return {
    track,
    trackView(id: OnboardingViewId) {
      // Reporting the open view again does nothing, so its `enteredAt` stays that of the first
      // entry.
      if (view?.id === id) return
      const now = Math.round(performance.now())
      // Sent before `view` is replaced, so that the event's own `view` field still names the one
      // being left. Entered at 1200 and left at 4700, it reports a duration of 3500 ms.
      if (view) track('view_left', { left_view: view.id, duration_ms: now - view.enteredAt, next_view: id })
      view = { id, enteredAt: now }
      track('view_entered')
    },
    // The key decides what counts as a repeat, not the event name: several keys below share
    // `onboarding_step_completed`.
    trackOnce(key: string, name: string, fields: Fields) {
      if (recorded.has(key)) return
      recorded.add(key)
      recordEvent(name, fields)
    },
  }
}

/**
 * A phase without an entry is recorded as a completed step instead.
 */
const PHASE_EVENTS: Partial<Record<Place['phase'], string>> = {
  'mic-permission': 'mic_permission_step_seen',
  accessibility: 'accessibility_step_seen',
}

/** Follows the user through the flow. The steps record their own actions with `track`. */
export function useOnboardingAnalytics(place: Place, microphone: MicrophoneStatus) {
  // Passed as a function, so React calls it for the first render's state and then keeps the
  // result. The functions keep their identity, and the effects below run again only when the place
  // or status changes.
  const [analytics] = useState(createAnalytics)
  const { track, trackView, trackOnce } = analytics
  const { step, phase } = place
  const view = viewId(place)

  useEffect(() => trackView(view), [trackView, view])

  // Runs at each change of step or phase. Going back to an earlier one records nothing, because
  // its key is already in the set.
  useEffect(() => {
    trackOnce('onboarding-started', 'onboarding_started', { top_step: 'SETUP', setup_phase: phase })
    const completed = 'onboarding_step_completed'
    if (step === 'howItWorks') trackOnce('how-it-works-seen', completed, { step: 'setup' })
    else if (step === 'finish') trackOnce('finish-seen', completed, { step: 'how_it_works' })
    else trackOnce(`setup-phase-${phase}`, PHASE_EVENTS[phase] ?? completed, { step, setup_phase: phase })
  }, [trackOnce, step, phase])

  useEffect(() => {
    // Other statuses are not an answer yet. As the key holds the status, a denial followed by a
    // grant records both, once each.
    if (microphone !== 'granted' && microphone !== 'denied') return
    trackOnce(`mic-permission-${microphone}`, `mic_permission_${microphone}`, { platform: PLATFORM })
  }, [trackOnce, microphone])

  useWindowEvent('vudedir:toggle-recording', ({ isRecording, mode }) =>
    track(isRecording ? 'recording_started' : 'recording_stopped', { recording_mode: mode }),
  )
  useWindowEvent('vudedir:recording-cancelled', () => track('recording_cancelled'))
  useEffect(() => {
    // One abort removes both listeners.
    const listening = new AbortController()
    window.addEventListener('blur', () => track('window_blurred'), { signal: listening.signal })
    window.addEventListener('focus', () => track('window_focused'), { signal: listening.signal })
    return () => listening.abort()
  }, [track])

  return analytics
}
