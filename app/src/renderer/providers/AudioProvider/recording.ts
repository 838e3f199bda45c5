import { resolveLiveTranscriptionProvider } from '../../../services/live/liveProviderResolver'
import { getActiveLiveTranscriptionProvider } from '../../../services/live/liveProviderSettings'
import { getProviderMode } from '../../../services/providers'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import type { RecordingMode, RecordingStatePayload } from '../../../shared/recordingState'

export type Recording = ReturnType<typeof describeRecording>

/** The facts captured when a recording starts. Processing uses them even if the settings change meanwhile. */
export function describeRecording(mode: RecordingMode, payload: RecordingStatePayload) {
  const providerMode = getProviderMode()
  return {
    mode,
    runId: payload.runId ?? crypto.randomUUID(),
    /** The main process's id for the start, if it assigned one. */
    triggerId: payload.runId,
    triggerSource: payload.triggerSource ?? 'unknown',
    /** Milliseconds since the epoch. */
    startTapAt: payload.startTapAt ?? Date.now(),
    /** On the `performance.now` clock. */
    startedAt: performance.now(),
    platform: payload.platform ?? 'unknown',
    /** The selection that a spoken question refers to. */
    selectedText: payload.clipboardText ?? '',
    localActionId: payload.localActionId,
    providerMode,
    storageNamespace: getStorageNamespace(),
    liveProvider: resolveLiveTranscriptionProvider({
      providerMode,
      recordingMode: mode,
      getCloudLiveProvider: getActiveLiveTranscriptionProvider,
    }),
  }
}

export function sendTiming(recording: Recording, name: string, payload: Record<string, unknown> = {}): void {
  const { runId, liveProvider, platform, startTapAt } = recording
  window.desktopAPI.logLiveTiming(name, { runId, provider: liveProvider ?? 'batch', platform, startTapAt, ...payload })
}
