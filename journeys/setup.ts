import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { build } from '../scripts/build'
import { install, repository } from '../scripts/install.mjs'
import { installSpeechModel } from '../servers/recogniser/speechModel'

declare module 'vitest' {
  interface ProvidedContext {
    /** The run's own copy of what was built, in folders named as in the repository. */
    built: string
  }
}

/** Once for all journeys of a run. */
export default async function setup(project: TestProject) {
  install('test')
  await installSpeechModel()
  let built = ''
  await build(() => {
    built = copyOfBuild()
  })
  project.provide('built', built)
  return () => rmSync(built, { recursive: true, force: true })
}

/** A later build then disturbs nobody. Inside the repository, since the programs find their packages upwards from there. */
export function copyOfBuild() {
  const copy = mkdtempSync(join(repository, 'node_modules/.cache/built-'))
  for (const part of ['app/package.json', 'app/assets', 'app/build', 'shell/electron', 'shell/build']) {
    cpSync(join(repository, part), join(copy, part), { recursive: true })
  }
  return copy
}
