/** Opens the microphone on the first tap of a double tap, so that speech right after the second tap is not lost. */
import { systemPreferences } from 'electron'
import { getIsRecording } from '../appState'
import { sendToWindows } from '../messaging/channels'
import { getOnboardingActive } from './onboarding'

/** Longer than the double-tap interval. */
const PREWARM_WINDOW_MS = 1500

/** Counted since application start, for the log. */
const prewarmStats = { armed: 0, used: 0, unused: 0 }
let pending: { since: number; expiry: NodeJS.Timeout } | undefined

export function armMicrophonePrewarm(): void {
  if (getOnboardingActive() || getIsRecording() || !isMicrophoneAllowed()) return
  clearTimeout(pending?.expiry)
  prewarmStats.armed++
  pending = { since: performance.now(), expiry: setTimeout(expire, PREWARM_WINDOW_MS) }
  sendToWindows(['main'], 'prewarm-microphone', { armedAt: Date.now() })
}

export function notePrewarmConsumedByDoubleTap(): void {
  if (!pending) return
  clearTimeout(pending.expiry)
  prewarmStats.used++
  console.log(
    `[PREWARM] used ${JSON.stringify({ gapMs: Math.round(performance.now() - pending.since), ...prewarmStats })}`,
  )
  pending = undefined
}

function expire(): void {
  pending = undefined
  prewarmStats.unused++
  console.log(`[PREWARM] unused ${JSON.stringify(prewarmStats)}`)
}

/** On macOS, a single tap must not trigger the permission prompt. */
function isMicrophoneAllowed(): boolean {
  if (process.platform !== 'darwin') return true
  try {
    return systemPreferences.getMediaAccessStatus('microphone') === 'granted'
  } catch {
    return false
  }
}
