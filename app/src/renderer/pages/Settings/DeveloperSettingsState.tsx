/*
 * Collects the developer switches, the online state and the long-chunk model's status into one
 * debug value, which React's developer tools show on the custom hook. The component exists to run
 * that hook, so mounting it starts the reads and adds nothing to the page.
 */
import { useDebugValue, useEffect, useState } from 'react'
import { isLocalItnEnabled } from '../../../local/localInverseTextNormalization'
import {
  getAssemblyAiEndpointingPreset,
  getAssemblyAiLiveCleanupPolicy,
  getAssemblyAiLiveSampleRate,
} from '../../../services/live/assemblyAiLiveSettings'
import { getAwsPartialResultsStability } from '../../../services/live/aws/awsTranscribeRun'
import { getLiveTranscriptionProvider } from '../../../services/live/liveProviderSettings'
import { getWhisperLiveKitGatewayToken } from '../../../services/live/whisperLiveKit/whisperLiveKitSettings'
import { getProviderMode, isCloudProviderMode } from '../../../services/providers'
import { getPreferredRegion } from '../../../services/settings/cloudSettings'
import { useIsOnline } from '../../hooks/useIsOnline'
import { useMainSetting } from '../../hooks/useSetting'

/** Draws nothing: it keeps the developer switches current for React's developer tools. */
export function DeveloperSettingsState() {
  useDeveloperValues()
  return null
}

function useDeveloperValues(): void {
  const [longChunk, setLongChunk] = useState({ enabled: false, state: 'not-installed' })
  useEffect(() => {
    // Outside Local mode the status is not asked for and the initial 'not-installed' stays. The
    // mode is checked once, on mount.
    if (getProviderMode() !== 'local') return
    window.desktopAPI.localAsr
      .devLongChunk('status')
      .then(setLongChunk, (error) => console.warn('[Dev] 1120 ms model status failed', error))
  }, [])
  useDebugValue({ ...useMainSetting(readDeveloperValues), isOnline: useIsOnline(), longChunk })
}

/**
 * The gateway token is reduced to whether there is one, so its text does not show up in the debug
 * value.
 */
const readDeveloperValues = async () => ({
  isCloudMode: isCloudProviderMode(),
  liveProvider: getLiveTranscriptionProvider(),
  cleanupPolicy: getAssemblyAiLiveCleanupPolicy(),
  endpointingPreset: getAssemblyAiEndpointingPreset(),
  sampleRate: getAssemblyAiLiveSampleRate(),
  awsStability: getAwsPartialResultsStability(),
  isLocalItnEnabled: isLocalItnEnabled(),
  hasGatewayToken: Boolean(await getWhisperLiveKitGatewayToken()),
  region: await getPreferredRegion(),
})
