import type { LiveProviderId } from '../../shared/liveTranscription'
import type { RecordingMode } from '../../shared/recordingState'
import type { ProviderMode } from '../providers'

/** The live provider for a recording, or null if it is transcribed in batch after it ends. */
export function resolveLiveTranscriptionProvider({
  providerMode,
  recordingMode,
  getCloudLiveProvider,
}: {
  providerMode: ProviderMode
  /** May be omitted once the recording has stopped. */
  recordingMode?: RecordingMode
  getCloudLiveProvider: () => LiveProviderId | null
}): LiveProviderId | null {
  if (providerMode === 'local') return 'local'
  return providerMode === 'cloud' && recordingMode !== 'prompt' ? getCloudLiveProvider() : null
}
