/**
 * Every way between a page and the main process, declared once: its arguments, its answer and the windows that may use it.
 * The bridge script, the handlers and the pages take their types from these tables.
 */
import type { MainAnalyticsEvent, RecordingMode, RecordingOptions, RecordingStatePayload } from './recordingState'

export type WindowName = 'main' | 'microphone' | 'promptDropdown' | 'promptSubmenu' | 'tooltip' | 'ask'

// biome-ignore lint/suspicious/noExplicitAny: any signature may stand here; `unknown` arguments would accept none.
type Signature = (...args: any[]) => unknown

interface Channel<Call extends Signature> {
  /** The windows that may use the channel; without any, every window of the application. */
  windows: readonly WindowName[]
  /** Never present: it carries the signature for the compiler. */
  call?: Call
}

const from = <Call extends Signature>(...windows: WindowName[]): Channel<Call> => ({ windows })

/** A page asks and waits for the answer without blocking. */
export const requests = {
  'begin-service-mode-switch': from<() => boolean>(),
  'get-is-recording': from<() => boolean>(),
  'toggle-is-recording': from<(options?: RecordingOptions) => boolean>(),
  'drain-main-analytics-events': from<() => MainAnalyticsEvent[]>(),
}

/** A page tells, and nothing comes back. */
export const messages = {
  'set-is-recording': from<(value: boolean, options?: RecordingOptions) => void>(),
}

/** A page stands still until the answer is there: only for values that it needs before it can draw. */
export const syncRequests = {
  'local-mode:get-startup-active': from<() => boolean>(),
}

/** What the main process sends to a page. */
export interface WindowMessages {
  'toggle-recording': [isRecording: boolean, mode: RecordingMode, payload: RecordingStatePayload]
}

export type Requests = typeof requests
export type Messages = typeof messages
export type SyncRequests = typeof syncRequests
export type CallOf<Entry> = Entry extends Channel<infer Call> ? Call : never
