/*
 * Fills a folder with an installable application. It installs the production packages from the
 * repository's lock file, swaps in a merged package.json, copies the assets and compiles into
 * build. The security policy and the runtime configuration go in last, because they are written
 * into the compiled output.
 */
import { exec } from 'node:child_process'
import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { buildCsp } from '../../app/src/shared/contentSecurityPolicy'
import { readLiveSpeechAddresses } from '../../app/src/shared/serviceAddresses'
import { addressesIn, type Environment } from '../buildSettings'
import { compileApplication } from '../compile'
import { repository } from '../install.mjs'
import { publicRuntimeConfig } from './deployment'
import type { PackageOptions } from './packageOptions'

const readJson = (file: string) => JSON.parse(readFileSync(join(repository, file), 'utf8'))

/** Fills an empty folder with exactly what gets installed: a fresh build, the assets and the platform's packages. */
export async function stageApplication(folder: string, { platform, arch, environment, modelCatalog }: PackageOptions) {
  for (const file of ['package.json', 'package-lock.json', '.npmrc']) cpSync(join(repository, file), join(folder, file))
  // npm ci demands that package.json and the lock file agree, so the root manifest stays in place
  // until this ends. The os and cpu options pick optional native packages for the target instead
  // of the building machine.
  await promisify(exec)(`npm ci --omit=dev --prefer-offline --os=${platform} --cpu=${arch}`, { cwd: folder })

  const { dependencies, overrides } = readJson('package.json')
  // Later keys win: the application's own fields stay, but dependencies and overrides come from
  // the root manifest, which the installed packages were resolved from.
  const description = { ...readJson('app/package.json'), dependencies, overrides }
  writeFileSync(join(folder, 'package.json'), JSON.stringify(description, null, 2))
  cpSync(join(repository, 'app/assets'), join(folder, 'assets'), { recursive: true })

  const build = join(folder, 'build')
  await compileApplication({ mode: 'production', addresses: addressesIn(environment), modelCatalog }, build)
  addSecurityPolicy(join(build, 'pages'), environment)
  writeFileSync(join(build, 'public-runtime-config.json'), JSON.stringify(publicRuntimeConfig(environment), null, 2))
}

/** Packaged pages are files, for which Electron's documentation rules out a policy in the response headers. */
function addSecurityPolicy(folder: string, environment: Environment) {
  const policy = buildCsp(false, readLiveSpeechAddresses(environment))
  // Browsers only accept this directive in a header.
  const content = policy.split('; ').filter((directive) => !directive.startsWith('frame-ancestors'))
  const tag = `<meta http-equiv="Content-Security-Policy" content="${content.join('; ')}" />`
  for (const page of readdirSync(folder).filter((name) => name.endsWith('.html'))) {
    const file = join(folder, page)
    // A policy in a meta tag does not cover what precedes it, so it goes directly after the
    // opening head tag.
    writeFileSync(file, readFileSync(file, 'utf8').replace('<head>', `<head>${tag}`))
  }
}
