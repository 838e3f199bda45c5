/*
 * Drives followRecordings with announcements sent through the test bridge and checks the resulting
 * store, on a fake clock so that the settling time passes at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { createMicrophoneStore, isBusy, type MicrophoneStore } from './microphoneState'
import { followRecordings } from './recordingEvents'

let page: ReturnType<typeof openButtonPage>
let store: MicrophoneStore
const announce = (isRecording: boolean, mode = 'transcription') => page.send('onToggleRecording', {}, isRecording, mode)

beforeEach(() => {
  vi.useFakeTimers()
  page = openButtonPage()
  store = createMicrophoneStore()
  followRecordings(store)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('looks busy after a stop until a status arrives or a time-out passes', () => {
  announce(true, 'prompt')
  expect(store.get()).toMatchObject({ isRecording: true, recordingMode: 'prompt' })
  announce(false)
  // The settling time-out is 800 ms, so the button is still busy at 799 and idle one millisecond
  // later.
  vi.advanceTimersByTime(799)
  expect(isBusy(store.get())).toBe(true)
  vi.advanceTimersByTime(1)
  expect(isBusy(store.get())).toBe(false)
})

it('is idle as soon as a recording is cancelled', () => {
  announce(true)
  page.send('onCancelRecording', {}, { source: 'microphone-ui' })
  announce(false)
  expect(isBusy(store.get())).toBe(false)
  // The cancel flag lasts until the next recording starts, so this second stop settles as usual.
  announce(true)
  announce(false)
  expect(isBusy(store.get())).toBe(true)
})
