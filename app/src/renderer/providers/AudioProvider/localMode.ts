/** Connects Local mode to the services, which do not import it, and keeps the main process informed of the service mode. */
import { localLiveClient } from '../../../local/localLiveClient'
import { regenerateRecordingLocally } from '../../../local/localRegeneration'
import { liveProviders } from '../../../services/live/liveTranscriptionClient'
import { getProviderMode } from '../../../services/providers'
import { getLocalAsrGlossaryTerms } from '../../../services/settings/glossarySettings'
import { setOnDeviceRegenerator } from '../../../services/transcriptRegenerator/transcribeAgain'
import { on } from '../../../services/windowEvents'
import { errorMessage } from '../../../shared/errors'

/** Returns a function that stops following the service mode. */
export function connectLocalMode(): () => void {
  liveProviders.local = localLiveClient
  setOnDeviceRegenerator(regenerateRecordingLocally)
  applyServiceMode()
  return on('provider-mode-changed', applyServiceMode)
}

/** Switches the network lock, and loads the recogniser ahead of the first dictation or frees its memory. */
function applyServiceMode(): void {
  const { localMode, localAsr } = window.desktopAPI
  const isLocal = getProviderMode() === 'local'
  localMode.setActive(isLocal).catch((error) => console.error('[LOCAL] failed to update the network lock', error))
  if (!isLocal) {
    localAsr.unload().catch(() => {})
    return
  }
  localAsr
    .preload(undefined, getLocalAsrGlossaryTerms())
    .catch((error) => console.warn('[LOCAL] model preload skipped', { message: errorMessage(error) }))
}
