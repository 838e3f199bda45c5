// npm run package: builds the installers for the current platform. See docs/packaging.md for its requirements.
import { join } from 'node:path'
import { errorMessage } from '../app/src/shared/errors'
import { readEnvironment } from './buildSettings'
import { repository, stop } from './install.mjs'
import { readStoreIdentity } from './packaging/builderConfig'
import { findProblems } from './packaging/deployment'
import { packageApplication } from './packaging/packageApplication'

const { platform } = process
if (platform !== 'win32' && platform !== 'darwin') stop('Packages can only be built on Windows or macOS.')

const environment = readEnvironment()
const visualCppFolder = environment.VCToolsRedistDir

const problems = findProblems(environment)
if (platform === 'win32' && !visualCppFolder) {
  problems.push('VCToolsRedistDir must name the folder of the Visual C++ redistributable files.')
}
if (problems.length) stop(`Vudedir cannot be packaged (see docs/packaging.md):\n  ${problems.join('\n  ')}`)

const hasStorePackage = platform === 'win32' && readStoreIdentity(environment) !== undefined
if (platform === 'win32' && !hasStorePackage)
  console.log('Without the VUDEDIR_STORE_ settings there is no Store package.')

const files = await packageApplication({
  platform,
  arch: platform === 'darwin' && process.arch === 'arm64' ? 'arm64' : 'x64',
  targets: platform === 'darwin' ? ['dmg', 'zip'] : ['nsis', ...(hasStorePackage ? ['appx'] : [])],
  environment,
  output: join(repository, 'release'),
  visualCppFolder,
}).catch((error) => stop(errorMessage(error)))
console.log(`\nCreated:\n  ${files.join('\n  ')}`)
