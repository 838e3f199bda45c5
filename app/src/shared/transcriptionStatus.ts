import type { FailureKind } from './failures'
import type { RecordingMode } from './recordingState'

/** The details that accompany a status. Other statuses have none. */
interface TranscriptionStatusDetails {
  /** `isOlder`, here and below: the hotkey for another try would take a newer recording than this one. */
  transcribing: { recordingMode: RecordingMode; isOlder?: boolean }
  /** `language` is a Local speech language or "auto"; `early` means that the recording is still running. */
  'local-speech-unrecognized': { language: string; early?: boolean }
  /** The timestamp of the history entry whose saved audio can be transcribed again. */
  'regenerate-needed': { kind: FailureKind; timestamp: number | null; isOlder?: boolean }
  /** A question to Ask failed. */
  'prompt-error': { kind: FailureKind }
  'glossary-added': { term: string }
  'glossary-duplicate': { term: string }
}

/**
 * The progress of a dictation, as the main window reports it to the other windows. The floating button shows work in
 * progress from "transcribing" or "prompt-applying" until another status about a dictation arrives.
 */
export type TranscriptionStatus = PlainTranscriptionStatus | keyof TranscriptionStatusDetails

export type PlainTranscriptionStatus =
  | 'prompt-applying'
  | 'completed'
  /** The dictation is still being processed, but its text will no longer be pasted. */
  | 'delayed'
  /** The text of an earlier dictation was kept in the history, because it came too late to paste. */
  | 'late-text'
  | 'no-speech'
  | 'local-speech-recognized'
  | 'local-pasted-without-rewrite'
  | 'local-pasted-rewrite-failed'
  | 'local-text-model-missing'
  | 'local-prompt-failed'
  | 'local-speech-model-missing'
  | 'error'
  /** macOS has not granted the Accessibility permission. */
  | 'paste-not-permitted'
  /** The user has withdrawn that permission. */
  | 'accessibility-withdrawn'
  /** The program in front runs as administrator. The text is on the clipboard. */
  | 'paste-by-hand'
  /** One of Vudedir's own windows was in front, with no text field to insert into. The text is in the history. */
  | 'no-field-in-front'
  | 'clipboard-too-long'
  | 'missing-api-key'
  | 'mic-error'
  /** The microphone could not be opened, or was unplugged while it recorded. */
  | 'mic-unavailable'
  | 'long-silence'
  | 'silence-auto-stop-warning'
  | 'silence-auto-stopped'
  | 'max-duration-auto-stopped'
  | 'turn-received'
  | 'cancelled'
  | 'cancelled-recoverable'
  | 'interrupted'
  | 'interrupted-recoverable'
  | 'restarting'
  /** The hotkeys for earlier dictations found none in the history. */
  | 'nothing-to-recover'
  | 'nothing-to-paste'
  | 'disk-full'
  | 'disk-full-retry'
  | 'glossary-no-selection'
  | 'glossary-too-long'
  | 'glossary-error'

/** A status together with its details: `['completed']` or `['glossary-added', { term }]`. */
export type TranscriptionStatusReport =
  | [status: PlainTranscriptionStatus]
  | {
      [Status in keyof TranscriptionStatusDetails]: [status: Status, details: TranscriptionStatusDetails[Status]]
    }[keyof TranscriptionStatusDetails]
