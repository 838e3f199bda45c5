import { useEffect, useRef, useState } from 'react'
import { createStore } from '../../../../utils/store'
import { measureLoudness } from '../../../audio/measureLoudness'
import { isPermissionError } from '../../../audio/microphoneErrors'

export type MicrophoneStatus = 'idle' | 'loading' | 'granted' | 'denied' | 'error'
export type MicrophoneCheck = ReturnType<typeof useMicrophoneCheck>

const LOUD_LEVEL = 4
/** This many loud frames, in a row or not, count as a voice. */
const LOUD_FRAMES = 6

/** Opens the microphone on request and follows its level, from 0 to 100, for as long as its owner is mounted. */
export function useMicrophoneCheck() {
  const [status, setStatus] = useState<MicrophoneStatus>('idle')
  // A store, because the level changes with every frame and only the meter should be redrawn.
  const [meter] = useState(() => createStore({ level: 0 }))
  const capture = useRef<AbortController>(undefined)
  const heard = useRef<{ startedAt: number; peak: number; loudFrames: number }>(undefined)
  useEffect(() => () => capture.current?.abort(), [])

  /** Returns whether the microphone is live. */
  async function requestAccess(): Promise<boolean> {
    capture.current?.abort()
    const request = new AbortController()
    capture.current = request
    setStatus('loading')
    meter.set({ level: 0 })
    const statistics = { peak: 0, loudFrames: 0 }
    try {
      await window.desktopAPI.requestMicrophoneAccess()
      await measureLoudness(request.signal, (loudness) => {
        const level = Math.min(100, Math.round(240 * loudness))
        statistics.peak = Math.max(statistics.peak, level)
        if (level >= LOUD_LEVEL) statistics.loudFrames++
        meter.set({ level })
      })
      if (request.signal.aborted) return false
      heard.current = Object.assign(statistics, { startedAt: performance.now() })
      setStatus('granted')
      return true
    } catch (error) {
      if (request.signal.aborted) return false
      console.warn('useMicrophoneCheck: Failed to open the microphone', error)
      request.abort()
      setStatus(isPermissionError(error) ? 'denied' : 'error')
      return false
    }
  }

  function getCheckSummary() {
    if (!heard.current) return
    const { startedAt, peak, loudFrames } = heard.current
    return {
      detected: loudFrames >= LOUD_FRAMES,
      peakLevel: peak,
      durationMs: Math.round(performance.now() - startedAt),
    }
  }

  return { status, meter, requestAccess, getCheckSummary }
}
