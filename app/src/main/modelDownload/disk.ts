import { statfsSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { errorCode } from '../../shared/errors'
import { wait } from '../../utils/wait'
import { isLocked } from '../storage/retryWhileLocked'

export const isDiskFull = (error: unknown): boolean => ['ENOSPC', 'EDQUOT'].includes(errorCode(error) ?? '')

/** The bytes available to this user on the folder's volume, or null when that cannot be read. */
export function freeDiskBytes(folder: string): number | null {
  try {
    const { bavail, bsize } = statfsSync(folder)
    return bavail * bsize
  } catch {
    return null
  }
}

/** Retries, because on Windows a virus scanner holds new files open for a moment. */
export const removeFolder = (folder: string) => rm(folder, { recursive: true, force: true, maxRetries: 5 })

const MOVE_ATTEMPTS = 40
const MOVE_PAUSE_MS = 250

/** For a file or folder that was just written. A virus scanner can take some seconds to read a large model. */
export async function moveIntoPlace(from: string, to: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await rename(from, to)
    } catch (error) {
      if (attempt === MOVE_ATTEMPTS || !isLocked(error)) throw error
      await wait(MOVE_PAUSE_MS)
    }
  }
}
