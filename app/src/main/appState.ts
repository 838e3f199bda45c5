/**
 * Owns the recording state. Every trigger starts and stops recordings through this module, which then notifies the
 * windows.
 */
import type { WebContents } from 'electron'
import type { RecordingMode, RecordingOptions, RecordingStatePayload, TriggerSource } from '../shared/recordingState'
import type { PlainTranscriptionStatus } from '../shared/transcriptionStatus'
import { startAge } from '../utils/startAge'
import { emitMainAnalyticsEvent, setAnalyticsPage } from './diagnostics/mainAnalytics'
import { isQuitting } from './lifecycle/quitting'
import { sendToPage } from './messaging/channels'
import { createMainWindow, getWindow } from './windowManager'

/** Returns a status to refuse the start, or undefined to allow it. */
export type RecordingStartGuard = (start: { mode: RecordingMode }) => PlainTranscriptionStatus | undefined

export type RecordingStateListener = (state: {
  isRecording: boolean
  mode: RecordingMode
  localActionId: string | null
}) => void

/** Data from a recording's start, repeated in its stop message. */
interface Run {
  runId: string
  startTapAt: number
  triggerSource: TriggerSource
}

/** The analytics properties of a start attempt. If the start is accepted, `trigger_id` becomes the run id. */
interface StartAttempt {
  trigger_id: string
  trigger_source: TriggerSource
  recording_mode: RecordingMode
}

const IDLE = {
  isRecording: false,
  mode: 'transcription' as RecordingMode,
  /** The text that was selected when a prompt recording started. */
  selection: '',
  localActionId: null as string | null,
  run: null as Run | null,
}

/** The application's own stop in the middle of a sentence. The user may not have noticed that the recording is over. */
const OWN_STOP: TriggerSource = 'auto_max_duration'
const UNNOTICED_MS = 5000
/** Here the user sees whether a click starts a recording. */
const LABELLED_CONTROLS: TriggerSource[] = ['floating_button', 'ask_window', 'tray_menu']

let state = IDLE
/** The age of such a stop, until the next press or start, or until the user has noticed it. */
let ownStopAge: (() => number) | undefined
let isDictationBlocked = false
let mainPage: WebContents | undefined
let microphonePage: WebContents | undefined
/** From the main page's crash or end until it has loaded again. */
let isMainPageMissing = false
/** While a page changes the service mode, no recording may start. */
let serviceModeSwitchHolder: WebContents | undefined
let startGuard: RecordingStartGuard | undefined
const listeners = new Set<RecordingStateListener>()

export function getIsRecording(): boolean {
  console.log('appState: getIsRecording called, returning:', state.isRecording)
  return state.isRecording
}

export const getRecordingMode = (): RecordingMode => state.mode

export const getRecordingRunId = (): string | null => state.run?.runId ?? null

export function setRecordingStartGuard(guard: RecordingStartGuard | undefined): void {
  startGuard = guard
}

/**
 * The listener is called on every start and stop, after the windows are notified. Returns a function that removes it.
 */
export function addRecordingStateListener(listener: RecordingStateListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Starts or stops recording, and returns the resulting state. */
export function setIsRecording(value: boolean, options: RecordingOptions = {}): boolean {
  const triggerSource = normalizeTriggerSource(options.triggerSource)
  const mode = options.mode ?? (value ? 'transcription' : state.mode)
  const attempt = value && !state.isRecording ? reportStartAttempt(triggerSource, mode) : null
  if (attempt && !mayStart(attempt)) return false

  console.log(
    `appState: setIsRecording called with value: ${value} (mode: ${mode}). Current state: ${state.isRecording}`,
  )
  if (value) {
    ownStopAge = undefined
    const selection = mode === 'prompt' ? (options.clipboardText ?? state.selection) : ''
    const run = attempt ? beginRun(attempt) : state.run
    state = { isRecording: true, mode, selection, localActionId: options.localActionId ?? null, run }
  } else {
    if (state.isRecording && triggerSource === OWN_STOP) ownStopAge = startAge()
    // Keep the run until everyone is notified: the stop message includes it, and listeners read it.
    state = { ...state, isRecording: false, mode, selection: state.selection || options.clipboardText || '' }
  }
  console.log(`appState: isRecording set to: ${value}. Notifying windows.`)
  notifyWindowsOfRecordingState(value ? undefined : triggerSource)

  if (!state.isRecording) state = IDLE
  return state.isRecording
}

/** For actions that only make sense after the recording: the next press is meant to start one. */
export function noteStopWasNoticed(): void {
  ownStopAge = undefined
}

/**
 * Stops the running recording in its own mode, or starts one. Returns the resulting state. The first press right after a
 * recording reached the longest duration is meant to end it, so it starts nothing.
 */
export function toggleIsRecording(options: Pick<RecordingOptions, 'mode' | 'triggerSource'> = {}): boolean {
  const { mode = 'transcription', triggerSource = 'unknown' } = options
  if (isDictationBlocked) {
    console.warn('appState: Toggle recording blocked.')
    reportRefusedTrigger(triggerSource, mode, 'dictation-blocked')
    return false
  }
  const isTooLate =
    ownStopAge !== undefined && ownStopAge() < UNNOTICED_MS && !LABELLED_CONTROLS.includes(triggerSource)
  ownStopAge = undefined
  if (isTooLate) {
    console.log('appState: Toggle ignored: the recording that it was meant to end has just ended by itself.')
    return false
  }
  console.log('appState: toggleIsRecording called. Current state BEFORE toggle:', state.isRecording)
  setIsRecording(!state.isRecording, { mode: state.isRecording ? state.mode : mode, triggerSource })
  console.log(`appState: isRecording state AFTER toggle: ${state.isRecording}.`)
  return state.isRecording
}

/** Starts recording a question about the selected text. Does nothing while any recording is running. */
export function startPromptRecording(
  selection: string,
  options: Pick<RecordingOptions, 'triggerSource' | 'localActionId'> = {},
): boolean {
  const { triggerSource = 'context_action', localActionId } = options
  if (isDictationBlocked) {
    console.warn('appState: Prompt recording blocked.')
    reportRefusedTrigger(triggerSource, 'prompt', 'dictation-blocked')
    return false
  }
  if (state.isRecording) {
    console.warn(`appState: Prompt recording requested while a ${state.mode} recording is active. Ignoring request.`)
    return false
  }
  console.log('appState: Starting new prompt recording session.')
  return setIsRecording(true, { mode: 'prompt', clipboardText: selection, localActionId, triggerSource })
}

export function setDictationBlocked(blocked: boolean): void {
  isDictationBlocked = Boolean(blocked)
  console.log('appState: Dictation blocked set to', isDictationBlocked)
  if (isDictationBlocked && state.isRecording) {
    console.log('appState: Dictation blocked while recording. Stopping recording.')
    setIsRecording(false)
  }
}

/**
 * Returns whether the page may switch the service mode: only the main page, one switch at a time, never while
 * recording.
 */
export function beginServiceModeSwitch(page: WebContents): boolean {
  if (page !== mainPage || serviceModeSwitchHolder || state.isRecording) return false
  serviceModeSwitchHolder = page
  return true
}

export function endServiceModeSwitch(page: WebContents): void {
  if (serviceModeSwitchHolder === page) serviceModeSwitchHolder = undefined
}

export function setMicrophoneWindowPage(page: WebContents | undefined): void {
  microphonePage = page
}

export function setMainWindowPage(page: WebContents | undefined): void {
  setAnalyticsPage(page)
  if (page === mainPage) return
  serviceModeSwitchHolder = undefined
  mainPage = page
  isMainPageMissing = false
  if (!page) return
  const release = () => endServiceModeSwitch(page)
  page.on('did-finish-load', () => {
    release()
    if (page === mainPage) isMainPageMissing = false
  })
  page.on('destroyed', () => {
    release()
    if (page === mainPage) isMainPageMissing = true
  })
  page.on('render-process-gone', () => {
    release()
    if (page !== mainPage) return
    isMainPageMissing = true
    // Until the page is reloaded, nothing else would end this recording or receive analytics events.
    setAnalyticsPage(page)
    if (state.isRecording) setIsRecording(false, { triggerSource: 'page_crashed' })
  })
}

/** Only the main page can record. Its window can be missing on macOS, and after repeated crashes its page is not reloaded. */
export function bringBackMainPage(): void {
  if (!mainPage || mainPage.isDestroyed()) {
    createMainWindow()
    setMainWindowPage(getWindow('main')?.webContents)
    isMainPageMissing = true
  } else if (mainPage.isCrashed()) {
    mainPage.reload()
  }
}

function mayStart(attempt: StartAttempt): boolean {
  // Quitting for an update can take a minute, and would cut off a recording started in that time.
  if (isDictationBlocked || serviceModeSwitchHolder || isQuitting()) {
    console.warn('appState: Recording start requested but dictation is BLOCKED. Ignoring request.')
    reportRefusal(attempt, serviceModeSwitchHolder ? 'service-mode-switching' : 'dictation-blocked')
    return false
  }
  if (isMainPageMissing) bringBackMainPage()
  const refusal = isMainPageMissing ? 'restarting' : askStartGuard(attempt.recording_mode)
  if (!refusal) return true
  console.warn(`appState: Recording start refused: ${refusal}.`)
  reportRefusal(attempt, refusal)
  sendToPage(microphonePage, 'transcription-status', refusal)
  sendToPage(mainPage, 'transcription-status', refusal)
  return false
}

function askStartGuard(mode: RecordingMode): PlainTranscriptionStatus | undefined {
  try {
    return startGuard?.({ mode })
  } catch (error) {
    console.warn('appState: recording start guard failed; starting anyway.', (error as Error).message)
  }
}

function beginRun({ trigger_id: runId, trigger_source: triggerSource }: StartAttempt): Run {
  const startTapAt = Date.now()
  const timing = JSON.stringify({ runId, startTapAt, platform: process.platform })
  console.info(`[LIVE_TIMING] START_TAP_RECEIVED ${timing}`)
  return { runId, startTapAt, triggerSource }
}

function notifyWindowsOfRecordingState(stopSource?: TriggerSource): void {
  const { isRecording, mode, selection, localActionId, run } = state
  console.log(`appState: Notifying windows of recording state: ${isRecording} (mode: ${mode})`)
  const payload: RecordingStatePayload = {
    ...(mode === 'prompt' && { clipboardText: selection, localActionId }),
    ...(run && { ...run, platform: process.platform }),
    ...(stopSource && { stopSource }),
  }
  sendToPage(mainPage, 'toggle-recording', isRecording, mode, payload)
  sendToPage(microphonePage, 'toggle-recording', isRecording, mode, payload)
  for (const listener of listeners) {
    try {
      listener({ isRecording, mode, localActionId })
    } catch (error) {
      console.warn('appState: recording state listener failed', error)
    }
  }
}

/** Reports a trigger that was refused before it could start anything. */
export function reportRefusedTrigger(triggerSource: TriggerSource, mode: RecordingMode, reason: string): void {
  reportRefusal(reportStartAttempt(triggerSource, mode), reason)
}

function reportStartAttempt(triggerSource: TriggerSource, mode: RecordingMode): StartAttempt {
  const attempt = {
    trigger_id: `trigger-${Date.now()}-${Math.random().toString(16).slice(2)}`,
    trigger_source: triggerSource,
    recording_mode: mode,
  }
  emitMainAnalyticsEvent('recording_trigger_attempted', attempt)
  return attempt
}

function reportRefusal(attempt: StartAttempt, reason: string): void {
  emitMainAnalyticsEvent('recording_start_blocked', { ...attempt, reason })
}

function normalizeTriggerSource(source: unknown): TriggerSource {
  return (typeof source === 'string' && source.trim().slice(0, 64)) || 'unknown'
}
