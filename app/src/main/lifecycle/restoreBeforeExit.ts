/**
 * Runs before a quit or restart: restores the volume and the clipboard, stops the model workers and the key hook, and stores the
 * histories.
 */
import { wait } from '../../utils/wait'
import { audioDucking } from '../audio/audioDucking'
import { returnClipboard } from '../insertion/borrowedClipboard'
import { unloadLocalAsr } from '../localAsr/localAsrService'
import { unloadLocalLlm } from '../localLlm/localLlmService'
import { histories } from '../settingsStore'
import { stopMacKeyHook } from '../triggers/keyHook'

/** The longest that this may delay the exit. */
const LONGEST_WAIT_MS = 1000

/** Returns undefined when there is nothing to wait for. */
export function restoreBeforeExit(): Promise<unknown> | undefined {
  const restoring = [
    audioDucking.restore(),
    returnClipboard(),
    unloadLocalAsr(),
    unloadLocalLlm(),
    stopMacKeyHook(),
  ].filter((job) => job !== undefined)
  histories.storeChanges()
  return restoring.length ? Promise.race([Promise.allSettled(restoring), wait(LONGEST_WAIT_MS)]) : undefined
}
