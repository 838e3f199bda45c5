/** Presses keys in the application that has the focus, through the first way that works. The key listener ignores them. */
import { wait } from '../../utils/wait'
import { isAccessibilityTrusted } from './accessibilityTrust'
import { muteInputListeners } from './inputInjectionMute'
import { createRobotInjector, type KeyInjector, type KeyRobot, loadHookInjector, loadKeyRobot } from './keyInjectors'
import { isModifierHeld } from './physicalModifierState'
import { sendThroughSystem } from './systemKeySender'

/** The system's key sender works in a process of its own, and nobody knows when its keys come. */
const SHELL_FALLBACK_MUTE_MS = 2000
const PASTE_MODIFIER_SETTLE_MS = 20
const LONGEST_WAIT_FOR_USER_MS = 300
const MODIFIERS = ['control', 'alt', 'shift', 'command']

/** In the order in which they are tried; none until `setupKeyInjection`, and where their packages are missing. */
let injectors: KeyInjector[] = []
let robot: KeyRobot | undefined

export async function setupKeyInjection(): Promise<void> {
  const hookInjector = await loadHookInjector()
  robot = await loadKeyRobot()
  injectors = [hookInjector, robot && createRobotInjector(robot)].filter((injector) => injector !== undefined)
}

/** Answers whether the chord was sent. */
export async function sendKeyCombo(key: string, modifiers: readonly string[]): Promise<boolean> {
  // Tried without the permission too: the attempt is what makes macOS offer it to the user.
  if (!(await pressChord(key, modifiers))) return false
  if (isAccessibilityTrusted()) return true
  console.error('KeyboardShortcuts: macOS drops keystrokes without the Accessibility permission.')
  return false
}

async function pressChord(key: string, modifiers: readonly string[]): Promise<boolean> {
  muteInputListeners()
  for (const injector of injectors) {
    try {
      if (injector.tap(key, modifiers)) return true
    } catch (error) {
      console.error(`KeyboardShortcuts: Failed to send ${[...modifiers, key].join('+')}.`, error)
    }
  }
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

/** The hotkey that asked for the copy may still be held: release its modifiers first. */
export const sendCopyShortcut = (): Promise<boolean> => sendKeyCombo('c', [commandModifier()])

export async function sendPasteShortcut(): Promise<boolean> {
  // It lifts all modifiers. Who is about to press a hotkey, to dictate on for instance, would press half of it.
  const end = Date.now() + LONGEST_WAIT_FOR_USER_MS
  while (MODIFIERS.some((modifier) => isModifierHeld(modifier)) && Date.now() < end) await wait(10)

  const conflicting = MODIFIERS.filter((modifier) => modifier !== commandModifier())
  if (releaseHeldModifiers(conflicting) > 0) await wait(PASTE_MODIFIER_SETTLE_MS)
  return sendKeyCombo('v', [commandModifier()])
}

const commandModifier = () => (process.platform === 'darwin' ? 'command' : 'control')

/** Answers how many were released. */
export function releaseHeldModifiers(modifiers: readonly string[]): number {
  if (!injectors.length) return 0
  const held = modifiers.filter(shouldReleaseModifier)
  held.forEach(releaseModifier)
  return held.length
}

/**
 * On Windows a release that follows no press can open a menu, as that of Alt does. So it is sent only for a modifier that the user
 * holds and, where nobody knows, for those whose release does no harm.
 */
export function shouldReleaseModifier(modifier: string): boolean {
  if (process.platform !== 'win32') return true
  return isModifierHeld(modifier) ?? modifier !== 'alt'
}

export function releaseModifier(modifier: string): void {
  if (!injectors.length) return
  muteInputListeners()
  for (const injector of injectors) {
    try {
      if (injector.release(modifier)) return
    } catch (error) {
      console.warn(`KeyboardShortcuts: Failed to release modifier "${modifier}"`, error)
    }
  }
}

/** Types a text key by key, on Windows only. Insertions go through the clipboard, which takes any text at once. */
export function typeText(text: string): boolean {
  if (process.platform !== 'win32' || !robot) return false
  muteInputListeners(Math.min(3000, Math.max(1000, 12 * text.length)))
  try {
    robot.typeString(text)
    return true
  } catch (error) {
    console.error('KeyboardShortcuts: Failed to type the text.', error)
    return false
  }
}
