import { errorCode } from '../../shared/errors'

const ATTEMPTS = 20
const PAUSE_MS = 25

/**
 * On Windows, a virus scanner or backup program can briefly lock a file. Blocks for at most half a second. Elsewhere a
 * refusal is final.
 */
export function retryWhileLocked<Result>(useFile: () => Result): Result {
  for (let attempt = 1; ; attempt++) {
    try {
      return useFile()
    } catch (error) {
      const mayBeLocked = process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(errorCode(error) ?? '')
      if (!mayBeLocked || attempt === ATTEMPTS) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  }
}
