/** Before the application ends, a running recording is saved like a cancelled one, and a stopped one may still be pasted. */
import { wait } from '../../utils/wait'
import { isInsertionQueueIdle } from '../insertion/insertionQueue'
import { sendToWindows } from '../messaging/channels'
import { abandonSpeech, isSpeechInProgress } from './dictationActivity'

/** The longest that this may delay the exit before a paste has begun. The audio of a stopped recording is on disk by then. */
const LONGEST_WAIT_MS = 2000
const POLL_MS = 50

/** Returns undefined when there is nothing to wait for. */
export function keepSpeech(): Promise<void> | undefined {
  if (!isSpeechInProgress()) return undefined
  sendToWindows(['main', 'microphone'], 'cancel-recording', { source: 'application-exit' })
  return waitForSpeech()
}

async function waitForSpeech(): Promise<void> {
  const end = performance.now() + LONGEST_WAIT_MS
  // After a paste, the page still has to complete the entry. Otherwise the next start would offer to paste the text again.
  while (performance.now() < end || !isInsertionQueueIdle()) {
    if (!isSpeechInProgress()) return
    await wait(POLL_MS)
  }
  // The exit that continues now must not wait again.
  abandonSpeech()
}
