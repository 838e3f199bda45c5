/*
 * Runs `startMediaRecording` against a fake recorder that fails, to check that the clip resolves
 * with the data delivered after the error.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { startMediaRecording } from './mediaRecorderHandler'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Fails the way Chromium's recorder does: an error event, then the data so far, then the stop event. */
class FailingRecorder {
  static isTypeSupported = () => true
  state = 'inactive'
  mimeType = 'audio/webm'
  onerror = (_: { error: unknown }) => {}
  ondataavailable = (_: { data: Blob }) => {}
  onstop = () => {}
  start() {
    // Timers with equal delays fire in the order they were set, which keeps the three events in
    // sequence.
    setTimeout(() => this.onerror({ error: new Error('The stream has changed') }))
    setTimeout(() => this.ondataavailable({ data: new Blob(['sound']) }))
    setTimeout(() => this.onstop())
  }
}

it('keeps the audio recorded before the recorder failed', async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.stubGlobal('MediaRecorder', FailingRecorder)
  // Only the track's `ended` listener is used, so a plain event target will do.
  const track = new EventTarget()
  const { clip } = startMediaRecording({ getAudioTracks: () => [track] } as unknown as MediaStream)
  // The text "sound" has five bytes.
  expect((await clip)?.size).toBe(5)
})
