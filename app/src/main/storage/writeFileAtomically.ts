import { readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import { errorCode } from '../../shared/errors'
import { retryWhileLocked } from './retryWhileLocked'

const temporaryFileOf = (file: string) => `${file}.${process.pid}.tmp`

/** Writes a temporary file and renames it, so that a crash or a full disk leaves the old content intact. */
export function writeFileAtomically(file: string, content: string | Uint8Array): void {
  const temporary = temporaryFileOf(file)
  try {
    writeFileSync(temporary, content, { flush: true })
    retryWhileLocked(() => renameSync(temporary, file))
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

/**
 * For a JSON file whose old values must not come back, such as the account after a sign-out. Where the disk is full, a text that is no
 * longer than the old one is written over it, which needs no space. Blanks fill up the rest.
 */
export function writeFileOrOverwrite(file: string, content: string): void {
  try {
    writeFileAtomically(file, content)
  } catch (error) {
    const bytes = Buffer.alloc(statSync(file, { throwIfNoEntry: false })?.size ?? 0, ' ')
    if (Buffer.byteLength(content) > bytes.length) throw error
    bytes.write(content)
    writeFileSync(file, bytes, { flag: 'r+', flush: true })
  }
}

/** The same for a file that takes long to write: `write` fills the temporary file. */
export async function replaceFile(file: string, write: (temporary: string) => Promise<void>): Promise<void> {
  const temporary = temporaryFileOf(file)
  try {
    await write(temporary)
    retryWhileLocked(() => renameSync(temporary, file))
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {})
    throw error
  }
}

/** Removes temporary files left by a process that died during a write. Never throws. */
export function removeUnfinishedWrites(file: string): void {
  const { dir, base } = path.parse(file)
  try {
    for (const name of readdirSync(dir)) {
      const [, target, pid] = /^(.*)\.(\d+)\.tmp$/.exec(name) ?? []
      // A second instance must not delete a file that the running one is still writing.
      if (target === base && !isRunning(Number(pid))) rmSync(path.join(dir, name), { force: true })
    }
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') console.warn(`Cannot remove the temporary files of ${file}.`, error)
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}
