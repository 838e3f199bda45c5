/** Before the application ends, a running recording is saved like a cancelled one, and a stopped one may still be pasted. */
import { wait } from '../../utils/wait'
import { sendToWindows } from '../messaging/channels'
import { abandonSpeech, isSpeechInProgress } from './dictationActivity'

/** The longest that this may delay the exit. The audio of a stopped recording is on disk by then. */
const LONGEST_WAIT_MS = 2000
const POLL_MS = 50

/** Returns undefined when there is nothing to wait for. */
export function keepSpeech(): Promise<void> | undefined {
  if (!isSpeechInProgress()) return undefined
  sendToWindows(['main', 'microphone'], 'cancel-recording', { source: 'application-exit' })
  return waitForSpeech()
}

async function waitForSpeech(): Promise<void> {
  for (const end = performance.now() + LONGEST_WAIT_MS; performance.now() < end; await wait(POLL_MS)) {
    if (!isSpeechInProgress()) return
  }
  // The exit that continues now must not wait again.
  abandonSpeech()
}
