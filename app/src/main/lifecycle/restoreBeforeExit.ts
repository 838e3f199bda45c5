/** What the application has taken from the user for a moment, volume and clipboard, is back before its process ends. */
import { wait } from '../../utils/wait'
import { audioDucking } from '../audio/audioDucking'
import { returnClipboard } from '../insertion/borrowedClipboard'

/** Nothing may hold up the end of the process for longer. */
const LONGEST_WAIT_MS = 1000

/** Answers nothing when all is back already. */
export function restoreBeforeExit(): Promise<unknown> | undefined {
  const restoring = [audioDucking.restore(), returnClipboard()].filter((job) => job !== undefined)
  return restoring.length ? Promise.race([Promise.allSettled(restoring), wait(LONGEST_WAIT_MS)]) : undefined
}
