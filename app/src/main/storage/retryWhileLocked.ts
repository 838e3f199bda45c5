import { errorCode } from '../../shared/errors'

const ATTEMPTS = 20
const PAUSE_MS = 25

/** On Windows, a virus scanner or backup program can briefly lock a file. Elsewhere a refusal is final. */
export const isLocked = (error: unknown): boolean =>
  process.platform === 'win32' && ['EPERM', 'EACCES', 'EBUSY'].includes(errorCode(error) ?? '')

/** Blocks for at most half a second. */
export function retryWhileLocked<Result>(useFile: () => Result): Result {
  for (let attempt = 1; ; attempt++) {
    try {
      return useFile()
    } catch (error) {
      if (attempt === ATTEMPTS || !isLocked(error)) throw error
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)
    }
  }
}
