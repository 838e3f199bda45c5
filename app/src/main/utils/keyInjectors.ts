/** Key injectors that need no process of their own. They use a native package, which may be missing. */
import { errorMessage } from '../../shared/errors'
import { createMacInjector } from './macKeys'
import { createWindowsInjector } from './windowsKeys'

export interface KeyInjector {
  /** Sends the key and its modifiers as one chord. */
  tap(key: string, modifiers: readonly string[]): void
  /** Missing where `tap` lifts the modifiers that the user holds. */
  release?(modifier: string): void
  /** Types a text key by key. */
  type?(text: string): void
}

/** Linux has only the system key sender. */
export function loadKeyInjector(): KeyInjector | undefined {
  const create = { win32: createWindowsInjector, darwin: createMacInjector }[process.platform as string]
  if (!create) return undefined
  try {
    const injector = create()
    console.info('KeyboardShortcuts: Key injector loaded.')
    return injector
  } catch (error) {
    console.warn("KeyboardShortcuts: No key injector; the system's key senders take its place.", errorMessage(error))
  }
}
