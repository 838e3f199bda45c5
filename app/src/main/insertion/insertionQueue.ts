/**
 * The one road by which text comes into another application: onto the clipboard, Paste, and the user's own clipboard back. Texts
 * arrive in the order in which they were asked for; one that fails holds up nobody.
 */
import { clipboard } from 'electron'
import { createTurns } from '../../utils/inTurn'
import { wait } from '../../utils/wait'
import { adjustTextForCaret } from '../caretContext/caretContextReader'
import { type LiveTimingMetadata, logLiveTiming, sanitizeTimingMetadata } from '../diagnostics/liveTimingLog'
import { sendPasteShortcut } from '../utils/keyboardShortcuts'
import { returnFocusFromPromptWindows } from '../windowManager'
import { borrowClipboard, waitUntilRead } from './borrowedClipboard'
import { captureClipboardSnapshot, restoreClipboardSnapshot, writeToClipboardWithRetry } from './clipboardContent'

/** Between the text on the clipboard and Paste. */
const INSERT_DELAY_MS = { win32: 90, darwin: 60 }[process.platform as string] ?? 80
const QUEUE_COOLDOWN_MS = 100

interface InsertionRequest {
  text: string
  /** What the window knows of the dictation, for the log. */
  timing: LiveTimingMetadata
  /** Whether to fit the text to what stands around the caret. */
  caretContext: boolean
  /** Brings the target application to the front; without it the text goes nowhere. */
  beforePaste?: () => Promise<boolean>
  onPasted?: (isSent: boolean) => void
}

const { inTurn, isIdle } = createTurns()
let waitingRequests = 0
/** The application that got the last text has a moment to itself. In milliseconds of `performance.now`. */
let restUntil = 0

/** Whether no text waits or is being pasted. */
export const isInsertionQueueIdle = isIdle

/** For windows. Answers whether the text was pasted, as soon as it was. */
export function insertText(text: string, timing: unknown): Promise<boolean> {
  const fields = sanitizeTimingMetadata(timing)
  return new Promise((resolve) => {
    enqueue({ text, timing: fields, caretContext: fields.caretContext === true, onPasted: resolve }).then(resolve)
    logLiveTiming('PASTE_REQUESTED', { ...fields, textLength: lengthOf(text), queueDepth: waitingRequests })
  })
}

/** For the main process. Answers whether the text was pasted, once the user's clipboard is back. */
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

  const startedAt = Date.now()
  logLiveTiming('PASTE_REQUEST_PROCESSING', { ...timing, textLength: text.length, queueDepth: waitingRequests })
  const isSent = await borrowClipboard(() => paste(request, startedAt))
  restUntil = performance.now() + QUEUE_COOLDOWN_MS
  return isSent
}

async function paste(request: InsertionRequest, startedAt: number): Promise<boolean> {
  const { timing, onPasted } = request
  await returnFocusFromPromptWindows()
  // The question for the caret is on its way while the clipboard is read.
  const adjusted = request.caretContext ? adjustTextForCaret(request.text) : request.text
  const snapshot = await captureClipboardSnapshot()
  const text = await adjusted
  if (!(await writeToClipboardWithRetry(text))) {
    console.error('Failed to write text to clipboard after multiple attempts. Aborting paste.')
    await restoreClipboardSnapshot(snapshot)
    return false
  }
  try {
    await wait(INSERT_DELAY_MS)
    const isSent = await sendPasteShortcut()
    if (isSent) {
      console.log('Paste command sent successfully')
      logLiveTiming('PASTE_COMMAND_CONFIRMED', {
        ...timing,
        textLength: text.length,
        pasteCommandMs: Date.now() - startedAt,
        stopToPasteMs: millisecondsSince(timing.stopTapAt),
      })
    } else {
      console.error('Paste command failed via all available backends.')
    }
    onPasted?.(isSent)
    await waitUntilRead()
    return isSent
  } finally {
    if (await stillHolds(text)) await restoreClipboardSnapshot(snapshot)
  }
}

/** Anything else there is what the user copied meanwhile. */
const stillHolds = (text: string) =>
  clipboard.readText().then(
    (found) => found === text,
    () => true,
  )

const lengthOf = (text: unknown) => (typeof text === 'string' ? text.length : 0)

/** Null for anything but a point in time, which a page may also send as text. */
function millisecondsSince(time: unknown): number | null {
  const at = typeof time === 'string' && time.trim() ? Number(time) : time
  return typeof at === 'number' && Number.isFinite(at) ? Date.now() - at : null
}
