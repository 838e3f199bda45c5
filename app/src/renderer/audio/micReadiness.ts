/** Decides when to play the start cue: normally once audio is flowing, immediately on fast machines. */
import { getAudioDuckingEnabled } from '../../services/settings/audioDuckingSettings'
import type { MicReadyInfo } from './audioRecorder'
import { recordMicLatencySample } from './micLatencySamples'
import { playCue, timeSinceStartCue } from './recordingCues'

const FEWEST_SAMPLES = 3
const FAST_MEDIAN_MS = 500
const FAST_WORST_MS = 1000
/** The sample recorded for a start that failed or had no steady audio. */
export const UNREADY_LATENCY_MS = 5000
/** Lets the start cue be heard before the system audio is ducked. */
const CUE_BEFORE_DUCKING_MS = 300

/** Decides from recent cold-start times whether the start cue may play before the microphone is ready. */
export function decideEarlyStartCue(samples: number[]) {
  const times = samples.filter(Number.isFinite).sort((a, b) => a - b)
  const medianMs = times[Math.floor(times.length / 2)]
  const worstMs = times.at(-1)
  if (times.length < FEWEST_SAMPLES || medianMs === undefined || worstMs === undefined) {
    return { early: false, reason: 'not-enough-history', medianMs: null, worstMs: null }
  }
  const reason = medianMs > FAST_MEDIAN_MS ? 'slow-median' : worstMs > FAST_WORST_MS ? 'slow-outlier' : 'fast-machine'
  return { early: reason === 'fast-machine', reason, medianMs, worstMs }
}

export interface StartingRecording {
  /** Milliseconds since the epoch. */
  startTapAt: number
  /** Set if the start cue has already played: milliseconds after the start tap. */
  earlyCueAfterTapMs?: number
  /** True while this recording is the one in progress. */
  isCurrent: () => boolean
  onTimingEvent: (name: string, payload: Record<string, unknown>) => void
}

/** Plays the start cue, unless it played early, and then ducks the system audio. */
export function handleMicReady(
  { tapToMicReadyMs, captureFlowConfirmed, warmStream }: MicReadyInfo,
  { startTapAt, earlyCueAfterTapMs, isCurrent, onTimingEvent }: StartingRecording,
): void {
  if (!warmStream) recordMicLatencySample(captureFlowConfirmed ? tapToMicReadyMs : UNREADY_LATENCY_MS)
  if (!isCurrent()) return
  if (!captureFlowConfirmed) {
    console.warn('AudioProvider: Start cue suppressed because PCM flow was not stable.')
    return
  }
  if (earlyCueAfterTapMs === undefined) {
    onTimingEvent('START_CUE_REQUESTED', { startCueAfterTapMs: Date.now() - startTapAt, captureFlowConfirmed })
    playCue('start')
  } else {
    const cueBeforeMicMs = Math.max(0, tapToMicReadyMs - earlyCueAfterTapMs)
    onTimingEvent('START_CUE_MIC_READY', { startCueEarly: true, cueBeforeMicMs })
  }
  if (getAudioDuckingEnabled()) setTimeout(duck, Math.max(0, CUE_BEFORE_DUCKING_MS - timeSinceStartCue()))

  function duck() {
    if (isCurrent()) void window.desktopAPI.setAudioDucking(true)
  }
}
