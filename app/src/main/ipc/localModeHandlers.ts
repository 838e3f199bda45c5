/*
 * Switches Local mode on and off and keeps the rest of the application in step with it. The
 * network lock holds the state: its previous and new values decide whether anything has to be
 * closed or unloaded. The same state, read at each recording start, decides whether a missing
 * speech model blocks the recording.
 */
import type { AskMode } from '../../shared/ask'
import { setRecordingStartGuard } from '../appState'
import { unloadLocalAsr } from '../localAsr/localAsrService'
import { requireModel } from '../localAsr/localModelCatalog'
import { getModelStatus } from '../localAsr/localModelStore'
import { dismissLocalActions } from '../localLlm/localActionsController'
import { unloadLocalLlm } from '../localLlm/localLlmService'
import {
  getLocalNetworkLockStats,
  isLocalNetworkLockEnabled,
  setLocalNetworkLockEnabled,
} from '../localMode/localNetworkLock'
import { answer } from '../messaging/channels'
import { hideAskWindow, sendToAskWindow } from '../windowManager/askWindowHandler'

export function setupLocalModeHandlers(): void {
  answer('local-mode:get-network-stats', getLocalNetworkLockStats)
  answer('local-mode:set-active', (_event, isActive) => {
    // Read before the lock is set, because only a real change may close the Ask window or unload
    // models. A repeated request just returns the statistics.
    const wasActive = isLocalNetworkLockEnabled()
    setLocalNetworkLockEnabled(Boolean(isActive))
    if (wasActive && !isActive) leaveLocalMode()
    if (isActive && !wasActive) switchAskWindow('local-actions')
    return getLocalNetworkLockStats()
  })

  // Refused before the microphone opens, so that the user does not dictate for nothing.
  setRecordingStartGuard(() => {
    const isMissing = isLocalNetworkLockEnabled() && getModelStatus(requireModel()).state !== 'installed'
    return isMissing ? 'local-speech-model-missing' : undefined
  })
}

/**
 * Neither unload is awaited, so the page gets its answer while the workers are still shutting
 * down.
 */
function leaveLocalMode(): void {
  dismissLocalActions()
  void unloadLocalLlm()
  void unloadLocalAsr()
  switchAskWindow('cloud')
}

/** A conversation cannot be continued in the other mode. */
function switchAskWindow(mode: AskMode): void {
  hideAskWindow()
  sendToAskWindow('ask:mode', mode)
}
