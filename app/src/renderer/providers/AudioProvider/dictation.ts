/**
 * Assembles the dictation pipeline and connects it to the main process and the window's events. A recording passes through:
 *
 * 1. `recordingSession`, which starts and stops the recorder (`renderer/audio`) and the live transcription (`liveRun`).
 * 2. `hooks/useTranscriptionProcessor/transcriptionProcessor`, which takes the clip and runs one of `processDictation` (pasted),
 *    `processPrompt` (a question to Ask) or `processLocalQuestion` (a question to Ask in Local mode).
 */

import { logAnalyticsEvent } from '../../../services/analytics'
import { cleanupTranscriptWithSupabase, processLiveTranslateWithSupabase } from '../../../services/cloud/supabaseCloud'
import * as live from '../../../services/live/liveTranscriptionClient'
import { analyzeAudioContent } from '../../../services/ownKey/audioAnalysis'
import * as history from '../../../services/settings/historySettings'
import { transcribeAudio } from '../../../services/whisperClient'
import { on } from '../../../services/windowEvents'
import type { AudioRecorder } from '../../audio/audioRecorder'
import { prewarmMicrophoneStream } from '../../audio/audioStreamManager'
import { warmUpCleanupDecision } from '../../hooks/useTranscriptionProcessor/cleanupPlan'
import { createTranscriptionProcessor } from '../../hooks/useTranscriptionProcessor/transcriptionProcessor'
import { connectAsk } from './askRequests'
import { reportWhileBusy } from './busyReport'
import { createDictationStore } from './dictationState'
import { endInterruptedDictations } from './interruptedDictations'
import { connectLocalMode } from './localMode'
import { createRecordingSession } from './recordingSession'
import { createSessionHotkeys } from './sessionHotkeys'
import { handleSettingsUpdate } from './settingsUpdates'

export function createDictation(recorder: AudioRecorder) {
  const state = createDictationStore()
  const processor = createTranscriptionProcessor(
    {
      awaitLiveTranscriptionResult: live.awaitLiveTranscriptionResult,
      transcribeAudio,
      analyzeAudioContent,
      translateText: processLiveTranslateWithSupabase,
      cleanUpText: cleanupTranscriptWithSupabase,
      history,
      logAnalyticsEvent,
    },
    {
      endTranscribing: () => state.set({ isTranscribing: false }),
      showApiKeyDialog: () => state.set({ isApiKeyDialogOpen: true }),
    },
  )
  const session = createRecordingSession({ state, recorder, live, processor, history, logAnalyticsEvent })

  const hotkeys = createSessionHotkeys(session.takeCancelledClip)
  const isDictationBusy = () =>
    state.get().isRecording ||
    state.get().isTranscribing ||
    recorder.hasPendingCapture() ||
    session.isSavingClip() ||
    processor.hasActiveTranscription()

  return {
    state,
    isDictationBusy,

    /** Returns a function that stops listening. */
    listen() {
      const api = window.desktopAPI
      const subscriptions = [
        api.onToggleRecording((_event, isRecording, mode, payload) => session.handleToggle(isRecording, mode, payload)),
        api.onCancelRecording((_event, request) => session.handleCancel(request)),
        api.onPrewarmMicrophone(() => void prewarmMicrophoneStream()),
        api.onRegenerateLatestTranscript(() => void hotkeys.regenerateLatest()),
        api.onPasteLatestTranscript(hotkeys.pasteLatest),
        api.onAddToGlossary((_event, selection) => hotkeys.addToGlossary(selection)),
        // The notice about a missing key opens the settings too, and the dialog would cover them.
        api.onNavigateTo(() => state.set({ isApiKeyDialogOpen: false })),
        api.onSettingsUpdate((_event, key, value) => handleSettingsUpdate(key, value, logAnalyticsEvent)),
        on('provider-mode-changed', session.followProviderMode),
        on('history-entry-cancelled', processor.cancelEntry),
        on('storage-namespace-changed', () => endInterruptedDictations()),
        connectLocalMode(),
        ...connectAsk(),
        reportWhileBusy(state, isDictationBusy),
      ]
      void session.begin()
      requestIdleCallback(warmUpCleanupDecision)
      return () => {
        for (const unsubscribe of subscriptions) unsubscribe()
      }
    },
  }
}
