/** Key injectors that need no process of their own. They use native packages, which may be missing. */
import { errorMessage } from '../../shared/errors'
import { createWindowsInjector } from './windowsKeys'

export interface KeyInjector {
  /** Sends the key and its modifiers as one chord. */
  tap(key: string, modifiers: readonly string[]): void
  /** Missing where `tap` lifts the modifiers that the user holds. */
  release?(modifier: string): void
  /** Types a text key by key. */
  type?(text: string): void
}

/** On Linux a display error would crash the whole process, so only the system key sender is used there. */
export async function loadKeyInjector(): Promise<KeyInjector | undefined> {
  const create = { win32: createWindowsInjector, darwin: createMacInjector }[process.platform as string]
  if (!create) return undefined
  try {
    const injector = await create()
    console.info('KeyboardShortcuts: Key injector loaded.')
    return injector
  } catch (error) {
    console.warn("KeyboardShortcuts: No key injector; the system's key senders take its place.", errorMessage(error))
  }
}

async function createMacInjector(): Promise<KeyInjector> {
  const { default: robot } = await import('@jitsi/robotjs')
  robot.setKeyboardDelay(0)
  const release = (modifier: string) => robot.keyToggle(modifier, 'up')
  return {
    tap(key, modifiers) {
      try {
        robot.keyTap(key, [...modifiers])
      } finally {
        // The package's own release leaves them held, and the next click would be a Command+click.
        modifiers.forEach(release)
      }
    },
    release,
  }
}
