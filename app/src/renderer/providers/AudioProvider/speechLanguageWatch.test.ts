/*
 * Drives the watch with a faked clock and a stub recorder, and collects each status it sends. The
 * language has to be saved before a watch starts, since it is read only once, at the start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { saveLocalSpeechLanguage } from '../../../services/settings/languageSettings'
import type { AudioRecorder } from '../../audio/audioRecorder'
import type { Recording } from './recording'
import { startSpeechLanguageWatch } from './speechLanguageWatch'

let statuses: unknown[]
beforeEach(() => {
  // Starting at zero lets the stub recorder return the current time as the length of speech.
  vi.useFakeTimers({ now: 0 })
  statuses = []
  openTestPage({ desktopAPI: { sendTranscriptionStatus: (...status: unknown[]) => statuses.push(status) } })
  saveLocalSpeechLanguage('de')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** The user speaks from the very start. */
const watch = (facts: Partial<Recording> = {}) =>
  startSpeechLanguageWatch(
    { liveProvider: 'local', mode: 'transcription', ...facts } as Recording,
    {
      getSignalStats: () => ({ peak: 100, speechMs: Date.now() }),
    } as AudioRecorder,
  )

test('warns once after three seconds of speech without text, and withdraws the warning when text comes', () => {
  const dictation = watch()
  // The polls after one and two seconds find too little speech, and the one at 3000 ms warns. It
  // also stops the polling, so five more seconds add no second warning.
  vi.advanceTimersByTime(2999)
  expect(statuses).toEqual([])
  vi.advanceTimersByTime(5000)
  dictation?.noteRecognizedText()
  expect(statuses).toEqual([
    ['local-speech-unrecognized', { language: 'de', early: true }],
    ['local-speech-recognized'],
  ])
})

test('does not warn after text, after the stop, for Ask, in Cloud mode or with automatic detection', () => {
  watch()?.noteRecognizedText()
  watch()?.end()
  watch({ mode: 'prompt' })
  watch({ liveProvider: 'soniox' })
  // Comes last because the watches above need a fixed language to get past this check.
  saveLocalSpeechLanguage('auto')
  watch()
  vi.advanceTimersByTime(10_000)
  expect(statuses).toEqual([])
})
