import type { CatalogOverride } from '../../app/src/main/modelDownload/catalogOverride'
import type { Environment } from '../buildSettings'

export interface PackageOptions {
  platform: NodeJS.Platform
  arch: 'x64' | 'arm64'
  /** electron-builder's names. "dir" is the application's folder without an installer. */
  targets: string[]
  /** Names the deployment. */
  environment: Environment
  output: string
  /** Of Visual Studio's redistributable files. */
  visualCppFolder?: string
  /** For tests: other models than the published ones. */
  modelCatalog?: CatalogOverride
  /** For tests: a folder that takes the place of Electron's download. */
  electronDist?: string
}
