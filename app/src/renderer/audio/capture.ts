/** Opens everything that uses the microphone during one recording, and releases it all together. */
import { readError } from '../../shared/errors'
import { wait } from '../../utils/wait'
import { startLevelAnalysis } from './audioContextAnalyzer'
import type { RecorderStartOptions } from './audioRecorder'
import { acquireMicrophoneStream, releaseMicrophoneStream } from './audioStreamManager'
import type { LevelMeter } from './levelMeter'
import { startLivePcmCapture } from './livePcmCapture'
import { type MediaRecording, startMediaRecording } from './mediaRecorderHandler'
import { createPcmFlowMonitor } from './pcmFlowMonitor'

/**
 * The longest wait for steady chunks. Running out of time is no failure: `openCapture` still
 * returns the capture, with `captureFlowConfirmed` set to false.
 */
const FLOW_WAIT_MS = 1500

/** The browser-backed implementations. Tests replace them. */
export const browserCapture = {
  acquireMicrophoneStream,
  releaseMicrophoneStream,
  startLevelAnalysis,
  startLivePcmCapture,
  startMediaRecording,
}

export interface Capture {
  media: MediaRecording
  /** Resolves after the live run's last chunk is delivered. */
  stopPcmCapture: () => Promise<void>
  /** `immediate` closes the microphone instead of keeping it warm. */
  close: (options?: { immediate?: boolean }) => Promise<void>
}

/** Resolves when audio is flowing. On failure it notifies the user, releases everything and returns undefined. */
export async function openCapture(
  options: RecorderStartOptions,
  meter: LevelMeter,
  browser = browserCapture,
): Promise<Capture | undefined> {
  const { startTapAt = Date.now(), platform = 'unknown' } = options
  const report = (name: string, payload: Record<string, unknown>) =>
    guarded('Failed to emit startup timing.', () => options.onTimingEvent?.(name, { startTapAt, platform, ...payload }))

  // Each variable is filled once its step succeeds, so `close` can run after a failure at any
  // point and releases just what was opened.
  let stream: MediaStream | undefined
  let level: { stop: () => Promise<void> } | undefined
  let stopTap: (() => Promise<void>) | undefined
  async function stopPcmCapture() {
    // The handle is taken and cleared before the wait, so calling `stopPcmCapture` and later
    // `close` stops the tap only once. A failed stop is logged rather than thrown, because it must
    // not keep `close` from finishing.
    const stop = stopTap
    stopTap = undefined
    await stop?.().catch((error) => console.warn('useAudioRecorder: Failed to stop live PCM capture:', error))
  }
  async function close({ immediate = false } = {}) {
    if (stream) browser.releaseMicrophoneStream(stream, { immediate })
    await Promise.all([stopPcmCapture(), level?.stop()])
  }

  try {
    let since = performance.now()
    const microphone = await browser.acquireMicrophoneStream()
    // Stored before the next steps, which can throw. Otherwise the `catch` block would have no
    // stream to release.
    stream = microphone.stream
    const { warmStream } = microphone
    report('GET_USER_MEDIA_RESOLVED', { streamAcquireMs: millisecondsSince(since), warmStream })

    since = performance.now()
    const analysis = await browser.startLevelAnalysis(stream, meter)
    level = analysis
    report('AUDIO_GRAPH_READY', { graphSetupMs: millisecondsSince(since), warmContext: analysis.warmContext })

    // The watcher must exist before the live capture starts, because chunks can arrive while that
    // start is still awaited. `atMs` and `startTapAt` are both `Date.now()` times, unlike the
    // durations here, which come from `performance.now()`.
    const flow = watchPcmFlow(options, (atMs) => report('FIRST_PCM_CHUNK', { firstChunkAfterTapMs: atMs - startTapAt }))
    if (options.onPcmChunk) {
      stopTap = await browser.startLivePcmCapture(stream, flow.onChunk, {
        targetSampleRate: options.liveSampleRate,
        onWorkletReady: (workletReadyMs) => report('WORKLET_READY', { workletReadyMs }),
      })
    }
    // The recorder is opened last, so a failure in an earlier step leaves none running. `close`
    // does not stop it; the caller does that through `media`.
    const media = browser.startMediaRecording(stream, options.onClipPiece)

    // Without a chunk callback there is no flow to wait for, so the capture counts as confirmed
    // after 0 ms.
    let captureFlowConfirmed = true
    let captureFlowWaitMs = 0
    if (options.onPcmChunk) {
      since = performance.now()
      // `flow.confirmed` can only resolve to true, so false means that the timeout won. If enough
      // chunks came while the capture was starting, the promise is already resolved and the wait
      // is close to 0 ms.
      captureFlowConfirmed = await Promise.race([flow.confirmed, wait(FLOW_WAIT_MS).then(() => false)])
      captureFlowWaitMs = millisecondsSince(since)
      report('CAPTURE_FLOW_READY', { captureFlowConfirmed, captureFlowWaitMs, ...flow.figures() })
    }

    // The system clock can be set back between the two readings, so the difference is kept from
    // going below 0.
    const tapToMicReadyMs = Math.max(0, Date.now() - startTapAt)
    const readiness = { captureFlowConfirmed, captureFlowWaitMs }
    report('MIC_READY', { tapToMicReadyMs, micReady: captureFlowConfirmed, ...readiness })
    // Without the guard, an exception in `onReady` would reach the `catch` below and tear down a
    // working capture.
    guarded('Microphone readiness callback failed.', () =>
      options.onReady?.({ tapToMicReadyMs, captureFlowConfirmed, warmStream }),
    )
    return { media, stopPcmCapture, close }
  } catch (error) {
    console.error('useAudioRecorder: Error starting recording:', error)
    const { name: errorName = 'Error' } = readError(error)
    // The browser rejects with `NotFoundError` when no matching microphone exists. Every other
    // failure, such as a denied permission, is reported as unavailable.
    window.desktopAPI.sendTranscriptionStatus(errorName === 'NotFoundError' ? 'mic-error' : 'mic-unavailable')
    report('MIC_START_FAILED', { errorName, micReady: false })
    // Called before the release, so the microphone can still be open while `onFailed` runs.
    guarded('Start failure callback failed.', () => options.onFailed?.())
    await close({ immediate: true })
    return undefined
  }
}

/** Forwards the chunks and reports when they arrive steadily. */
function watchPcmFlow({ onPcmChunk }: RecorderStartOptions, onFirstChunk: (at: number) => void) {
  const monitor = createPcmFlowMonitor({ requiredChunks: 2, minSpanMs: 0 })
  let latest: ReturnType<typeof monitor.observe> | undefined
  let confirm: (confirmed: true) => void
  // The executor runs synchronously, so `confirm` is set before `onChunk` can be called.
  const confirmed = new Promise<boolean>((resolve) => {
    confirm = resolve
  })
  return {
    confirmed,
    onChunk(chunk: ArrayBuffer) {
      // An unset `latest` also marks that no chunk has arrived yet, so this check must come before
      // the assignment.
      if (!latest) onFirstChunk(Date.now())
      latest = monitor.observe(performance.now())
      // Repeated calls do nothing, since a promise settles once.
      if (latest.confirmed) confirm(true)
      // Chunks are forwarded from the first one on, whether or not the flow is confirmed.
      onPcmChunk?.(chunk)
    },
    figures: () => ({
      stablePcmChunks: latest?.consecutiveChunks ?? 0,
      stablePcmSpanMs: Math.round(latest?.stableSpanMs ?? 0),
      maxPcmGapMs: Math.round(latest?.maxObservedGapMs ?? 0),
    }),
  }
}

const millisecondsSince = (time: number) => Math.round(performance.now() - time)

/** An exception in a callback must not end the recording. */
export function guarded(warning: string, callback: () => void): void {
  // Only synchronous exceptions are caught. The callback's result is not awaited.
  try {
    callback()
  } catch (error) {
    console.warn(`useAudioRecorder: ${warning}`, error)
  }
}
