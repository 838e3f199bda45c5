import { resolveLiveTranscriptionProvider } from '../../../services/live/liveProviderResolver'
import { getActiveLiveTranscriptionProvider } from '../../../services/live/liveProviderSettings'
import { getProviderMode } from '../../../services/providers'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import type { RecordingMode, RecordingStatePayload } from '../../../shared/recordingState'

export type Recording = ReturnType<typeof describeRecording>

/** A recording as its start found the world. Its text is made by these facts, whatever changes meanwhile. */
export function describeRecording(mode: RecordingMode, payload: RecordingStatePayload) {
  const providerMode = getProviderMode()
  return {
    mode,
    runId: payload.runId ?? crypto.randomUUID(),
    /** The main process's name for the start; a start that it did not count has none. */
    triggerId: payload.runId,
    triggerSource: payload.triggerSource ?? 'unknown',
    /** Milliseconds since the epoch. */
    startTapAt: payload.startTapAt ?? Date.now(),
    startedAt: Date.now(),
    platform: payload.platform ?? 'unknown',
    /** What a spoken question is about. */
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
