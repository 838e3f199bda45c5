import { errorCode } from '../../shared/errors'

const ATTEMPTS = 20
const PAUSE_MS = 25

/** On Windows a virus scanner or a backup program locks a file for a moment. Blocks for half a second at most. */
export function retryWhileLocked<Result>(useFile: () => Result): Result {
  for (let attempt = 1; ; attempt++) {
    try {
      return useFile()
    } catch (error) {
      if (attempt === ATTEMPTS || !['EPERM', 'EACCES', 'EBUSY'].includes(errorCode(error) ?? '')) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  }
}
