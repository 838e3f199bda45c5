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
    /** The run's own copy of what was built, in folders named as in the repository. */
    built: string
  }
}

/** Once for all journeys of a run. */
export default async function setup(project: TestProject) {
  install('test')
  await clearAbandonedDesks()
  await installSpeechModel()
  const { built, remove } = await prepareBuild()
  project.provide('built', built)
  return remove
}

/** A copy that no later build disturbs. Inside the repository, since the programs find their packages upwards from there. */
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
