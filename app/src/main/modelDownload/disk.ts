import { statfsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { errorCode } from '../../shared/errors'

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
