/** Turns what the main window reports of a dictation into the button's state and into at most one notice at a time. */
import { isCloudProviderMode } from '../../services/providers'
import { DEFAULT_REGENERATE_HOTKEY, getRegenerateHotkey } from '../../services/settings/hotkeySettings'
import type { ToastPayload } from '../../shared/toastPayload'
import type { TranscriptionStatusReport } from '../../shared/transcriptionStatus'
import { formatHotkeyLabel } from './formatHotkeyLabel'
import { isSlow, type MicrophoneStore, watch } from './microphoneState'
import { noticeFor, slowNotice } from './noticeTexts'
import { createTimer } from './timer'

/** A prompt takes longer than a dictation. */
const PATIENCE = {
  dictation: { slowAfterMs: 6000, givenUpAfterMs: 30_000 },
  prompt: { slowAfterMs: 12_000, givenUpAfterMs: 60_000 },
}
/** Somebody who cancels knows that nothing was said. */
const SILENCE_IS_KNOWN_MS = 2000

export function followTranscriptions(store: MicrophoneStore): void {
  const noticeEnd = createTimer()
  const slowWarning = createTimer()
  const givingUp = createTimer()
  let cancelledAt = Number.NEGATIVE_INFINITY
  let unrecognized: ToastPayload | undefined
  let retryHotkey = formatHotkeyLabel(DEFAULT_REGENERATE_HOTKEY)

  function show(notice?: ToastPayload, forMs?: number): void {
    noticeEnd.stop()
    store.set({ notice })
    if (notice && forMs) noticeEnd.start(forMs, show)
  }

  function endSlowWarning(): void {
    slowWarning.stop()
    if (isSlow(store.get())) show()
  }

  function beginProcessing({ slowAfterMs, givenUpAfterMs }: typeof PATIENCE.prompt, canBeSlow: boolean): void {
    show()
    store.set({ isProcessing: true, isSettling: false })
    givingUp.start(givenUpAfterMs, () => {
      console.log('Nothing more was heard of a dictation that was being processed')
      endSlowWarning()
      store.set({ isProcessing: false })
    })
    slowWarning.stop()
    if (canBeSlow) slowWarning.start(slowAfterMs, () => show(slowNotice(retryHotkey)))
  }

  function endProcessing(report: TranscriptionStatusReport): void {
    const [status] = report
    givingUp.stop()
    endSlowWarning()
    store.set({ isProcessing: false, isSettling: false })
    // What was said just before the end stays to be read.
    if (status === 'completed') return
    if (status === 'local-speech-recognized') {
      if (unrecognized && store.get().notice === unrecognized) show()
      return
    }
    const now = Date.now()
    if (status === 'cancelled' || status === 'cancelled-recoverable') cancelledAt = now
    const isAboutSilence = status === 'no-speech' || status === 'local-speech-unrecognized'
    if (isAboutSilence && now - cancelledAt < SILENCE_IS_KNOWN_MS) return

    const { notice, forMs } = noticeFor(report, retryHotkey) ?? {}
    if (status === 'local-speech-unrecognized') unrecognized = notice
    show(notice, forMs)
  }

  window.desktopAPI.onTranscriptionStatus((_event, ...report) => {
    // Only the word: its details hold what the user has selected.
    console.log('The dictation is', report[0])
    if (report[0] === 'prompt-applying') beginProcessing(PATIENCE.prompt, true)
    else if (report[0] !== 'transcribing') endProcessing(report)
    // A recording that has begun meanwhile is what the button shows.
    else if (!store.get().isRecording) {
      const isPrompt = report[1]?.recordingMode === 'prompt'
      beginProcessing(isPrompt ? PATIENCE.prompt : PATIENCE.dictation, isCloudProviderMode())
    }
  })
  // The notice that asked for a language has been answered.
  window.desktopAPI.onOpenLanguageMenu(() => show())
  watch(
    store,
    ({ isRecording }) => isRecording,
    (isRecording) => {
      if (isRecording) endSlowWarning()
      // The notices of a recording name the key that holds now.
      void getRegenerateHotkey().then((hotkey) => {
        retryHotkey = formatHotkeyLabel(hotkey)
      })
    },
  )
}
