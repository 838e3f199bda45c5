import { useSyncExternalStore } from 'react'
import { useAudio } from '../../providers/AudioProvider'

const RECHECK_MS = 200

/** Whether a dictation is being recorded or processed. */
export function useDictationBusy(): boolean {
  const { isDictationBusy } = useAudio()
  // A dictation begins with a state change, which renders this again.
  return useSyncExternalStore(isDictationBusy() ? recheckRegularly : neverRecheck, isDictationBusy)
}

const neverRecheck = () => () => {}

/** Polls, because the last steps (handing over the clip, the paste) end without a state change. */
function recheckRegularly(recheck: () => void) {
  const timer = setInterval(recheck, RECHECK_MS)
  return () => clearInterval(timer)
}
