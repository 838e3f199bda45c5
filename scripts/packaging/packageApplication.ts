import { mkdtempSync, realpathSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Arch, build, Platform } from 'electron-builder'
import { builderConfig } from './builderConfig'
import { findProblems } from './deployment'
import type { PackageOptions } from './packageOptions'
import { stageApplication } from './stage'

/** Returns the files it created. */
export async function packageApplication(options: PackageOptions): Promise<string[]> {
  const problems = findProblems(options.environment, options.modelCatalog)
  if (problems.length) throw new Error(problems.join('\n'))

  // Outside the repository, so that the packager cannot pick up development packages by accident.
  const projectDir = realpathSync(mkdtempSync(join(tmpdir(), 'vudedir-package-')))
  try {
    await stageApplication(projectDir, options)
    return await build({
      projectDir,
      targets: Platform.fromString(options.platform).createTarget(options.targets, Arch[options.arch]),
      config: builderConfig(options),
      publish: 'never',
    })
  } finally {
    // On Windows, a virus scanner can hold a file open for longer. That must not turn finished installers into a failure.
    await rm(projectDir, { recursive: true, force: true, maxRetries: 5 }).catch((error) =>
      console.warn(`The temporary folder ${projectDir} could not be removed: ${error.message}`),
    )
  }
}
