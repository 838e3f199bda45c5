/** Opens the system's settings pages, and requests the permissions that dictation needs on macOS. */
import { shell, systemPreferences } from 'electron'
import { errorMessage } from '../../shared/errors'
import type { AccessibilityStatus, MicrophoneAccessResult, Outcome } from '../../shared/system'
import { answer } from '../messaging/channels'

/**
 * The name of a privacy page is appended to this, as in "Privacy_Microphone".
 */
const MAC_PRIVACY = 'x-apple.systempreferences:com.apple.preference.security?Privacy_'

const audioSettings: SettingsPage = {
  channel: 'open-system-audio-settings',
  name: 'system audio settings',
  links: { darwin: 'x-apple.systempreferences:com.apple.preference.sound?input', win32: 'ms-settings:sound' },
}
const microphoneSettings: SettingsPage = {
  channel: 'open-system-microphone-settings',
  name: 'microphone settings',
  links: { darwin: `${MAC_PRIVACY}Microphone`, win32: 'ms-settings:privacy-microphone' },
}
/**
 * Windows has no link here, so `openSettingsPage` answers 'unsupported-platform' there.
 */
const accessibilitySettings: SettingsPage = {
  channel: 'open-system-accessibility-settings',
  name: 'accessibility settings',
  links: { darwin: `${MAC_PRIVACY}Accessibility` },
}

interface SettingsPage {
  channel: `open-system-${'audio' | 'microphone' | 'accessibility'}-settings`
  name: string
  /**
   * A platform without an entry is one on which the page cannot be opened.
   */
  links: Partial<Record<NodeJS.Platform, string>>
}

export function setupSystemSettingsHandlers(): void {
  for (const page of [audioSettings, microphoneSettings, accessibilitySettings]) {
    // One function serves the three channels, because each handler keeps its own page.
    answer(page.channel, () => openSettingsPage(page))
  }
  answer('request-microphone-access', requestMicrophoneAccess)
  answer('get-accessibility-status', getAccessibilityStatus)
}

/**
 * Failures become an outcome instead of a rejection, so the page can read the reason from `error`.
 */
async function openSettingsPage({ channel, name, links }: SettingsPage): Promise<Outcome> {
  const link = links[process.platform]
  if (!link) {
    // On Windows a missing link is expected for accessibility, so only other systems are worth a
    // warning.
    if (process.platform !== 'win32') console.warn(`${channel}: Unsupported platform`, process.platform)
    return { success: false, error: 'unsupported-platform' }
  }
  try {
    // Without this prompt macOS does not list the application, so there would be nothing to turn on.
    if (channel === 'open-system-accessibility-settings') systemPreferences.isTrustedAccessibilityClient(true)
    // Without `await`, a rejected promise would escape the catch below, and success would be
    // reported.
    await shell.openExternal(link)
    return { success: true }
  } catch (error) {
    console.error(`${channel}: Failed to open ${name}`, error)
    // An empty message would leave the page without a reason, hence the fallback.
    return { success: false, error: errorMessage(error) || 'unknown-error' }
  }
}

/** Prompts the user on macOS if access is undetermined. Other systems prompt when a page opens the microphone. */
async function requestMicrophoneAccess(): Promise<MicrophoneAccessResult> {
  // Success here means that the caller may go on, not that access was granted.
  if (process.platform !== 'darwin') return { success: true, status: 'unsupported' }
  try {
    const status = systemPreferences.getMediaAccessStatus('microphone')
    // macOS prompts only while the status is undetermined. An earlier refusal therefore gives {
    // success: false, status: 'denied', prompted: false }, and the user has to change it in the
    // system's settings.
    if (status !== 'not-determined') return { success: status === 'granted', status, prompted: false }
    const isGranted = await systemPreferences.askForMediaAccess('microphone')
    return { success: isGranted, status: isGranted ? 'granted' : 'denied', prompted: true }
  } catch (error) {
    console.error('request-microphone-access: Failed to request microphone access', error)
    return { success: false, status: 'unknown', error: errorMessage(error) || 'unknown-error' }
  }
}

/**
 * In `trusted`, false means that macOS was asked and said no, while null means that there is no
 * answer. `supported` then tells another system from a failed query.
 */
function getAccessibilityStatus(): AccessibilityStatus {
  const { platform } = process
  if (platform !== 'darwin') return { supported: false, trusted: null, platform }
  try {
    // Passing false reads the state without showing the prompt, so pages can ask repeatedly.
    return { supported: true, trusted: systemPreferences.isTrustedAccessibilityClient(false), platform }
  } catch (error) {
    console.warn('get-accessibility-status: Failed to read accessibility trust', error)
    return { supported: true, trusted: null, platform, error: 'status-unavailable' }
  }
}
