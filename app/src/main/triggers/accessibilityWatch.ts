/** Starts and stops the key hook as the user grants and withdraws the macOS Accessibility permission. */
import { wait } from '../../utils/wait'
import { sendToWindows } from '../messaging/channels'
import { updateDoubleTapListener } from '../shortcutHandler'
import { getAuthState } from '../signIn/signInGate'
import { isAccessibilityTrusted } from '../utils/accessibilityTrust'
import { stopMacKeyHook } from './keyHook'

/** macOS raises no event when the permission changes. */
const CHECK_INTERVAL_MS = 1000

export async function watchAccessibilityPermission(): Promise<void> {
  let isTrusted = isAccessibilityTrusted()
  while (process.platform === 'darwin') {
    await wait(CHECK_INTERVAL_MS)
    const wasTrusted = isTrusted
    isTrusted = isAccessibilityTrusted()
    if (isTrusted !== wasTrusted) await follow(isTrusted)
  }
}

async function follow(isTrusted: boolean): Promise<void> {
  console.log(`The macOS Accessibility permission was ${isTrusted ? 'granted' : 'withdrawn'}.`)
  updateDoubleTapListener()
  if (isTrusted) return
  // Without the permission, a running hook holds back all keys and clicks of the Mac, even if nothing listens to it.
  try {
    await stopMacKeyHook()
    console.log('The key hook has stopped.')
  } catch (error) {
    console.error('The global key hook failed to stop.', error)
  }
  if (getAuthState() === 'authenticated')
    sendToWindows(['microphone'], 'transcription-status', 'accessibility-withdrawn')
}
