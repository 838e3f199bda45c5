/*
 * Connects pages to the insertion queue and the live timing log, and sets up the caret context and
 * key injection before the channels that insert text are registered.
 */
import { setupCaretContext } from '../caretContext/caretContextReader'
import { logLiveTiming } from '../diagnostics/liveTimingLog'
import { insertText } from '../insertion/insertionQueue'
import { answer, listen } from '../messaging/channels'
import { setupKeyInjection } from '../utils/keyboardShortcuts'

/** Channels that insert text into the focused application. */
export function setupClipboardHandlers(): void {
  setupCaretContext()
  setupKeyInjection()
  // One-way, so the promise is dropped and a refusal can only be logged. A page that needs the
  // result uses insert-text-and-wait, which returns the promise.
  listen(
    'insert-text',
    (_event, text, timing) => void insertText(text, timing),
    (error) => console.error('IPC insert-text blocked:', error),
  )
  answer('insert-text-and-wait', (_event, text, timing) => insertText(text, timing))
  listen(
    'live-timing-log',
    (_event, name, timing) => logLiveTiming(name, timing),
    (error) => console.error('IPC live-timing-log blocked:', error),
  )
}
