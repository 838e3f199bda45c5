/*
 * Runs a timed microphone check and exposes its level, its state and an error code. Each check has
 * its own `AbortController`, and aborting it is how a running check ends. `releasePreview` does
 * this for the time limit, a hidden main window, a recording toggle, leaving the page and the
 * caller. Failures pass through `fail`, which releases first and then sets the code.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { measureLoudness, onAbort } from '../audio/measureLoudness'
import { isMissingDeviceError, isPermissionError } from '../audio/microphoneErrors'
import { useAudio } from '../providers/AudioProvider'
import { useOnLeave } from './useOnLeave'
import { useWindowEvent } from './useWindowEvent'

export const PREVIEW_SECONDS = 30

type PreviewErrorCode =
  | 'accessUnsupported'
  | 'audioContextUnavailable'
  | 'permissionDeniedLevels'
  | 'selectedUnavailable'
  | 'selectedAccessFailed'

/** A live level from 0 to 100. The microphone is open only while the check runs, and never during a dictation. */
export function useMicrophoneLevelPreview() {
  const { isRecording } = useAudio()
  const [isPreviewing, setPreviewing] = useState(false)
  const [inputLevel, setInputLevel] = useState(0)
  const [previewErrorCode, setPreviewErrorCode] = useState<PreviewErrorCode>()
  const running = useRef<AbortController>(undefined)

  const releasePreview = useCallback(() => {
    running.current?.abort()
    setPreviewing(false)
    setInputLevel(0)
  }, [])

  useWindowEvent('vudedir:toggle-recording', releasePreview)
  useOnLeave(releasePreview)
  useEffect(
    () => window.desktopAPI.onMainWindowHidden((isHidden) => void (isHidden && releasePreview())),
    [releasePreview],
  )

  function fail(code: PreviewErrorCode): false {
    releasePreview()
    setPreviewErrorCode(code)
    return false
  }

  /** Without an id it uses the system's default input. Returns whether the check is running. */
  async function startPreview(deviceId?: string): Promise<boolean> {
    if (isRecording) return false
    if (!navigator.mediaDevices?.getUserMedia) return fail('accessUnsupported')
    if (!window.AudioContext) return fail('audioContextUnavailable')
    // Ends an earlier check before its controller is replaced; after that, nothing here could
    // abort it.
    releasePreview()
    running.current = new AbortController()
    const { signal } = running.current
    setPreviewErrorCode(undefined)
    setPreviewing(true)
    try {
      // A loudness of 0.2 shows as 40; from 0.5 upwards the level stays at 100.
      await measureLoudness(signal, (loudness) => setInputLevel(Math.min(100, Math.round(200 * loudness))), deviceId)
      const timer = setTimeout(releasePreview, PREVIEW_SECONDS * 1000)
      onAbort(signal, () => clearTimeout(timer))
      // The check may have been released while the microphone was still opening.
      return !signal.aborted
    } catch (error) {
      // An aborted check must not call `fail`: a newer check may have started, and `fail` would
      // abort that one.
      if (signal.aborted) return false
      console.error('useMicrophoneLevelPreview: Failed to access microphone', error)
      if (isPermissionError(error)) return fail('permissionDeniedLevels')
      return fail(isMissingDeviceError(error) ? 'selectedUnavailable' : 'selectedAccessFailed')
    }
  }

  return { isPreviewing, inputLevel, previewErrorCode, startPreview, releasePreview }
}
