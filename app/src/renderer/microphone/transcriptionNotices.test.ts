/*
 * Checks how followTranscriptions turns a sequence of status reports into the store's processing
 * flag and its single notice. Each test sends statuses through the test bridge, moves a fake clock
 * and reads the store. State carries over between reports within a test (the last cancel, the
 * current stop reason, whether the recording is an older one), so the order of the reports is part
 * of what is tested. The setup builds a new page and store for each test, which keeps that state
 * from leaking into the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import type { TranscriptionStatusReport } from '../../shared/transcriptionStatus'
import { createMicrophoneStore, type MicrophoneStore } from './microphoneState'
import { followTranscriptions } from './transcriptionNotices'

let page: ReturnType<typeof openButtonPage>
let store: MicrophoneStore
/**
 * The empty object stands in for the event argument, which the handler ignores before it collects
 * the rest as the report.
 */
const report = (...status: TranscriptionStatusReport) => page.send('onTranscriptionStatus', {}, ...status)
const message = () => store.get().notice?.message
/**
 * The async variant also lets promises settle, which the hotkey reads need; pass(0) does just that
 * without moving the clock.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(async () => {
  vi.useFakeTimers()
  // This one answer serves both the retry and the paste hotkey, so the expected texts below name
  // the same keys for either.
  page = openButtonPage({ getHotkey: 'Control+Shift+KeyR' })
  store = createMicrophoneStore()
  followTranscriptions(store)
  await pass(0)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// The columns are the report, the expected text, how long it stays and the label of its button, if
// it has one.
it.each<[report: TranscriptionStatusReport, message: string | undefined, forMs: number, buttonLabel?: string]>([
  [['no-speech'], 'No speech detected.', 8000, 'Mic settings'],
  [['paste-not-permitted'], 'macOS does not let Vudedir paste yet. Your text is in History.', 12_000, 'Open settings'],
  [
    ['paste-by-hand'],
    "This program runs as administrator, so Vudedir can't paste. Press Ctrl+V to insert your text.",
    12_000,
  ],
  [
    ['no-field-in-front'],
    'Vudedir itself was in front. Your text is in History. Press Ctrl+Shift+R where you want to paste it.',
    12_000,
  ],
  [['missing-api-key'], 'Add your API key to start.', 8000, 'Open settings'],
  [['cancelled-recoverable'], 'Cancelled. Press Ctrl+Shift+R to recover.', 4000],
  [
    ['regenerate-needed', { kind: 'other', timestamp: 1 }],
    'Transcript not generated. Press Ctrl+Shift+R to retry.',
    7000,
  ],
  [
    ['regenerate-needed', { kind: 'keyRejected', timestamp: 1 }],
    'Your API key was rejected. The recording is in History.',
    10_000,
    'Open settings',
  ],
  [
    ['regenerate-needed', { kind: 'offline', timestamp: 1, isOlder: true }],
    'No internet connection. Press “Regenerate transcript” in History to retry.',
    7000,
  ],
  [
    ['prompt-error', { kind: 'signedOut' }],
    "You're signed out of Vudedir Cloud. Your question is in History.",
    10_000,
    'Sign in',
  ],
  [['prompt-error', { kind: 'recordingMissing' }], 'The recording is no longer available.', 7000],
  [['glossary-added', { term: 'Vudedir' }], '"Vudedir" added to glossary.', 3200],
  [['glossary-added', { term: '' }], '"Term" added to glossary.', 3200],
  [['local-speech-unrecognized', { language: 'de' }], 'Please speak German.', 10_000, 'Speech language'],
  [
    ['local-speech-unrecognized', { language: 'auto' }],
    "Couldn't recognize the language. Choose your speech language.",
    10_000,
    'Speech language',
  ],
])('after %j it briefly shows: %s', async (status, text, forMs, buttonLabel) => {
  report(...status)
  expect([message(), store.get().notice?.button?.label]).toEqual([text, buttonLabel])
  // Both sides of the limit are checked: a notice of 8000 ms is still there at 7999 and gone at
  // 8000.
  await pass(forMs - 1)
  expect(message()).toBe(text)
  await pass(1)
  expect(message()).toBeUndefined()
})

it('names no hotkey that does not work', async () => {
  page.answers.getHotkeyRefusal = 'unavailable'
  // The hotkey texts are cached, so the changed answer counts only after this event has triggered
  // a new read and its promises have settled.
  page.send('onHotkeyChanged')
  await pass(0)
  report('cancelled-recoverable')
  expect(message()).toBe('Cancelled. Press “Regenerate transcript” in History to recover.')
  // The retry text falls back to the History button, but the paste hotkey has no substitute, so
  // its whole sentence is left out.
  report('no-field-in-front')
  expect(message()).toBe('Vudedir itself was in front. Your text is in History.')
})

it('does not name the hotkey while an older recording is slow, because it takes the newest', async () => {
  report('transcribing', { recordingMode: 'transcription', isOlder: true })
  // A prompt status does not touch the older-recording flag, so the flag set by the transcribing
  // status still shapes this warning. It also restarts the slow timer, which is why 12 seconds are
  // counted from here.
  report('prompt-applying')
  await pass(12_000)
  expect(message()).toMatch(/then press “Regenerate transcript” in History/)
  // Any status that ends processing clears the older-recording flag, so the next warning may name
  // the hotkey again.
  report('completed')
  report('prompt-applying')
  await pass(12_000)
  expect(message()).toMatch(/then press Ctrl\+Shift\+R/)
})

// The last column is the delay before the warning, or null where none may come: a local
// transcription is never called slow, while applying a prompt is in either mode.
it.each<[mode: string, report: TranscriptionStatusReport, slowAfter: number | null]>([
  ['cloud', ['transcribing', { recordingMode: 'transcription' }], 6000],
  ['cloud', ['transcribing', { recordingMode: 'prompt' }], 12_000],
  ['local', ['transcribing', { recordingMode: 'transcription' }], null],
  ['local', ['prompt-applying'], 12_000],
])('in %s mode %j shows processing until it ends, and warns when it is slow', async (mode, status, slowAfter) => {
  // The mode is looked up when the transcribing status arrives, so it has to be stored before the
  // report.
  window.localStorage.setItem('vudedir-device-provider-mode', mode)
  report(...status)
  // Without a warning the test waits 300 seconds, well below the 600 seconds after which
  // processing is ended anyway.
  await pass((slowAfter ?? 300_000) - 1)
  expect([store.get().isProcessing, message()]).toEqual([true, undefined])
  await pass(1)
  if (slowAfter) {
    expect(store.get().notice).toMatchObject({
      cancelOnDismiss: true,
      message: expect.stringContaining('Ctrl+Shift+R'),
    })
  }
  expect(store.get().isProcessing).toBe(true)
  // Completion normally leaves a notice alone, but the slow warning is withdrawn because it
  // describes processing that is now over.
  report('completed')
  expect([store.get().isProcessing, message()]).toEqual([false, undefined])
})

it('ends a processing state whose end was never reported', async () => {
  report('transcribing', { recordingMode: 'transcription' })
  await pass(600_000)
  expect(store.get().isProcessing).toBe(false)
})

// These statuses concern something other than the dictation in progress, so they replace the
// notice without ending processing or stopping its timers.
it.each([
  ['late-text', "Your text came too late to paste. It's in History."],
  ['nothing-to-paste', 'There is no text to paste yet.'],
  ['accessibility-withdrawn', 'macOS no longer lets Vudedir paste text or notice double taps.'],
  ['glossary-too-long', 'Copied text is too long — select a smaller portion.'],
] as const)('shows the notice of "%s" while another dictation is being processed', (status, text) => {
  report('transcribing', { recordingMode: 'transcription' })
  report(status)
  expect([store.get().isProcessing, message()]).toEqual([true, text])
})

it('ignores a late "transcribing" status during the next recording', () => {
  store.set({ isRecording: true })
  report('transcribing', { recordingMode: 'transcription' })
  expect(store.get().isProcessing).toBe(false)
})

it('shows no "no speech" notice right after a cancel', async () => {
  report('cancelled')
  await pass(1500)
  report('no-speech')
  expect(message()).toBeUndefined()
  // This brings the time since the cancel to exactly 2000 ms. Suppression needs strictly less than
  // that, so the next report is shown, while the one at 1500 ms was dropped.
  await pass(500)
  report('no-speech')
  expect(message()).toBe('No speech detected.')
})

it('keeps a notice sent just before completion, and withdraws only one that no longer applies', () => {
  report('no-speech')
  report('completed')
  // Recognized speech withdraws a notice only if it is the very object that the unrecognized
  // status put up, so the silence notice survives here and the language notice below does not.
  report('local-speech-recognized')
  expect(message()).toBe('No speech detected.')
  report('local-speech-unrecognized', { language: 'de' })
  report('local-speech-recognized')
  expect(message()).toBeUndefined()
})

it.each([
  ['silence-auto-stopped', 'Recording stopped after 2 minutes without speech.', 8000],
  ['max-duration-auto-stopped', 'Recording stopped: it reached the limit of 9:45 minutes.', 15_000],
  ['mic-error', 'Microphone not found.', 8000],
  ['mic-unavailable', 'The microphone cannot be used.', 8000],
] as const)('keeps the notice of "%s" while the recording that it ended is processed', async (status, text, forMs) => {
  store.set({ isRecording: true })
  report(status)
  // The recording has to be over first, since a transcribing status is ignored while one is
  // running. Only a start clears the stop reason, so this change keeps the notice.
  store.set({ isRecording: false })
  report('transcribing', { recordingMode: 'transcription' })
  // While a stop reason is on the screen, a report of silence is dropped instead of replacing the
  // explanation.
  report('no-speech')
  report('completed')
  await pass(forMs - 1)
  expect(message()).toBe(text)
  await pass(1)
  expect(message()).toBeUndefined()
})

it('warns of slow processing only after the notice of an automatic stop', async () => {
  window.localStorage.setItem('vudedir-device-provider-mode', 'cloud')
  report('max-duration-auto-stopped')
  report('transcribing', { recordingMode: 'transcription' })
  await pass(14_999)
  expect(message()).toContain('Recording stopped')
  // The slow timer first fires at 6000 ms, finds the stop notice and then looks again every
  // second. The notice ends at 15,000 ms, so by 16,000 ms a recheck has found the screen free.
  await pass(1001)
  expect(message()).toContain('Taking longer than usual')
})

it('ends the notice of an automatic stop when the next recording starts', () => {
  report('mic-error')
  store.set({ isRecording: true })
  expect(message()).toBeUndefined()
})

it('names the hotkey that is set when the recording starts', async () => {
  page.answers.getHotkey = 'Control+Y'
  store.set({ isRecording: true })
  // No hotkey event is sent here: the start of the recording alone triggers the new read, which
  // has to settle before the report.
  await pass(0)
  report('cancelled-recoverable')
  expect(message()).toBe('Cancelled. Press Ctrl+Y to recover.')
})
