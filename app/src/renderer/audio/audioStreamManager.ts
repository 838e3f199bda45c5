/**
 * Manages the microphone stream. It can stay open for a while after a recording, or be opened ahead of one, so that a
 * dictation does not have to wait for the microphone.
 */
import {
  clearPreferredMicrophoneDevice,
  getPreferredMicrophoneDevice,
  savePreferredMicrophoneDevice,
} from '../../services/settings/audioSettings'
import { getWarmMicrophoneEnabled, getWarmMicrophoneIdleMs } from '../../services/settings/warmMicrophoneSettings'
import { on } from '../../services/windowEvents'
import { isMissingDeviceError } from './microphoneErrors'

const PREWARM_MS = 1200

/** The stream kept open between recordings. A recording in progress uses it too. */
let warmStream: MediaStream | undefined
/** The number of recordings using the warm stream. It is two when the first is very slow to stop. */
let users = 0
/** The warm stream is invalid, but a recording is still using it. */
let closesOnRelease = false
let idleTimer: ReturnType<typeof setTimeout> | undefined
let pendingPrewarm: Promise<unknown> | undefined
let hasListeners = false

/** Returns the stream for a recording and whether it was already open. Rejects with the browser's error. */
export async function acquireMicrophoneStream(): Promise<{ stream: MediaStream; warmStream: boolean }> {
  await pendingPrewarm
  installWarmStreamListeners()
  if (warmStream && isStreamUsable(warmStream)) {
    clearTimeout(idleTimer)
    console.log('audioStreamManager: Reusing warm microphone stream.')
    users++
    return { stream: warmStream, warmStream: true }
  }
  const stream = await openMicrophone()
  users = 1
  return { stream, warmStream: false }
}

/** Called when a recording no longer needs its stream, which is then closed or kept warm. */
export function releaseMicrophoneStream(stream: MediaStream | undefined, { immediate = false } = {}): void {
  if (!stream) {
    console.warn('audioStreamManager: Stream was null, cannot stop tracks.')
    return
  }
  if (stream === warmStream) {
    users = Math.max(0, users - 1)
    closesOnRelease ||= immediate
    if (users > 0) return
    if (!closesOnRelease && getWarmMicrophoneEnabled()) {
      console.log('audioStreamManager: Keeping microphone stream warm for the idle window.')
      closeUnused(stream, getWarmMicrophoneIdleMs(), 'Warm microphone idle window expired.')
      return
    }
    forgetWarmStream()
  }
  stopStreamTracks(stream)
  console.log('audioStreamManager: Audio stream tracks stopped.')
}

/** Prevents reuse of the warm stream. A running recording keeps it until it ends, unless `force` is set. */
export function invalidateWarmStream(reason = 'unknown', { force = false } = {}): void {
  clearTimeout(idleTimer)
  if (!warmStream) return
  if (users > 0 && !force) {
    closesOnRelease = true
    console.log('audioStreamManager: Active microphone stream marked for invalidation.', { reason })
    return
  }
  stopStreamTracks(warmStream)
  forgetWarmStream()
  console.log('audioStreamManager: Warm microphone stream invalidated.', { reason })
}

/** Opens the microphone for a recording that may be about to start. Returns whether it did; never rejects. */
export async function prewarmMicrophoneStream(): Promise<boolean> {
  installWarmStreamListeners()
  if (users > 0 || pendingPrewarm || (warmStream && isStreamUsable(warmStream))) return false
  const startedAt = performance.now()
  const prewarm = openMicrophone().then(
    (stream) => {
      closeUnused(stream, PREWARM_MS, 'Prewarmed microphone released unused.')
      console.log('audioStreamManager: Microphone prewarmed.', {
        openedInMs: Math.round(performance.now() - startedAt),
      })
      return true
    },
    (error) => {
      console.warn('audioStreamManager: Microphone prewarm failed.', error)
      return false
    },
  )
  pendingPrewarm = prewarm
  try {
    return await prewarm
  } finally {
    pendingPrewarm = undefined
  }
}

/** Closes the warm stream whenever it may no longer be the right microphone. */
export function installWarmStreamListeners(): void {
  if (hasListeners) return
  hasListeners = true
  navigator.mediaDevices.addEventListener('devicechange', () => invalidateWarmStream('devicechange'))
  on('storage-namespace-changed', () => invalidateWarmStream('account-changed'))
  on('vudedir-preferred-microphone-changed', () => invalidateWarmStream('preferred-device-changed'))
  on('vudedir-warm-microphone-setting-changed', ({ enabled }) => {
    if (!enabled) invalidateWarmStream('setting-disabled')
  })
  window.desktopAPI.onSystemPowerEvent((_event, state) =>
    invalidateWarmStream(`system-${state || 'power-event'}`, { force: true }),
  )
}

export function isStreamUsable(stream: MediaStream): boolean {
  const tracks = stream.getAudioTracks()
  return tracks.length > 0 && tracks.every((track) => track.readyState === 'live' && !track.muted)
}

export function stopStreamTracks(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

/** Opens the preferred microphone, or any other if that one is gone, and makes it the warm stream. */
async function openMicrophone(): Promise<MediaStream> {
  invalidateWarmStream('stale-before-acquire')
  const preferred = getPreferredMicrophoneDevice()
  const deviceId = preferred?.deviceId || undefined
  let stream: MediaStream
  try {
    stream = await requestMicrophone(deviceId)
    console.log('audioStreamManager: Media stream obtained.')
  } catch (error) {
    console.error('audioStreamManager: Error getting audio stream:', error)
    throw error
  }

  const [track] = stream.getAudioTracks()
  // Save before setting the warm stream: the change event would close it.
  if (preferred && deviceId && getPreferredMicrophoneDevice() && track?.label && track.label !== preferred.label) {
    savePreferredMicrophoneDevice({ deviceId, label: track.label, groupId: preferred.groupId })
  }
  warmStream = stream
  users = 0
  closesOnRelease = false
  const onEnded = () => stream === warmStream && invalidateWarmStream('track-ended', { force: true })
  track?.addEventListener('ended', onEnded, { once: true })
  return stream
}

async function requestMicrophone(deviceId: string | undefined): Promise<MediaStream> {
  const audio = { channelCount: 1, sampleRate: 16_000, sampleSize: 16 }
  if (!deviceId) return navigator.mediaDevices.getUserMedia({ audio, video: false })
  try {
    return await navigator.mediaDevices.getUserMedia({
      audio: { ...audio, deviceId: { exact: deviceId } },
      video: false,
    })
  } catch (error) {
    if (!isMissingDeviceError(error)) throw error
    console.warn('audioStreamManager: Preferred microphone unavailable. Falling back to system default.', error)
    clearPreferredMicrophoneDevice()
    return navigator.mediaDevices.getUserMedia({ audio: true, video: false })
  }
}

function closeUnused(stream: MediaStream, milliseconds: number, message: string): void {
  clearTimeout(idleTimer)
  idleTimer = setTimeout(() => {
    if (stream !== warmStream) return
    stopStreamTracks(stream)
    forgetWarmStream()
    console.log(`audioStreamManager: ${message}`)
  }, milliseconds)
}

function forgetWarmStream(): void {
  warmStream = undefined
  users = 0
  closesOnRelease = false
}
