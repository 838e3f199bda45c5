/*
 * Tests how long the microphone stays open, using fake devices and a fake clock. The manager keeps
 * its state in module variables, so a fresh copy is imported before each test. A test then
 * acquires and releases streams, or sends a device, account or power event, and reads from the
 * fake track whether the microphone is still open.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { getPreferredMicrophoneDevice, savePreferredMicrophoneDevice } from '../../services/settings/audioSettings'
import { setStorageNamespace } from '../../services/settings/storageNamespace'
import { saveWarmMicrophoneEnabled } from '../../services/settings/warmMicrophoneSettings'

/**
 * Has just what the manager touches: `readyState` and `muted` decide whether a stream can be
 * reused, and the `ended` listener needs an `EventTarget`. As in a browser, `stop` fires no
 * `ended` event.
 */
class TestTrack extends EventTarget {
  readyState = 'live'
  muted = false
  constructor(readonly label: string) {
    super()
  }
  stop() {
    this.readyState = 'ended'
  }
}

class TestStream {
  readonly track: TestTrack
  constructor(label: string) {
    this.track = new TestTrack(label)
  }
  getTracks = () => [this.track]
  getAudioTracks = () => [this.track]
  isOpen = () => this.track.readyState === 'live'
}

let microphones: typeof import('./audioStreamManager')
let devices: EventTarget & { getUserMedia: ReturnType<typeof vi.fn> }
let tellPower: (event: unknown, state: string) => void

beforeEach(async () => {
  vi.useFakeTimers()
  // Without this, the import below would return the previous test's module, with its warm stream,
  // user count and already installed listeners.
  vi.resetModules()
  devices = Object.assign(new EventTarget(), {
    getUserMedia: vi.fn(async (_constraints: MediaStreamConstraints) => new TestStream('Built-in')),
  })
  vi.stubGlobal('navigator', { platform: 'Linux x86_64', mediaDevices: devices })
  openTestPage({
    desktopAPI: {
      // The manager registers its listener on the first acquire or prewarm, so `tellPower` can be
      // called only after one of those.
      onSystemPowerEvent: (listener: typeof tellPower) => {
        tellPower = listener
      },
    },
  })
  microphones = await import('./audioStreamManager')
})

async function acquire() {
  const { stream, warmStream } = await microphones.acquireMicrophoneStream()
  return { stream, warmStream, test: stream as unknown as TestStream }
}

test('keeps the microphone open for the next recording, until the idle window ends', async () => {
  const first = await acquire()
  expect(first.warmStream).toBe(false)
  microphones.releaseMicrophoneStream(first.stream)
  vi.advanceTimersByTime(299_000)
  const second = await acquire()
  expect(second).toMatchObject({ stream: first.stream, warmStream: true })
  // The second acquire cancelled the idle timer at 299 s. The clock now reaches 599 s with the
  // stream in use, and the release below starts a full new window.
  vi.advanceTimersByTime(300_000)
  expect(first.test.isOpen()).toBe(true)
  microphones.releaseMicrophoneStream(second.stream)
  vi.advanceTimersByTime(300_000)
  expect(first.test.isOpen()).toBe(false)
})

test('closes the microphone after each recording when the warm microphone is turned off', async () => {
  saveWarmMicrophoneEnabled(false)
  const { stream, test } = await acquire()
  microphones.releaseMicrophoneStream(stream)
  expect(test.isOpen()).toBe(false)
})

test('closes the warm microphone when the user signs out', async () => {
  setStorageNamespace('ada')
  const { stream, test } = await acquire()
  microphones.releaseMicrophoneStream(stream)
  expect(test.isOpen()).toBe(true)
  // The stream has no user any more, so the account change closes it at once instead of marking it
  // for later.
  setStorageNamespace(null)
  expect(test.isOpen()).toBe(false)
})

test('opens a new stream when the warm one is muted', async () => {
  const first = await acquire()
  microphones.releaseMicrophoneStream(first.stream)
  first.test.track.muted = true
  const second = await acquire()
  expect(second.warmStream).toBe(false)
  expect(first.test.isOpen()).toBe(false)
})

test("keeps a recording's microphone open when the devices change, and closes it afterwards", async () => {
  const { stream, test } = await acquire()
  devices.dispatchEvent(new Event('devicechange'))
  expect(test.isOpen()).toBe(true)
  // The warm setting is on, but the device change marked the stream, so this release closes it.
  microphones.releaseMicrophoneStream(stream)
  expect(test.isOpen()).toBe(false)
})

test.each(['suspend', 'resume'])('closes the microphone at once on %s', async (state) => {
  const { test } = await acquire()
  // Power events close the stream by force, even though this recording has not released it.
  tellPower({}, state)
  expect(test.isOpen()).toBe(false)
})

test("a recording that is slow to stop does not close the next one's microphone", async () => {
  saveWarmMicrophoneEnabled(false)
  const first = await acquire()
  // The first stream is still live, so both recordings share it and the user count is 2. The first
  // release lowers it to 1 and leaves the stream open; the second reaches 0 and closes it.
  const second = await acquire()
  microphones.releaseMicrophoneStream(first.stream)
  expect(second.test.isOpen()).toBe(true)
  microphones.releaseMicrophoneStream(second.stream)
  expect(second.test.isOpen()).toBe(false)
})

test('falls back to any microphone when the preferred one is gone, and clears the preference', async () => {
  savePreferredMicrophoneDevice({ deviceId: 'headset', label: 'Headset', groupId: '' })
  devices.getUserMedia.mockRejectedValueOnce(Object.assign(new Error(), { name: 'OverconstrainedError' }))
  const { warmStream } = await acquire()
  expect(warmStream).toBe(false)
  // The fallback request passes `audio: true`, and reading `deviceId` from `true` gives
  // `undefined`.
  expect(devices.getUserMedia.mock.calls.map(([{ audio }]) => audio.deviceId)).toEqual([
    { exact: 'headset' },
    undefined,
  ])
  expect(getPreferredMicrophoneDevice()).toBeNull()
})

test("stores the preferred microphone's new name and still keeps it warm", async () => {
  savePreferredMicrophoneDevice({ deviceId: 'headset', label: 'Old name', groupId: 'usb' })
  const { stream, test } = await acquire()
  expect(getPreferredMicrophoneDevice()).toMatchObject({ deviceId: 'headset', label: 'Built-in', groupId: 'usb' })
  microphones.releaseMicrophoneStream(stream)
  // Saving the new name announces a changed preference, which closes an unused warm stream. This
  // holds only because the name is saved before the stream becomes the warm one.
  expect(test.isOpen()).toBe(true)
})

test('rejects when access to the microphone is denied', async () => {
  devices.getUserMedia.mockRejectedValue(Object.assign(new Error(), { name: 'NotAllowedError' }))
  await expect(microphones.acquireMicrophoneStream()).rejects.toMatchObject({ name: 'NotAllowedError' })
  await expect(microphones.prewarmMicrophoneStream()).resolves.toBe(false)
})

test('a prewarm keeps the microphone open only briefly', async () => {
  const prewarm = microphones.prewarmMicrophoneStream()
  // The prewarm has not been awaited, so this acquire finds it pending, waits for it and takes its
  // stream. That is why `getUserMedia` is called once.
  const { test, stream, warmStream } = await acquire()
  expect(await prewarm).toBe(true)
  expect(warmStream).toBe(true)
  expect(devices.getUserMedia).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1200)
  // The acquire cancelled the prewarm's 1200 ms timer, so the stream outlives it.
  expect(test.isOpen()).toBe(true)
  expect(await microphones.prewarmMicrophoneStream()).toBe(false)

  // `immediate` closes the stream despite the warm setting; otherwise the next prewarm would find
  // it usable and return false.
  microphones.releaseMicrophoneStream(stream, { immediate: true })
  expect(await microphones.prewarmMicrophoneStream()).toBe(true)
  const unused = (await devices.getUserMedia.mock.results[1]?.value) as TestStream
  vi.advanceTimersByTime(1199)
  expect(unused.isOpen()).toBe(true)
  vi.advanceTimersByTime(1)
  expect(unused.isOpen()).toBe(false)
})
