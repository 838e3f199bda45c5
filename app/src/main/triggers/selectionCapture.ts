/** Reads the selection of the foreground application by sending Copy, then restores the user's clipboard. */
import { clipboard } from 'electron'
import { wait } from '../../utils/wait'
import { borrowClipboardSoon } from '../insertion/borrowedClipboard'
import { captureClipboardSnapshot, restoreClipboardSnapshot } from '../insertion/clipboardContent'
import { releaseHeldModifiers, sendCopyShortcut } from '../utils/keyboardShortcuts'
import { returnFocusFromPromptWindows } from '../windowManager'

/** Time for the user to let go of the hotkey, and for the application to notice that its modifiers are up. */
const MODIFIER_RELEASE_DELAY_MS = 120
const MODIFIER_SETTLE_MS = 15
const SELECTION_CAPTURE_TIMEOUT_MS = 500
const SELECTION_CAPTURE_POLL_MS = 25

interface CaptureOptions {
  /** The modifiers of the triggering hotkey. While they are held, Copy would be a different shortcut. */
  releaseModifiers?: readonly string[]
  settleMs?: number
  timeoutMs?: number
}

/** Returns an empty string when nothing is selected or the capture fails. */
export function captureSelectedText(options: CaptureOptions = {}): Promise<string> {
  return borrowClipboardSoon(async () => {
    const snapshot = await captureClipboardSnapshot()
    if (!snapshot) {
      console.warn('Selection capture: clipboard snapshot failed; treating as no selection.')
      return ''
    }
    try {
      // What the clipboard held before must not count as the selection.
      clipboard.clear()
    } catch {
      console.warn('Selection capture: failed to clear clipboard; treating as no selection.')
      return ''
    }
    try {
      return await copySelection(options)
    } catch (error) {
      console.warn('Selection capture failed; treating as no selection.', error)
      return ''
    } finally {
      await restoreClipboardSnapshot(snapshot)
    }
  })
}

async function copySelection(options: CaptureOptions): Promise<string> {
  const { releaseModifiers = [], settleMs = 0, timeoutMs = SELECTION_CAPTURE_TIMEOUT_MS } = options
  await returnFocusFromPromptWindows()
  await wait(settleMs + (releaseModifiers.length ? MODIFIER_RELEASE_DELAY_MS : 0))
  if (releaseHeldModifiers(releaseModifiers) > 0) await wait(MODIFIER_SETTLE_MS)
  if (!(await sendCopyShortcut())) {
    console.warn('Selection capture: copy shortcut could not be sent; treating as no selection.')
    return ''
  }
  const deadline = performance.now() + timeoutMs
  while (performance.now() < deadline) {
    await wait(SELECTION_CAPTURE_POLL_MS)
    const text = await clipboard.readText()
    if (text.trim()) return text
  }
  return ''
}

/** Returns a hotkey's modifiers under the names that the key injector uses. */
export function getModifiersToRelease(accelerator: string): string[] {
  const names: Record<string, string> = {
    shift: 'shift',
    alt: 'alt',
    option: 'alt',
    altgr: 'alt',
    control: 'control',
    ctrl: 'control',
    commandorcontrol: process.platform === 'darwin' ? 'command' : 'control',
    meta: 'command',
    super: 'command',
    win: 'command',
    windows: 'command',
  }
  return [...new Set(accelerator.split('+').flatMap((part) => names[part.trim().toLowerCase()] ?? []))]
}
