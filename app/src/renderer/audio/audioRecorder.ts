/** The one recorder of the main window: a start opens the microphone, a stop ends with the recording's clip. */
import { wait } from '../../utils/wait'
import { browserCapture, type Capture, guarded, openCapture } from './capture'
import { createLevelMeter, type LevelMeter, type SpeechActivity } from './levelMeter'

/** Still recorded after the stop, so that the last syllable is in the clip. */
const DEFAULT_TAIL_MS = 140
const LONGEST_WAIT_FOR_PREVIOUS_MS = 1000

export interface AudioRecorder {
  /**
   * Settles when the microphone is ready or could not be opened; never rejects. A recording that is still stopping ends
   * first. While another one records, nothing happens.
   */
  startRecording(options: RecorderStartOptions): Promise<void>
  /**
   * Records on for the tail (140 ms unless given), then settles: the last PCM chunk has been handed over. The clip comes
   * through `onClip` of the start. A stop while the microphone is still opening waits for it.
   */
  stopRecording(options?: { liveCaptureTailMs?: number }): Promise<void>
  /** Ends the newest recording at once, also in the tail of its stop. Its clip goes to `onCancelledBlob` only, if it holds any data. */
  cancelRecording(options?: { onCancelledBlob?: (audioBlob: Blob) => void }): void
  /** Of the newest recording, also after its end. */
  getSignalStats(): RecorderSignalStats
  /** Whether no speech was loud enough to be heard in the newest recording so far. */
  isSilentRecording(): boolean
  /** Whether a recording opens, runs or has not handed over its clip yet. */
  hasPendingCapture(): boolean
}

export interface RecorderStartOptions {
  /** The recording's id; its clip carries it. */
  runId?: string
  /** Milliseconds since the epoch. */
  startTapAt?: number
  platform?: string
  onTimingEvent?: (name: string, payload: Record<string, unknown>) => void
  /** Receives the microphone's sound for a live run: 16-bit mono samples at `liveSampleRate`. */
  onPcmChunk?: (chunk: ArrayBuffer) => void
  liveSampleRate?: number
  /** The level shows a voice; at most every 250 ms. */
  onLocalSpeechActivity?: (activity: SpeechActivity) => void
  onReady?: (info: MicReadyInfo) => void
  /** The microphone could not be opened. The user has been told. */
  onFailed?: () => void
  /**
   * Called once for every recording that was stopped and not cancelled, always after its stop was asked for and never
   * within that call.
   */
  onClip?: (clip: RecordedClip) => void
}

export interface RecordedClip {
  runId: string | undefined
  /** None when the microphone never opened or the recorder failed: then only a live run can know what was said. */
  audioBlob: Blob | null
  /** False when the microphone never opened, so that a live run heard nothing either. */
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
  /** Settles when the microphone is ready; nothing when it could not be opened. */
  capture: Promise<Capture | undefined>
  /** The running stop or cancel: settles when the clip was handed over and the microphone given back. */
  end?: Promise<void>
  cutTail?: () => void
  /** Set by a cancel: it gets the clip in place of `onClip`. */
  onCancelledBlob?: (audioBlob: Blob) => void
}

export function createAudioRecorder(browser = browserCapture): AudioRecorder {
  let newest: Recording | undefined
  /** Those that open, run or still have to hand over their clip. */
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
      if (opened) void stopWhenLost(recording, opened)
      else pending.delete(recording)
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

/** An unplugged microphone ends the clip, and the user must not go on speaking to nothing. */
async function stopWhenLost(recording: Recording, capture: Capture): Promise<void> {
  await capture.media.clip
  if (!recording.end) window.desktopAPI.setIsRecording(false, { triggerSource: 'microphone_lost' })
}
