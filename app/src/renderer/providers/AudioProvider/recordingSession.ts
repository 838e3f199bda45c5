/**
 * Handles a recording from its start until its clip is passed to the processor. The main process owns the recording state: the
 * session only requests stops and reacts to its events.
 */
import { consumeLocalCommandDiscard } from '../../../local/localCommandCapture'
import { reportContextStatus } from '../../../services/ask/askSession'
import { shouldPreventDictation } from '../../../services/dictationGuard'
import { getProviderMode } from '../../../services/providers'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { raise } from '../../../services/windowEvents'
import type { ProcessingSnapshot } from '../../../shared/processingSnapshot'
import type { RecordingMode, RecordingStatePayload, TriggerSource } from '../../../shared/recordingState'
import type { AudioRecorder, RecordedClip } from '../../audio/audioRecorder'
import { readMicLatencySamples, recordMicLatencySample } from '../../audio/micLatencySamples'
import { decideEarlyStartCue, handleMicReady, UNREADY_LATENCY_MS } from '../../audio/micReadiness'
import { type CueName, getCueAudio, playCue, stopCuesExcept } from '../../audio/recordingCues'
import type { TranscriptionServices } from '../../hooks/useTranscriptionProcessor/dictationRun'
import { submitLocalVoice } from '../../hooks/useTranscriptionProcessor/processLocalQuestion'
import type { TranscriptionProcessor } from '../../hooks/useTranscriptionProcessor/transcriptionProcessor'
import { type CancelledClip, keepCancelledRecording } from './cancelledRecording'
import type { DictationStore } from './dictationState'
import { endInterruptedDictations } from './interruptedDictations'
import { type LiveRun, type LiveTranscription, startLiveRun } from './liveRun'
import { describeRecording, type Recording, sendTiming } from './recording'
import { buildRecordingDiagnostics } from './recordingDiagnostics'
import { recoverSafetyCopy, startSafetyCopy } from './safetyCopy'

/**
 * Live sessions and uploads to the cloud last at most 600 s. The rest is left for the end of the recording and for the
 * transcript to finish. A notice names this limit.
 */
const MAX_RECORDING_MS = 585_000
/** An identical toggle within this time is a duplicate. */
const REPEATED_TOGGLE_MS = 300
/** Only controls that show the processing may cancel it. A hotkey could do so by accident. */
const UI_CANCEL_SOURCES: TriggerSource[] = ['microphone-ui', 'tooltip-dismiss']

declare global {
  interface Window {
    /** While set, an own-key dictation may start without an API key. */
    isVudedirOnboardingActive?: boolean
  }
}

interface Collaborators extends Pick<TranscriptionServices, 'history' | 'logAnalyticsEvent'> {
  state: DictationStore
  recorder: AudioRecorder
  live: LiveTranscription
  processor: TranscriptionProcessor
}

interface RecordingInSession extends Recording {
  liveRun?: LiveRun
  safetyCopy?: ReturnType<typeof startSafetyCopy>
  isCancelled?: boolean
  /** The service mode was changed while this was being recorded. */
  hasLostMode?: boolean
  /** Set at the stop. */
  diagnostics?: ProcessingSnapshot
  isSilent?: boolean
}

export function createRecordingSession(collaborators: Collaborators) {
  const { state, recorder, live, processor, history, logAnalyticsEvent } = collaborators
  /** Kept after it ends, until the next recording starts. */
  let newest: RecordingInSession | undefined
  let cancelledClip: CancelledClip | undefined
  let clipsBeingSaved = 0
  let maxDurationTimer: ReturnType<typeof setTimeout> | undefined
  let lastToggle = { isRecording: false, mode: 'transcription' as RecordingMode, at: Number.NEGATIVE_INFINITY }

  const track = (event: string, properties: Record<string, unknown>) =>
    logAnalyticsEvent(event, { source: 'desktop', ...properties })

  function handleToggle(isRecording: boolean, mode: RecordingMode, payload: RecordingStatePayload = {}): void {
    console.log('AudioProvider: Received toggle-recording event from main:', isRecording, 'mode:', mode)
    const at = performance.now()
    if (lastToggle.isRecording === isRecording && lastToggle.mode === mode && at - lastToggle.at < REPEATED_TOGGLE_MS) {
      console.log('[AA-LIVE renderer] duplicate toggle ignored', { state: isRecording, mode })
      return
    }
    lastToggle = { isRecording, mode, at }
    raise('vudedir:toggle-recording', { isRecording, mode })

    if (state.get().isRecording !== isRecording) {
      if (isRecording) start(describeRecording(mode, payload))
      else stop(payload.stopSource)
    } else if (isRecording) {
      console.warn('[AUDIO_SESSION] Ignoring start while a recorder is already active', { requestedMode: mode })
    }
  }

  function start(recording: RecordingInSession): void {
    const { mode, runId, triggerId, triggerSource, liveProvider } = recording
    if (mode === 'transcription' && !window.isVudedirOnboardingActive && shouldPreventDictation()) {
      refuseWithoutKey(recording)
      return
    }
    newest = recording
    cancelledClip = undefined
    processor.expectRecording(runId)
    state.set({ isRecording: true, isTranscribing: false })
    sendTiming(recording, 'RENDERER_START_RECEIVED')

    stopCuesExcept()
    const earlyCueAfterTapMs = playEarlyStartCue(recording)
    // The live run connects while the microphone opens.
    if (liveProvider) recording.liveRun = startLiveRun(recording, liveProvider, live, recorder)
    if (mode === 'prompt') sendTiming(recording, 'CONTEXT_CAPTURE_STARTED')
    startCapture(recording, earlyCueAfterTapMs)

    maxDurationTimer = setTimeout(() => {
      console.warn('AudioProvider: Maximum recording duration reached. Stopping automatically.')
      window.desktopAPI.sendTranscriptionStatus('max-duration-auto-stopped')
      window.desktopAPI.setIsRecording(false, { triggerSource: 'auto_max_duration' })
    }, MAX_RECORDING_MS)
    track('recording_started', { recording_mode: mode, trigger_source: triggerSource, trigger_id: triggerId })
  }

  function refuseWithoutKey({ mode, triggerId, triggerSource }: Recording): void {
    track('byok_missing_key_blocked', { source: 'audio_provider', mode })
    track('recording_start_blocked', {
      source: 'audio_provider',
      trigger_id: triggerId,
      trigger_source: triggerSource,
      recording_mode: mode,
      reason: 'missing-api-key',
    })
    state.set({ isApiKeyDialogOpen: true })
    window.desktopAPI.setIsRecording(false)
    window.desktopAPI.sendTranscriptionStatus('missing-api-key')
  }

  /** On a fast machine the microphone is open before the cue has ended. */
  function playEarlyStartCue(recording: Recording): number | undefined {
    const { early, medianMs, worstMs } = decideEarlyStartCue(readMicLatencySamples())
    if (!early) return undefined
    const startCueAfterTapMs = Date.now() - recording.startTapAt
    sendTiming(recording, 'START_CUE_REQUESTED', {
      startCueAfterTapMs,
      startCueEarly: true,
      earlyCueMedianMs: medianMs,
      earlyCueWorstMs: worstMs,
    })
    playCue('start')
    return startCueAfterTapMs
  }

  function startCapture(recording: RecordingInSession, earlyCueAfterTapMs?: number): void {
    const { runId, startTapAt, platform, liveRun } = recording
    const onTimingEvent = (name: string, payload: Record<string, unknown>) => sendTiming(recording, name, payload)
    const isCurrent = () => state.get().isRecording && newest === recording
    recording.safetyCopy = startSafetyCopy(recording, recorder)
    void recorder.startRecording({
      runId,
      startTapAt,
      platform,
      onTimingEvent,
      onReady: (info) => handleMicReady(info, { startTapAt, earlyCueAfterTapMs, isCurrent, onTimingEvent }),
      onFailed: () => recordMicLatencySample(UNREADY_LATENCY_MS),
      onClipPiece: recording.safetyCopy?.add,
      onClip: (clip) => handOver(recording, clip),
      ...liveRun?.recorderOptions,
    })
  }

  function stop(stopSource?: TriggerSource): void {
    clearTimeout(maxDurationTimer)
    state.set({ isRecording: false })
    const recording = newest
    if (!recording) return
    void endDucking(recording.isCancelled ? 'cancel' : 'stop')

    const { mode, startedAt, liveRun } = recording
    if (mode === 'prompt') sendTiming(recording, 'CONTEXT_CAPTURE_STOP_REQUESTED', { stopTapAt: Date.now() })
    const signal = recorder.getSignalStats()
    recording.diagnostics = buildRecordingDiagnostics({ startedAt, stoppedAt: performance.now(), stopSource, signal })
    recording.isSilent = recorder.isSilentRecording()
    if (recording.isCancelled) {
      endCancelled(recording)
      return
    }
    void (liveRun ? liveRun.stop() : recorder.stopRecording())
    state.set({ isTranscribing: true })
    // For a very quiet clip, the button shows processing only after the speech check has passed.
    if (liveRun || !recording.isSilent)
      window.desktopAPI.sendTranscriptionStatus('transcribing', { recordingMode: mode })
  }

  /** Restores the system volume first, so that the cue is not ducked. */
  async function endDucking(cue: CueName): Promise<void> {
    await window.desktopAPI.setAudioDucking(false).catch(() => {})
    // If the next recording has already started, it would pick up the cue.
    if (!state.get().isRecording) playCue(cue)
  }

  function handOver(recording: RecordingInSession, { audioBlob, wasOpened }: RecordedClip): void {
    const { runId, mode, liveProvider, providerMode, storageNamespace, localActionId, diagnostics } = recording
    if (wasOpened && storageNamespace === getStorageNamespace() && !recording.hasLostMode) {
      const stored = new Promise<void>((onStored) => {
        const processing = processor.process({
          runId,
          mode,
          liveProvider,
          serviceMode: providerMode,
          storageNamespace,
          snapshot: { liveRunId: runId, localActionId, recordingProviderMode: providerMode, ...diagnostics },
          selectedText: recording.selectedText,
          audioBlob,
          onStored,
        })
        // Without speech, nothing is stored.
        void processing.finally(onStored)
      })
      recording.safetyCopy?.end(stored)
      return
    }
    recording.liveRun?.cancel()
    // After an account or mode change the clip is not sent anywhere, but it is kept in the original account's history.
    if (audioBlob) keepClip(audioBlob, recording)
    endAskWait(recording)
    if (recording !== newest) return
    state.set({ isTranscribing: false })
    const isRecoverable = cancelledClip && storageNamespace === getStorageNamespace()
    window.desktopAPI.sendTranscriptionStatus(isRecoverable ? 'cancelled-recoverable' : 'completed')
  }

  function handleCancel(request: { source: TriggerSource; localActionId?: string }): void {
    const recording = state.get().isRecording ? newest : undefined
    const capture = { ...recording, isLocal: getProviderMode() === 'local' }
    if (!consumeLocalCommandDiscard(request, capture, discardLocalQuestion)) cancel(request.source)
  }

  /** Ask in Local mode no longer needs its question. This is not a user cancel, and the stop that follows is a no-op. */
  function discardLocalQuestion(): void {
    clearTimeout(maxDurationTimer)
    newest?.liveRun?.cancel()
    recorder.cancelRecording()
    state.set({ isRecording: false, isTranscribing: false })
    stopCuesExcept()
    window.desktopAPI.setAudioDucking(false).catch(() => {})
    window.desktopAPI.sendTranscriptionStatus('completed')
  }

  /** Cancels the newest recording or its processing. Earlier dictations continue. */
  function cancel(source: TriggerSource = 'unknown'): void {
    const { isRecording, isTranscribing } = state.get()
    console.log('AudioProvider: cancel-recording event received.', { isRecording, isTranscribing, source })
    const recording = newest
    if (!recording || recording.isCancelled || !(isRecording || isTranscribing)) return
    if (!isRecording && !UI_CANCEL_SOURCES.includes(source)) {
      console.log('AudioProvider: ignoring non-UI cancel while transcription is already in progress', { source })
      return
    }
    recording.isCancelled = true
    raise('vudedir:recording-cancelled', { wasRecording: isRecording, source })
    state.set({ isTranscribing: false })
    recording.liveRun?.cancel()
    if (isRecording) {
      // The main process responds with a stop, which drops the capture.
      window.desktopAPI.setIsRecording(false, { triggerSource: 'user_cancel' })
      return
    }
    processor.cancel(recording.runId)
    dropCapture(recording)
    window.desktopAPI.sendTranscriptionStatus(recording.localActionId ? 'cancelled' : 'cancelled-recoverable')
  }

  function endCancelled(recording: RecordingInSession): void {
    dropCapture(recording)
    window.desktopAPI.sendTranscriptionStatus(isWorthKeeping(recording) ? 'cancelled-recoverable' : 'cancelled')
    track('recording_cancelled', { recording_mode: recording.mode, ...recording.diagnostics })
  }

  /** Has no effect on a clip that the processor already has. */
  function dropCapture(recording: RecordingInSession): void {
    recorder.cancelRecording({ onCancelledBlob: (audioBlob) => keepClip(audioBlob, recording) })
    endAskWait(recording)
  }

  /** Stores a recording that is not being transcribed, so that it can be recovered later. */
  function keepClip(audioBlob: Blob, recording: RecordingInSession): void {
    if (!isWorthKeeping(recording)) return
    clipsBeingSaved++
    const entry = keepCancelledRecording(audioBlob, recording, history).finally(() => clipsBeingSaved--)
    recording.safetyCopy?.end(entry)
    if (recording === newest && recording.mode === 'transcription') cancelledClip = { audioBlob, entry }
  }

  /** Returns the clip once, and only to the account that recorded it. After that the hotkey regenerates the newest entry. */
  function takeCancelledClip(): CancelledClip | undefined {
    const clip = cancelledClip
    cancelledClip = undefined
    return newest?.storageNamespace === getStorageNamespace() ? clip : undefined
  }

  /**
   * A recording cannot continue in another service mode: its live run ends, and its clip is kept like a cancelled one. If it
   * has already been stopped, its processing goes on.
   */
  function followProviderMode(): void {
    if (!newest || !state.get().isRecording || newest.providerMode === getProviderMode()) return
    console.warn('[AUDIO_SESSION] The service mode has changed during a recording', newest.providerMode)
    newest.hasLostMode = true
    newest.liveRun?.cancel()
    newest.liveRun = undefined
  }

  /** Called when the page has loaded. A recording that started earlier is capturing nothing, so it is stopped. */
  async function begin(): Promise<void> {
    for (const cue of ['start', 'stop', 'cancel'] as const) getCueAudio(cue)
    window.desktopAPI.setAudioDucking(false).catch(() => {})
    const isRecording = await window.desktopAPI.getIsRecording()
    if (isRecording && !newest) window.desktopAPI.setIsRecording(false, { triggerSource: 'page_loaded' })
    // The Ask window may be waiting for a question that was lost in a reload. It ignores "idle" while listening, so the stop
    // goes first.
    if (!newest) reportContextStatus({ phase: 'idle' })
    endInterruptedDictations(await recoverSafetyCopy(history))
  }

  const isSavingClip = () => clipsBeingSaved > 0

  return { begin, handleToggle, handleCancel, takeCancelledClip, followProviderMode, isSavingClip }
}

/** A question to Local Ask is never stored. */
const isWorthKeeping = ({ isSilent, localActionId }: RecordingInSession) => !isSilent && !localActionId

/** After a spoken question stops, the Ask window waits for its transcript. This tells it that none is coming. */
function endAskWait({ mode, localActionId }: Recording): void {
  if (localActionId) submitLocalVoice({ voiceId: localActionId, cancelled: true })
  else if (mode === 'prompt') reportContextStatus({ phase: 'idle' })
}
