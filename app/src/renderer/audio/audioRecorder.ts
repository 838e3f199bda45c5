/** The one recorder of the main window: a start opens the microphone, a stop ends with the recording's clip. */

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
  onLocalSpeechActivity?: (activity: { detectedAt: number; source: 'local-analyser' }) => void
  onReady?: (info: MicReadyInfo) => void
  /** The microphone could not be opened. The user has been told. */
  onFailed?: () => void
  /**
   * Called once for every recording that was stopped and not cancelled, always after its stop was asked for and never
   * within that call. Clips of earlier recordings come first.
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
