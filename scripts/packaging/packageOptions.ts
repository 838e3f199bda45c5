import type { CatalogOverride } from '../../app/src/main/modelDownload/catalogOverride'
import type { Environment } from '../buildSettings'

export interface PackageOptions {
  platform: NodeJS.Platform
  arch: 'x64' | 'arm64'
  /** electron-builder's names. "dir" is the application's folder without an installer. */
  targets: string[]
  /** The variables that define the deployment. */
  environment: Environment
  output: string
  /** The folder of Visual Studio's redistributable files. */
  visualCppFolder?: string
  /** For tests: replaces the published models. */
  modelCatalog?: CatalogOverride
  /** For tests: a folder to use instead of downloading Electron. */
  electronDist?: string
}
