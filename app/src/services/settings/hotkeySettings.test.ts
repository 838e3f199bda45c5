/*
 * Checks which hotkey strings are accepted, what stored values read as on each platform, and how
 * resetting and corrupt values behave. A fake bridge reads and writes the shared `stored` object,
 * so a test can plant a raw value there and inspect what a save left. The hotkey module is
 * imported through `loadOn`, after the platform is set.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { openTestPage } from '../../../testing/testPages'
import {
  getEnableDoubleTapDictation,
  getMiddleClickDictationMode,
  saveMiddleClickDictationMode,
} from './doubleTapSettings'

let stored: Record<string, unknown>

/** The defaults depend on the platform at the time the module is loaded. */
async function loadOn(platform: NodeJS.Platform) {
  runOn(platform)
  // Without the reset, a later import would return the cached module, with the defaults of the
  // platform that an earlier test chose.
  vi.resetModules()
  return import('./hotkeySettings')
}

beforeEach(() => {
  // The bridge functions look up `stored` at each call, so they see this new object and no values
  // from the previous test.
  stored = {}
  openTestPage({
    desktopAPI: {
      getHotkey: async (key: string) => stored[key],
      saveHotkey: async (key: string, value: unknown) => {
        stored[key] = value
      },
    },
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
})

describe('a hotkey', () => {
  it.each([
    'Control+Space',
    'Command+Option+G',
    'Shift+A',
    'Control+F13',
    'Ctrl+Alt+7',
    ' Control + Space ',
    '__MAC_CONTROL_OPTION__',
  ])('may be "%s"', async (hotkey) => {
    expect((await loadOn('win32')).isValidHotkey(hotkey)).toBe(true)
  })

  it.each([
    '',
    'Space',
    'Control+Shift',
    'Control+A+B',
    'control+a',
    'Control+Plus',
    'Control++',
    'AltGr+A',
    'Alt+F25',
    7,
  ])('cannot be "%s"', async (hotkey) => {
    expect((await loadOn('win32')).isValidHotkey(hotkey)).toBe(false)
  })

  it.each([
    ['win32', 'promptHotkey', '__MAC_CONTROL_OPTION__', 'Control+Alt+C'],
    ['darwin', 'promptHotkey', '__MAC_CONTROL_OPTION__', '__MAC_CONTROL_OPTION__'],
    ['linux', 'promptHotkey', '', 'Control+Alt+C'],
    ['win32', 'pasteLatestHotkey', 'Control+Shift+V', 'Control+Shift+V'],
    ['darwin', 'pasteLatestHotkey', 'Control+Shift+V', 'Command+Shift+V'],
    ['win32', 'pauseHotkey', 'Control+Shift+P', 'Control+Shift+P'],
  ] as const)('on %s, %s "%s" reads as "%s"', async (platform, key, value, read) => {
    const hotkeys = await loadOn(platform)
    stored[key] = value
    expect(await (key === 'pasteLatestHotkey' ? hotkeys.getPasteLatestHotkey() : hotkeys.getPromptHotkey())).toBe(read)
    // Nothing is stored under `promptHotkey` in this row, so the read falls back to `pauseHotkey`
    // and must also copy it over.
    if (key === 'pauseHotkey') expect(stored.promptHotkey).toBe(value)
  })

  it('can be reset to its default', async () => {
    const hotkeys = await loadOn('win32')
    await hotkeys.saveRecordHotkey('Alt+R')
    await hotkeys.resetHotkeysToDefault()
    expect(stored.recordHotkey).toBe('Control+Space')
    // One valid value for each of the six hotkeys, so the reset also writes those that were never
    // saved.
    expect(Object.values(stored).filter(hotkeys.isValidHotkey)).toHaveLength(6)
  })

  it('reads as its default without a window', async () => {
    vi.stubGlobal('window', undefined)
    const hotkeys = await loadOn('darwin')
    expect(await hotkeys.getRecordHotkey()).toBe('Option+Space')
  })
})

it('trigger switches read as their defaults when they are corrupt', async () => {
  // The text 'false' is not a boolean, so it reads as the default, true.
  Object.assign(stored, { enableDoubleTapDictation: 'false', middleClickDictationMode: 'triple' })
  expect([await getEnableDoubleTapDictation(), await getMiddleClickDictationMode()]).toEqual([true, 'double'])
  await saveMiddleClickDictationMode(undefined as never)
  // An unusable value is saved as 'single', although a corrupt stored one reads as 'double'.
  expect(stored.middleClickDictationMode).toBe('single')
})
