/** Sends keys to the focused application. The key listener ignores them. */
import { wait } from '../../utils/wait'
import { isAccessibilityTrusted } from './accessibilityTrust'
import { isForegroundOutOfReach, kindOfForegroundProgram } from './foregroundProgram'
import { muteInputListeners } from './inputInjectionMute'
import { type KeyInjector, loadKeyInjector } from './keyInjectors'
import { isModifierHeld } from './physicalModifierState'
import { sendThroughSystem } from './systemKeySender'

/** The system key sender runs in a child process, so the timing of its keys is unpredictable. */
const SHELL_FALLBACK_MUTE_MS = 2000
const PASTE_MODIFIER_SETTLE_MS = 20
const LONGEST_WAIT_FOR_USER_MS = 300
const MODIFIERS = ['control', 'alt', 'shift', 'command']

/** Missing before `setupKeyInjection`, on Linux, and when its native package cannot be loaded. */
let injector: KeyInjector | undefined

export function setupKeyInjection(): void {
  injector = loadKeyInjector()
}

/** Returns whether the chord was sent. */
export async function sendKeyCombo(key: string, modifiers: readonly string[]): Promise<boolean> {
  // Try even without the permission: the attempt is what makes macOS prompt the user for it.
  if (!(await pressChord(key, modifiers))) return false
  if (isAccessibilityTrusted()) return true
  console.error('KeyboardShortcuts: macOS drops keystrokes without the Accessibility permission.')
  return false
}

async function pressChord(key: string, modifiers: readonly string[]): Promise<boolean> {
  if (injectChord(key, modifiers)) return true
  muteInputListeners(SHELL_FALLBACK_MUTE_MS)
  try {
    await sendThroughSystem(key, modifiers)
    muteInputListeners()
    return true
  } catch (error) {
    console.error('KeyboardShortcuts: Failed to run fallback keystroke.', error)
    return false
  }
}

function injectChord(key: string, modifiers: readonly string[]): boolean {
  muteInputListeners()
  try {
    injector?.tap(key, modifiers)
    return injector !== undefined
  } catch (error) {
    console.error(`KeyboardShortcuts: Failed to send ${[...modifiers, key].join('+')}.`, error)
    return false
  }
}

const commandModifier = () => (process.platform === 'darwin' ? 'command' : 'control')

/**
 * Returns false for a terminal too, where Ctrl+C interrupts the running program. The triggering hotkey may still be held, so
 * callers must release its modifiers first.
 */
export async function sendCopyShortcut(): Promise<boolean> {
  if (process.platform === 'darwin') return sendKeyCombo('c', ['command'])
  const kind = await kindOfForegroundProgram()
  if (kind === 'terminal' || isForegroundOutOfReach()) return false
  // Most programs copy with Ctrl+Insert too, and it interrupts nothing.
  return sendKeyCombo(kind === 'mayShowTerminal' ? 'insert' : 'c', ['control'])
}

export async function sendPasteShortcut(): Promise<boolean> {
  // Paste lifts all modifiers, which could break a hotkey that the user is just pressing. Wait briefly for them.
  const end = performance.now() + LONGEST_WAIT_FOR_USER_MS
  while (MODIFIERS.some((modifier) => isModifierHeld(modifier)) && performance.now() < end) await wait(10)

  // Many of Windows' terminals do not paste with Ctrl+V.
  const isTerminal = process.platform === 'win32' && (await kindOfForegroundProgram()) === 'terminal'
  const [key, modifier] = isTerminal ? ['insert', 'shift'] : ['v', commandModifier()]
  if (releaseHeldModifiers(MODIFIERS.filter((name) => name !== modifier)) > 0) await wait(PASTE_MODIFIER_SETTLE_MS)
  return sendKeyCombo(key, [modifier])
}

/** Returns the number of modifiers released. */
export function releaseHeldModifiers(modifiers: readonly string[]): number {
  if (!injector?.release) return 0
  muteInputListeners()
  return modifiers.filter(releaseModifier).length
}

function releaseModifier(modifier: string): boolean {
  try {
    injector?.release?.(modifier)
    return true
  } catch (error) {
    console.warn(`KeyboardShortcuts: Failed to release modifier "${modifier}"`, error)
    return false
  }
}

/**
 * Letting go of Alt opens the menu bar of the program in front, unless another key was pressed meanwhile. Call this while
 * Alt is held for a gesture.
 */
export function keepMenuClosed(): void {
  if (process.platform === 'win32') injectChord('control', [])
}

/** Types a text key by key, on Windows only. Insertions use the clipboard instead. */
export function typeText(text: string): boolean {
  if (!injector?.type) return false
  muteInputListeners(Math.min(3000, Math.max(1000, 12 * text.length)))
  try {
    injector.type(text)
    return true
  } catch (error) {
    console.error('KeyboardShortcuts: Failed to type the text.', error)
    return false
  }
}
