/** The main window's recorder: a start opens the microphone, and a stop produces the clip. */
import { wait } from '../../utils/wait'
import { browserCapture, type Capture, guarded, openCapture } from './capture'
import { createLevelMeter, type LevelMeter, type SpeechActivity } from './levelMeter'

/** Recording continues this long after the stop, so that the last syllable is in the clip. */
const DEFAULT_TAIL_MS = 140
const LONGEST_WAIT_FOR_PREVIOUS_MS = 1000

export interface AudioRecorder {
  /**
   * Resolves when the microphone is ready or has failed to open; never rejects. Waits for a recording that is still stopping,
   * and does nothing while another one is running.
   */
  startRecording(options: RecorderStartOptions): Promise<void>
  /**
   * Keeps recording for the tail (140 ms by default) and resolves after the last PCM chunk is delivered. The clip goes to the
   * start's `onClip`. If the microphone is still opening, the stop waits for it.
   */
  stopRecording(options?: { liveCaptureTailMs?: number }): Promise<void>
  /** Ends the newest recording at once, even during its tail. A non-empty clip goes to `onCancelledBlob`, not to `onClip`. */
  cancelRecording(options?: { onCancelledBlob?: (audioBlob: Blob) => void }): void
  /** For the newest recording, even after it has ended. */
  getSignalStats(): RecorderSignalStats
  /** True if the newest recording has not reached the speech threshold so far. */
  isSilentRecording(): boolean
  /** True while a recording is opening, running or has not delivered its clip yet. */
  hasPendingCapture(): boolean
}

export interface RecorderStartOptions {
  /** Identifies the recording, and is passed back with its clip. */
  runId?: string
  /** Milliseconds since the epoch. */
  startTapAt?: number
  platform?: string
  onTimingEvent?: (name: string, payload: Record<string, unknown>) => void
  /** Receives the audio for a live run: 16-bit mono samples at `liveSampleRate`. */
  onPcmChunk?: (chunk: ArrayBuffer) => void
  liveSampleRate?: number
  /** Receives the clip's data every second while it is recorded. */
  onClipPiece?: (piece: Blob) => void
  /** Called while the level indicates speech, at most every 250 ms. */
  onLocalSpeechActivity?: (activity: SpeechActivity) => void
  onReady?: (info: MicReadyInfo) => void
  /** The microphone could not be opened. The user has already been notified. */
  onFailed?: () => void
  /** Called once for every recording that was stopped and not cancelled, always asynchronously after the stop request. */
  onClip?: (clip: RecordedClip) => void
}

export interface RecordedClip {
  runId: string | undefined
  /** Null if the microphone never opened or the recorder failed. Only a live run can then provide the text. */
  audioBlob: Blob | null
  /** False if the microphone never opened, in which case a live run got no audio either. */
  wasOpened: boolean
}

export interface MicReadyInfo {
  /** Whole milliseconds. */
  tapToMicReadyMs: number
  /** False when the PCM chunks did not arrive steadily in time. */
  captureFlowConfirmed: boolean
  /** The microphone was still open from an earlier recording or a prewarm. */
  warmStream: boolean
}

export interface RecorderSignalStats {
  /** The highest level, from 0 to 255. */
  peak: number
  speechMs: number
}

interface Recording {
  options: RecorderStartOptions
  meter: LevelMeter
  /** Resolves when the microphone is ready, or to undefined if it could not be opened. */
  capture: Promise<Capture | undefined>
  /** The stop or cancel in progress. Resolves once the clip is delivered and the microphone is released. */
  end?: Promise<void>
  cutTail?: () => void
  /** Set by a cancel. Receives the clip instead of `onClip`. */
  onCancelledBlob?: (audioBlob: Blob) => void
}

export function createAudioRecorder(browser = browserCapture): AudioRecorder {
  let newest: Recording | undefined
  /** Recordings that are opening, running or have not delivered their clip yet. */
  const pending = new Set<Recording>()

  function endRecording(recording: Recording, tailMs: number): Promise<void> {
    const lastSound = stopCapture(recording, tailMs)
    recording.end = lastSound.then(() => handOverClip(recording))
    return lastSound
  }

  async function handOverClip(recording: Recording) {
    const capture = await recording.capture
    const audioBlob = (await capture?.media.clip) ?? null
    const { options, onCancelledBlob } = recording
    pending.delete(recording)
    guarded('Clip callback failed.', () => {
      if (!onCancelledBlob) options.onClip?.({ runId: options.runId, audioBlob, wasOpened: Boolean(capture) })
      else if (audioBlob) onCancelledBlob(audioBlob)
    })
    await capture?.close({ immediate: !audioBlob })
  }

  return {
    async startRecording(options) {
      if (newest && !newest.end && pending.has(newest)) {
        console.warn('useAudioRecorder: MediaRecorder is already recording. Aborting.')
        return
      }
      const meter = createLevelMeter(window.desktopAPI.updateFrequency, options.onLocalSpeechActivity)
      const previousEnd = Promise.race([newest?.end, wait(LONGEST_WAIT_FOR_PREVIOUS_MS)])
      const capture = previousEnd.then(() => openCapture(options, meter, browser))
      const recording: Recording = { options, meter, capture }
      newest = recording
      pending.add(recording)

      const opened = await capture
      if (!opened) pending.delete(recording)
      void stopWithoutMicrophone(recording, opened)
    },
    async stopRecording({ liveCaptureTailMs = DEFAULT_TAIL_MS } = {}) {
      if (newest && !newest.end) await endRecording(newest, liveCaptureTailMs)
    },
    cancelRecording({ onCancelledBlob = () => {} } = {}) {
      if (!newest) return
      newest.onCancelledBlob = onCancelledBlob
      newest.cutTail?.()
      if (!newest.end) void endRecording(newest, 0)
    },
    getSignalStats: () => ({ peak: 0, speechMs: 0, ...newest?.meter.stats }),
    isSilentRecording: () => newest?.meter.isSilent() ?? true,
    hasPendingCapture: () => pending.size > 0,
  }
}

async function stopCapture(recording: Recording, tailMs: number): Promise<void> {
  const capture = await recording.capture
  if (!capture) return
  if (!recording.onCancelledBlob) {
    const cut = new Promise<void>((resolve) => {
      recording.cutTail = resolve
    })
    await Promise.race([wait(tailMs), cut])
  }
  capture.media.stop()
  await capture.stopPcmCapture()
}

/**
 * Requests a stop if the microphone could not be opened, or once it is unplugged. The user would otherwise keep talking in
 * vain, and the next press of the key would only end this recording.
 */
async function stopWithoutMicrophone(recording: Recording, capture: Capture | undefined): Promise<void> {
  await capture?.media.clip
  if (recording.end) return
  if (capture) {
    // The recorder also stops when the computer sleeps or the recorder itself fails.
    window.desktopAPI.sendTranscriptionStatus(capture.media.isUnplugged() ? 'mic-unavailable' : 'interrupted')
  }
  window.desktopAPI.setIsRecording(false, { triggerSource: capture ? 'microphone_lost' : 'microphone_failed' })
}
