import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { errorMessage } from '../app/src/shared/errors'
import { LOCAL_SETTINGS } from './buildSettings'
import { compileApplication, compileShell } from './compile'
import { repository, stop } from './install.mjs'
import { isRunning } from './isRunning'

const sources = ['app', 'shell', 'electron.vite.config.ts', 'package-lock.json'].map((name) => join(repository, name))
const NO_SOURCES = /^(build|testing)$|\.test\.tsx?$/
const folder = join(repository, 'app/build')
/** Contains the settings of the last build. Its modification time is when that build started. */
const lastBuild = join(folder, 'built')
const lock = join(folder, 'building')

/**
 * Builds the application and the shell, unless the last build has the same settings and is newer than every source
 * file. Concurrent runs share the folder, so `use` finishes before another run can build again.
 */
export async function build({ settings = LOCAL_SETTINGS, use = () => {} } = {}) {
  // Create both before the first build starts, or their creation would count as a source change.
  for (const built of [folder, join(repository, 'shell/build')]) mkdirSync(built, { recursive: true })
  await takeLock()
  try {
    const start = new Date()
    const stamp = JSON.stringify(settings)
    if (Math.max(...sources.map(newestChange)) >= changed(lastBuild) || readFileSync(lastBuild, 'utf8') !== stamp) {
      console.log('Building …')
      // An interrupted build matches neither the old nor the new settings.
      rmSync(lastBuild, { force: true })
      await compileApplication(settings, folder)
        .then(compileShell)
        .catch((error) => stop(errorMessage(error)))
      writeFileSync(lastBuild, stamp)
      utimesSync(lastBuild, start, start) // Files changed during the build are rebuilt next time.
    }
    use()
  } finally {
    rmSync(lock, { force: true })
  }
}

async function takeLock() {
  for (;;) {
    try {
      return writeFileSync(lock, String(process.pid), { flag: 'wx' })
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    }
    // The file is empty just before its owner writes it, and missing once the owner has finished.
    const owner = await readFile(lock, 'utf8').catch(() => '')
    if (owner && !isRunning(Number(owner))) rmSync(lock, { force: true })
    await wait(100)
  }
}

const changed = (path: string) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0

/** A folder counts as changed when a file was added or removed. */
function newestChange(path: string): number {
  const inside = statSync(path, { throwIfNoEntry: false })?.isDirectory()
    ? readdirSync(path).filter((name) => !NO_SOURCES.test(name))
    : []
  return Math.max(changed(path), ...inside.map((name) => newestChange(join(path, name))))
}
