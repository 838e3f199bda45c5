/** What the buttons of notices and error messages do, in every window. */
import { vendorBillingAddresses } from '../shared/serviceAddresses'
import type { ToastAction } from '../shared/toastPayload'
import { MODELS_TAB } from './components/LocalModels/modelsTab'

/** Not a page of its own: the main window opens the sign-in if it has no session. */
export const SIGN_IN_PATH = '/sign-in'

const openPage = (path: string) => () => window.desktopAPI.openSettingsPanel(path)
const openWebsite = (address: string) => () => {
  window.desktopAPI.shell.openExternal(address).catch((error) => console.error('Failed to open link', error))
}

export const REMEDIES: Record<ToastAction, () => void> = {
  'open-audio-settings': () => window.desktopAPI.openAudioSettingsPanel(),
  'open-accessibility-settings': () => void window.desktopAPI.openSystemAccessibilitySettings(),
  'open-api-settings': openPage('/settings?tab=advanced'),
  'open-openai-billing': openWebsite(vendorBillingAddresses.openAi),
  'open-gemini-billing': openWebsite(vendorBillingAddresses.gemini),
  'open-service-modes': openPage('/providers'),
  'open-sign-in': openPage(SIGN_IN_PATH),
  'open-local-models': openPage(MODELS_TAB),
  // The floating button's page opens the menu beside the button.
  'open-speech-language-menu': () => window.desktopAPI.openMicrophoneLanguageMenu(),
}
