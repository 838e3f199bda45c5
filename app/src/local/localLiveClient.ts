/** The live provider of Local mode. A stopped run finishes while the next one is being spoken; nothing falls back to the cloud. */
import type { LiveProviderClient } from '../shared/liveTranscription'
import { preloadLocalPrompt } from './localPromptPipeline'
import { LocalRun } from './localRun'

export const localLiveClient: LiveProviderClient = (options) => {
  if (options.recordingMode !== 'prompt') void preloadLocalPrompt()
  return new LocalRun(options)
}
