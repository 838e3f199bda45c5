/** In-process key injectors. They come from native packages, which may be missing. */
import type { uIOhook } from 'uiohook-napi'
import { errorMessage } from '../../shared/errors'

export interface KeyInjector {
  /** Sends the key and its modifiers in one call. Returns false if any of them is unknown. */
  tap(key: string, modifiers: readonly string[]): boolean
  /** Returns false if the modifier is unknown. */
  release(modifier: string): boolean
}

type KeyTable = Record<string, number>
type KeyHook = Pick<typeof uIOhook, 'keyTap' | 'keyToggle'>
export type KeyRobot = Pick<typeof import('@jitsi/robotjs'), 'keyTap' | 'keyToggle' | 'typeString'>

const HOOK_MODIFIER_NAMES: Record<string, string> = {
  control: 'Ctrl',
  ctrl: 'Ctrl',
  shift: 'Shift',
  alt: 'Alt',
  command: 'Meta',
  meta: 'Meta',
}

/** The hook's key codes for a chord, or undefined if any key has none. */
function toHookKeyCombo(key: string, modifiers: readonly string[], keys: KeyTable) {
  const keycode = key.length === 1 ? keys[key.toUpperCase()] : undefined
  const modifierKeycodes = modifiers.map((modifier) => keys[HOOK_MODIFIER_NAMES[modifier] ?? ''])
  if (keycode === undefined || !modifierKeycodes.every((code) => code !== undefined)) return undefined
  return { keycode, modifierKeycodes }
}

function createHookInjector(hook: KeyHook, keys: KeyTable): KeyInjector {
  return {
    tap(key, modifiers) {
      const combo = toHookKeyCombo(key, modifiers, keys)
      if (!combo) return false
      try {
        hook.keyTap(combo.keycode, combo.modifierKeycodes)
        return true
      } catch (error) {
        // The chord may have failed halfway, and a stuck modifier would affect everything the user types next.
        for (const keycode of combo.modifierKeycodes) ignoreFailure(() => hook.keyToggle(keycode, 'up'))
        throw error
      }
    },
    release(modifier) {
      const keycode = keys[HOOK_MODIFIER_NAMES[modifier] ?? '']
      if (keycode === undefined) return false
      hook.keyToggle(keycode, 'up')
      return true
    },
  }
}

export function createRobotInjector(robot: KeyRobot): KeyInjector {
  return {
    tap(key, modifiers) {
      robot.keyTap(key, [...modifiers])
      return true
    },
    release(modifier) {
      robot.keyToggle(modifier, 'up')
      return true
    },
  }
}

/** On Windows the hook's package also sends keys, without pauses between them. */
export async function loadHookInjector(): Promise<KeyInjector | undefined> {
  if (process.platform !== 'win32' || process.env.VUDEDIR_KEY_INJECTOR === 'robotjs') return undefined
  try {
    const { uIOhook, UiohookKey } = await import('uiohook-napi')
    console.info('KeyboardShortcuts: Copy and Paste go through the global key hook.')
    return createHookInjector(uIOhook, UiohookKey)
  } catch (error) {
    console.warn('KeyboardShortcuts: The global key hook cannot send keys here.', errorMessage(error))
  }
}

/**
 * Windows and macOS only. On Linux a display error would crash the whole process, and the system key sender already
 * releases held modifiers.
 */
export async function loadKeyRobot(): Promise<KeyRobot | undefined> {
  if (process.platform !== 'win32' && process.platform !== 'darwin') return undefined
  try {
    const { default: robot } = await import('@jitsi/robotjs')
    robot.setKeyboardDelay(0)
    robot.setMouseDelay(0)
    console.info('KeyboardShortcuts: Key injector loaded.')
    return robot
  } catch (error) {
    console.warn("KeyboardShortcuts: No key injector; the system's key senders take its place.", errorMessage(error))
  }
}

function ignoreFailure(action: () => void): void {
  try {
    action()
  } catch {}
}
