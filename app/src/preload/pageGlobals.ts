/** The globals that the bridge exposes in every window. They are a page's only way to reach the main process. */
import type { PublicRuntimeConfig } from '../shared/signIn'
import type { AuthBridge } from './auth'
import type { DesktopAPI } from './desktopAPI'
import type { SecureStorage } from './secureStorage'

declare global {
  interface Window {
    VudedirConfig: PublicRuntimeConfig
    vudedirSecureStorage: SecureStorage
    desktopAPI: DesktopAPI
    vudedirAuth: AuthBridge
  }
}
