/** What the bridge places in every window: the only way from a page to the main process. */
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
