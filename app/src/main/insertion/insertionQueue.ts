/**
 * Inserts text into other applications: write it to the clipboard, send Paste, restore the clipboard. Requests run in
 * order, and a failed one does not block the rest.
 */
import { clipboard } from 'electron'
import type { PlainTranscriptionStatus } from '../../shared/transcriptionStatus'
import { createTurns } from '../../utils/inTurn'
import { wait } from '../../utils/wait'
import { adjustTextForCaret } from '../caretContext/caretContextReader'
import { type LiveTimingMetadata, logLiveTiming, sanitizeTimingMetadata } from '../diagnostics/liveTimingLog'
import { sendToWindows } from '../messaging/channels'
import { isAccessibilityTrusted } from '../utils/accessibilityTrust'
import { isForegroundOutOfReach } from '../utils/foregroundProgram'
import { sendPasteShortcut } from '../utils/keyboardShortcuts'
import { withSystemLineBreaks } from '../utils/lineBreaks'
import { returnFocusFromPromptWindows } from '../windowManager'
import { borrowClipboard, waitUntilRead } from './borrowedClipboard'
import { captureClipboardSnapshot, restoreClipboardSnapshot, writeToClipboardWithRetry } from './clipboardContent'
import { isOwnPageWithoutField } from './ownPageInFront'

/** The delay between writing the clipboard and sending Paste. */
const INSERT_DELAY_MS = { win32: 90, darwin: 60 }[process.platform as string] ?? 80
const QUEUE_COOLDOWN_MS = 100

interface InsertionRequest {
  text: string
  /** Timing data from the window, for the log. */
  timing: LiveTimingMetadata
  /** Whether to adjust the text to the characters around the caret. */
  caretContext: boolean
  /** Brings the target application to the front. If it returns false, nothing is pasted. */
  beforePaste?: () => Promise<boolean>
  onPasted?: (isSent: boolean) => void
}

const { inTurn, isIdle } = createTurns()
let waitingRequests = 0
/** End of the cooldown after the last insertion, on the `performance.now` clock. */
let restUntil = 0

/** Whether no text is queued or being pasted. */
export const isInsertionQueueIdle = isIdle

/** For pages. Resolves right after the Paste keystroke, with whether it was sent. */
export function insertText(text: string, timing: unknown): Promise<boolean> {
  const fields = sanitizeTimingMetadata(timing)
  return new Promise((resolve) => {
    enqueue({ text, timing: fields, caretContext: fields.caretContext === true, onPasted: resolve }).then(resolve)
    logLiveTiming('PASTE_REQUESTED', { ...fields, textLength: lengthOf(text), queueDepth: waitingRequests })
  })
}

/** For the main process. Resolves after the clipboard is restored, with whether Paste was sent. */
export function enqueueTextInsertion(
  text: string,
  beforePaste?: () => Promise<boolean>,
  { caretContext = false } = {},
): Promise<boolean> {
  return enqueue({ text, timing: {}, caretContext, beforePaste })
}

function enqueue(request: InsertionRequest): Promise<boolean> {
  waitingRequests++
  return inTurn(async () => {
    waitingRequests--
    try {
      await wait(Math.max(0, restUntil - performance.now()))
      return await insert(request)
    } catch (error) {
      console.error('Failed to process insertion queue:', error)
      reportFailedPaste()
      return false
    }
  })
}

async function insert(request: InsertionRequest): Promise<boolean> {
  const { text, timing, beforePaste } = request
  if (typeof text !== 'string' || !text.trim()) {
    console.warn('Skipping empty text insertion request.')
    return false
  }
  if (beforePaste && !(await beforePaste())) return false

  const startedAt = performance.now()
  logLiveTiming('PASTE_REQUEST_PROCESSING', { ...timing, textLength: text.length, queueDepth: waitingRequests })
  const isSent = await borrowClipboard(() => paste(request, startedAt))
  restUntil = performance.now() + QUEUE_COOLDOWN_MS
  return isSent
}

async function paste(request: InsertionRequest, startedAt: number): Promise<boolean> {
  const { timing, beforePaste, onPasted } = request
  await returnFocusFromPromptWindows()
  // The caret query runs while the clipboard is read.
  const adjusted = request.caretContext ? adjustTextForCaret(request.text) : request.text
  const snapshot = await captureClipboardSnapshot()
  const text = withSystemLineBreaks(await adjusted)
  if (!(await writeToClipboardWithRetry(text))) {
    console.error('Failed to write text to clipboard after multiple attempts. Aborting paste.')
    reportFailedPaste()
    await restoreClipboardSnapshot(snapshot)
    return false
  }
  await wait(INSERT_DELAY_MS)
  if (isForegroundOutOfReach()) {
    console.warn('The program in front runs as administrator. The text stays on the clipboard to be pasted by hand.')
    reportFailedPaste('paste-by-hand')
    return false
  }
  try {
    // `beforePaste` has brought another program to the front.
    if (!beforePaste && (await isOwnPageWithoutField())) {
      console.warn('No text field of our window has the focus. The text is only kept in the history.')
      reportFailedPaste('no-field-in-front')
      return false
    }
    const isSent = await sendPasteShortcut()
    if (isSent) {
      console.log('Paste command sent successfully')
      logLiveTiming('PASTE_COMMAND_CONFIRMED', {
        ...timing,
        textLength: text.length,
        pasteCommandMs: Math.round(performance.now() - startedAt),
        stopToPasteMs: millisecondsSince(timing.stopTapAt),
      })
    } else {
      console.error('Paste command failed via all available backends.')
      reportFailedPaste()
    }
    onPasted?.(isSent)
    await waitUntilRead()
    return isSent
  } finally {
    if (await stillHolds(text)) await restoreClipboardSnapshot(snapshot)
  }
}

/** Only the main process knows why a paste failed, so it notifies the user whichever window asked for it. */
function reportFailedPaste(
  status: PlainTranscriptionStatus = isAccessibilityTrusted() ? 'error' : 'paste-not-permitted',
): void {
  sendToWindows(['main', 'microphone', 'promptDropdown'], 'transcription-status', status)
}

/** Any other content is something the user copied in the meantime. */
const stillHolds = (text: string) =>
  clipboard.readText().then(
    (found) => found === text,
    () => true,
  )

const lengthOf = (text: unknown) => (typeof text === 'string' ? text.length : 0)

/** Accepts a timestamp as a number or a numeric string. Returns null for anything else. */
function millisecondsSince(time: unknown): number | null {
  const at = typeof time === 'string' && time.trim() ? Number(time) : time
  return typeof at === 'number' && Number.isFinite(at) ? Date.now() - at : null
}
