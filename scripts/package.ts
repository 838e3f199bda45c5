// npm run package: builds the installers for the current platform. See docs/packaging.md for its requirements.
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { errorMessage } from '../app/src/shared/errors'
import { readEnvironment } from './buildSettings'
import { repository, stop } from './install.mjs'
import { readStoreIdentity } from './packaging/builderConfig'
import { findProblems } from './packaging/deployment'
import { joinUpdateFeeds } from './packaging/joinUpdateFeeds'
import { packageApplication } from './packaging/packageApplication'

const { platform } = process
if (platform !== 'win32' && platform !== 'darwin') stop('Packages can only be built on Windows or macOS.')

const environment = readEnvironment()
const visualCppFolder = environment.VCToolsRedistDir

/**
 * Checked before anything is built, so that all the problems appear in one message instead of one
 * per attempt.
 */
const problems = findProblems(environment)
// `findProblems` does not know about this folder, which only Windows packages need.
if (platform === 'win32' && !visualCppFolder) {
  problems.push('VCToolsRedistDir must name the folder of the Visual C++ redistributable files.')
}
if (problems.length) stop(`Vudedir cannot be packaged (see docs/packaging.md):\n  ${problems.join('\n  ')}`)

/**
 * The Store identity counts only if all three of its settings are filled in. Otherwise the
 * installer is still built, and only the Store package is left out.
 */
const hasStorePackage = platform === 'win32' && readStoreIdentity(environment) !== undefined
if (platform === 'win32' && !hasStorePackage)
  console.log('Without the VUDEDIR_STORE_ settings there is no Store package.')

const output = join(repository, 'release')
/**
 * Both functions read the constants above, so this call has to come after them. Any failure ends
 * as one message through `stop`.
 */
const files = await (platform === 'darwin' ? packageForMacs() : packageForWindows()).catch((error) =>
  stop(errorMessage(error)),
)
console.log(`\nCreated:\n  ${files.join('\n  ')}`)

function packageForWindows(): Promise<string[]> {
  const targets = ['nsis', ...(hasStorePackage ? ['appx'] : [])]
  return packageApplication({ platform, arch: 'x64', targets, environment, output, visualCppFolder })
}

/** For Apple and Intel processors, one after the other. */
async function packageForMacs(): Promise<string[]> {
  const feedFile = join(output, 'latest-mac.yml')
  const created: string[] = []
  const feeds: string[] = []
  // Both builds write the same `latest-mac.yml`, so they must not run in parallel, and each feed
  // has to be read before the next build replaces it.
  for (const arch of ['arm64', 'x64'] as const) {
    created.push(...(await packageApplication({ platform, arch, targets: ['dmg', 'zip'], environment, output })))
    feeds.push(readFileSync(feedFile, 'utf8'))
  }
  // Replaces the feed of the last build, which describes only the x64 files, with one for both
  // processors.
  writeFileSync(feedFile, joinUpdateFeeds(feeds))
  // A path that both builds return is listed once.
  return [...new Set(created)]
}
