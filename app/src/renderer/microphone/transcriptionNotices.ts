/** Turns the main window's transcription statuses into the button's state and at most one notice at a time. */
import i18next from 'i18next'
import { isCloudProviderMode } from '../../services/providers'
import {
  DEFAULT_PASTE_LATEST_HOTKEY,
  DEFAULT_REGENERATE_HOTKEY,
  getWorkingHotkey,
} from '../../services/settings/hotkeySettings'
import type { ToastPayload } from '../../shared/toastPayload'
import type { TranscriptionStatus, TranscriptionStatusReport } from '../../shared/transcriptionStatus'
import { hotkeyText } from '../i18n/hotkeyText'
import { isSlow, type MicrophoneStore, watch } from './microphoneState'
import { noticeFor, slowNotice } from './noticeTexts'
import { createTimer } from './timer'

/** A prompt takes longer than a dictation. */
const SLOW_AFTER_MS = { dictation: 6000, prompt: 12_000 }
const RECHECK_MS = 1000
/** The main window reports the end of all processing, unless it crashes. */
const LONGEST_PROCESSING_MS = 600_000
/** "No speech" notices are suppressed for this long after a cancel. */
const NO_SPEECH_SUPPRESSION_MS = 2000
/** They are not about the dictation that the button may be showing. */
const ABOUT_OTHERS: TranscriptionStatus[] = [
  'late-text',
  'nothing-to-recover',
  'nothing-to-paste',
  'accessibility-withdrawn',
  'glossary-added',
  'glossary-duplicate',
  'glossary-no-selection',
  'glossary-too-long',
  'glossary-error',
]
/** Their notices explain why a recording stopped by itself, so its processing leaves them on the screen. */
const STOP_REASONS: TranscriptionStatus[] = [
  'silence-auto-stopped',
  'max-duration-auto-stopped',
  'mic-error',
  'mic-unavailable',
  'interrupted',
]

export function followTranscriptions(store: MicrophoneStore): void {
  const noticeEnd = createTimer()
  const slowWarning = createTimer()
  const safetyTimer = createTimer()
  let cancelledAt = Number.NEGATIVE_INFINITY
  let unrecognized: ToastPayload | undefined
  let stopReason: ToastPayload | undefined
  let retryHotkey = hotkeyText(DEFAULT_REGENERATE_HOTKEY)
  let pasteHotkey = hotkeyText(DEFAULT_PASTE_LATEST_HOTKEY)
  let isOlder = false

  function readHotkeys(): void {
    void getWorkingHotkey('regenerateHotkey').then((hotkey) => {
      retryHotkey = hotkeyText(hotkey) || i18next.t('promptDropdown:microphoneToasts.retryInHistory')
    })
    void getWorkingHotkey('pasteLatestHotkey').then((hotkey) => {
      pasteHotkey = hotkeyText(hotkey)
    })
  }

  function show(notice?: ToastPayload, forMs?: number): void {
    noticeEnd.stop()
    store.set({ notice })
    if (notice && forMs) noticeEnd.start(forMs, show)
  }

  const isStopReasonShown = () => stopReason !== undefined && store.get().notice === stopReason

  function endSlowWarning(): void {
    slowWarning.stop()
    if (isSlow(store.get())) show()
  }

  function beginProcessing(slowAfterMs: number, canBeSlow: boolean): void {
    if (!isStopReasonShown()) show()
    store.set({ isProcessing: true, isSettling: false })
    safetyTimer.start(LONGEST_PROCESSING_MS, () => {
      console.log('Timed out waiting for the status of a dictation')
      endSlowWarning()
      store.set({ isProcessing: false })
    })
    slowWarning.stop()
    if (canBeSlow) slowWarning.start(slowAfterMs, warnOfSlowness)
  }

  /** Waits for the end of a notice that explains a stop. */
  function warnOfSlowness(): void {
    if (isStopReasonShown()) slowWarning.start(RECHECK_MS, warnOfSlowness)
    else show(slowNotice(retryHotkey, isOlder))
  }

  function showNoticeFor(report: TranscriptionStatusReport) {
    const { notice, forMs } = noticeFor(report, retryHotkey, pasteHotkey) ?? {}
    show(notice, forMs)
    return notice
  }

  function endProcessing(report: TranscriptionStatusReport): void {
    const [status] = report
    safetyTimer.stop()
    endSlowWarning()
    isOlder = false
    store.set({ isProcessing: false, isSettling: false })
    // A notice sent just before completion stays visible.
    if (status === 'completed') return
    if (status === 'local-speech-recognized') {
      if (unrecognized && store.get().notice === unrecognized) show()
      return
    }
    const now = performance.now()
    if (status === 'cancelled' || status === 'cancelled-recoverable') cancelledAt = now
    const isAboutSilence = status === 'no-speech' || status === 'local-speech-unrecognized'
    if (isAboutSilence && (isStopReasonShown() || now - cancelledAt < NO_SPEECH_SUPPRESSION_MS)) return

    const notice = showNoticeFor(report)
    if (status === 'local-speech-unrecognized') unrecognized = notice
    if (STOP_REASONS.includes(status)) stopReason = notice
  }

  window.desktopAPI.onTranscriptionStatus((_event, ...report) => {
    // Log only the status: its details can contain the user's selected text.
    console.log('Transcription status:', report[0])
    if (ABOUT_OTHERS.includes(report[0])) showNoticeFor(report)
    else if (report[0] === 'prompt-applying') beginProcessing(SLOW_AFTER_MS.prompt, true)
    else if (report[0] !== 'transcribing') endProcessing(report)
    // Ignore the status if a new recording has already started.
    else if (!store.get().isRecording) {
      const isPrompt = report[1]?.recordingMode === 'prompt'
      isOlder = report[1]?.isOlder ?? false
      beginProcessing(isPrompt ? SLOW_AFTER_MS.prompt : SLOW_AFTER_MS.dictation, isCloudProviderMode())
    }
  })
  // Opening the language menu resolves the notice that asked for a language.
  window.desktopAPI.onOpenLanguageMenu(() => show())
  watch(
    store,
    ({ isRecording }) => isRecording,
    (isRecording) => {
      if (isRecording) {
        endSlowWarning()
        if (isStopReasonShown()) show()
        stopReason = undefined
      }
      // The user may have changed the language of their names.
      readHotkeys()
    },
  )
  window.desktopAPI.onHotkeyChanged(readHotkeys)
}
