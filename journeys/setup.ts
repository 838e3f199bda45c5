import { cpSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { build } from '../scripts/build'
import { install, repository } from '../scripts/install.mjs'
import { isRunning } from '../scripts/isRunning'
import { installSpeechModel } from '../servers/recogniser/speechModel'
import { clearAbandonedDesks } from './desk'

declare module 'vitest' {
  interface ProvidedContext {
    /** This run's private copy of the build, with the same folder names as the repository. */
    built: string
  }
}

/** Runs once before all tests. */
export default async function setup(project: TestProject) {
  install('test')
  clearAbandonedDesks()
  await installSpeechModel()
  const { built, remove } = await prepareBuild()
  project.provide('built', built)
  return remove
}

/**
 * Copies the build so that later builds cannot affect it. The copy stays inside the repository to resolve node_modules.
 */
export async function prepareBuild() {
  const cache = join(repository, 'node_modules/.cache/built')
  mkdirSync(cache, { recursive: true })
  // A killed run leaves its copy behind.
  for (const run of readdirSync(cache)) if (!isRunning(Number(run))) rmSync(join(cache, run), { recursive: true })
  const built = join(cache, String(process.pid))
  const copy = () => {
    for (const part of ['app/package.json', 'app/assets', 'app/build', 'shell/electron', 'shell/build']) {
      cpSync(join(repository, part), join(built, part), { recursive: true })
    }
  }
  await build({ use: copy })
  return { built, remove: () => rmSync(built, { recursive: true, force: true }) }
}
