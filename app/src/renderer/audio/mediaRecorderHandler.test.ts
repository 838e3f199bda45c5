import { afterEach, expect, it, vi } from 'vitest'
import { startMediaRecording } from './mediaRecorderHandler'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Fails as Chromium's does: the error, the sound until then, the end. */
class FailingRecorder {
  static isTypeSupported = () => true
  state = 'inactive'
  mimeType = 'audio/webm'
  onerror = (_: { error: unknown }) => {}
  ondataavailable = (_: { data: Blob }) => {}
  onstop = () => {}
  start() {
    setTimeout(() => this.onerror({ error: new Error('The stream has changed') }))
    setTimeout(() => this.ondataavailable({ data: new Blob(['sound']) }))
    setTimeout(() => this.onstop())
  }
}

it('keeps what was said before the recorder failed', async () => {
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  vi.stubGlobal('MediaRecorder', FailingRecorder)
  const track = new EventTarget()
  const { clip } = startMediaRecording({ getAudioTracks: () => [track] } as unknown as MediaStream)
  expect((await clip)?.size).toBe(5)
})
