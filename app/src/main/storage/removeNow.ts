import { rmSync } from 'node:fs'
import { retryWhileLocked } from './retryWhileLocked'

/** Removes files and folders. It tries all of them, then throws the first failure. */
export function removeNow(paths: string[]): void {
  const failures: unknown[] = []
  for (const path of paths) {
    const remove = () => rmSync(path, { recursive: true, force: true })
    try {
      // Waiting blocks the process, and a folder without write access would make it wait for every file.
      if (failures.length) remove()
      else retryWhileLocked(remove)
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length) throw failures[0]
}
