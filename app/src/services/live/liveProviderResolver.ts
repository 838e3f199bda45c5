import type { LiveProviderId } from '../../shared/liveTranscription'
import type { RecordingMode } from '../../shared/recordingState'
import type { ProviderMode } from '../providers'

/** Who transcribes a recording while it runs; null when it is transcribed after its end. */
export function resolveLiveTranscriptionProvider({
  providerMode,
  recordingMode,
  getCloudLiveProvider,
}: {
  providerMode: ProviderMode
  /** A stopped recording needs none. */
  recordingMode?: RecordingMode
  getCloudLiveProvider: () => LiveProviderId | null
}): LiveProviderId | null {
  if (providerMode === 'local') return 'local'
  return providerMode === 'cloud' && recordingMode !== 'prompt' ? getCloudLiveProvider() : null
}
