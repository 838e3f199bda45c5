/*
 * Plays one saved recording through an `Audio` element and reports which entry is playing or
 * loading. `toggle` stops whatever is current, then loads and starts the requested entry unless
 * that was the one just stopped. The `current` ref owns the active element, and work that resumes
 * after an await checks it before touching state. Every ending goes through `stop`, which also
 * revokes the object URL.
 */
import { useEffect, useRef, useState } from 'react'
import { loadRecording } from '../../services/recordings'
import { errorCode } from '../../shared/errors'
import { type HistoryEntry, recordingOf } from '../../shared/historyEntry'

/** The file could not be read, playback did not start, or playback was interrupted. */
export type PlaybackFailure = 'not-loaded' | 'not-started' | 'interrupted'

/** Plays the saved recordings of history entries, one at a time, until the page is left. */
export function useRecordingPlayer(onFailure: (failure: PlaybackFailure) => void) {
  const [playing, setPlaying] = useState<number>()
  const [isLoading, setLoading] = useState(false)
  const current = useRef<{ timestamp: number; audio: HTMLAudioElement }>(undefined)

  /** With a timestamp it stops only that entry's recording. */
  function stop(timestamp = current.current?.timestamp): void {
    if (!current.current || current.current.timestamp !== timestamp) return
    const { audio } = current.current
    // Cleared first, so that a `toggle` still waiting for its file or for playback finds itself
    // outdated.
    current.current = undefined
    audio.pause()
    URL.revokeObjectURL(audio.src)
    setPlaying(undefined)
    setLoading(false)
  }
  useEffect(() => () => stop(), [])

  async function toggle(entry: HistoryEntry) {
    const { timestamp } = entry
    // Must be read before `stop`, which clears `current`.
    const wasPlaying = current.current?.timestamp === timestamp
    stop()
    if (wasPlaying) return

    const audio = new Audio()
    // Compares the element, not the timestamp, because the same entry may have been stopped and
    // started again meanwhile.
    const isCurrent = () => current.current?.audio === audio
    function fail(failure: PlaybackFailure, error: unknown) {
      // Pausing an element that is still starting rejects its `play()` promise; a deliberate stop
      // must not be reported as a failure.
      if (!isCurrent()) return
      console.error('History audio playback failed:', error)
      stop()
      onFailure(failure)
    }
    // Set before loading, so a second toggle during the load cancels it.
    current.current = { timestamp, audio }
    setLoading(true)
    try {
      const recording = await loadRecording(recordingOf(entry))
      if (!isCurrent()) return
      audio.src = URL.createObjectURL(recording)
      await audio.play()
      if (!isCurrent()) return
      audio.onended = () => stop(timestamp)
      audio.onerror = () => fail('interrupted', audio.error)
      setPlaying(timestamp)
      setLoading(false)
    } catch (error) {
      fail(errorCode(error) === 'AUDIO_LOAD_FAILED' ? 'not-loaded' : 'not-started', error)
    }
  }

  return { playing, isLoading, toggle, stop }
}
