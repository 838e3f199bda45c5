/** Before the process ends, on a quit or a restart: volume and clipboard are restored, and the model workers have exited. */
import { wait } from '../../utils/wait'
import { audioDucking } from '../audio/audioDucking'
import { returnClipboard } from '../insertion/borrowedClipboard'
import { unloadLocalAsr } from '../localAsr/localAsrService'
import { unloadLocalLlm } from '../localLlm/localLlmService'

/** Nothing may hold up the end of the process for longer. */
const LONGEST_WAIT_MS = 1000

/** Answers nothing when all is back already. */
export function restoreBeforeExit(): Promise<unknown> | undefined {
  const restoring = [audioDucking.restore(), returnClipboard(), unloadLocalAsr(), unloadLocalLlm()].filter(
    (job) => job !== undefined,
  )
  return restoring.length ? Promise.race([Promise.allSettled(restoring), wait(LONGEST_WAIT_MS)]) : undefined
}
