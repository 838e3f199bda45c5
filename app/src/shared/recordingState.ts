import type { ProviderMode } from './providerMode'

/** "transcription" is dictation into the focused application, "prompt" a spoken question about selected text. */
export type RecordingMode = 'transcription' | 'prompt'

/** Names what started or stopped a recording, at most 64 characters. */
export type TriggerSource = string

export interface RecordingOptions {
  mode?: RecordingMode
  triggerSource?: TriggerSource
  clipboardText?: string
  localActionId?: string | null
}

/** Sent to the windows with every start and stop of a recording. */
export interface RecordingStatePayload {
  /** The selection captured for a prompt recording. */
  clipboardText?: string
  /** The voice question of Ask in Local mode that the recording belongs to. */
  localActionId?: string | null
  runId?: string
  /** Milliseconds since the epoch. */
  startTapAt?: number
  platform?: NodeJS.Platform
  triggerSource?: TriggerSource
  /** Present in stop messages only. */
  stopSource?: TriggerSource
}

/** The dictation that a recording belongs to. */
export interface RecordingOrigin {
  runId: string
  storageNamespace: string
  providerMode: ProviderMode
}

/** A dictation that a crash or a power cut ended. */
export interface UnfinishedRecording {
  origin: RecordingOrigin
  audio: Uint8Array<ArrayBuffer>
}

export interface MainAnalyticsEvent {
  event: string
  props: Record<string, unknown>
}
