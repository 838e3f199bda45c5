import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { globalShortcut } from '../../testing/electron'
import { runOn } from '../../testing/platform'
import { patiently } from '../../testing/testRealTime'

const { stored, sent, appState, emitMainAnalyticsEvent } = vi.hoisted(() => ({
  stored: new Map<string, unknown>(),
  sent: [] as unknown[][],
  appState: { toggleIsRecording: vi.fn(), reportRefusedTrigger: vi.fn() },
  emitMainAnalyticsEvent: vi.fn(),
}))
vi.mock('./storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('./messaging/channels', () => ({ sendToWindows: (...message: unknown[]) => sent.push(message) }))
vi.mock('./appState', () => appState)
vi.mock('./triggers/triggerSwitches', () => ({ restartTriggerListener: vi.fn() }))
vi.mock('./doubleTapHandler', () => ({ stopDoubleTapListener: vi.fn() }))
vi.mock('./diagnostics/mainAnalytics', () => ({ emitMainAnalyticsEvent }))
vi.mock('./triggers/promptTrigger', () => ({ triggerPromptRecording: vi.fn() }))
vi.mock('./triggers/selectionCapture', async () => ({
  captureSelectedText: async () => ' a word ',
  getModifiersToRelease: () => [],
}))

const { hotkeys, taken, invalid } = globalShortcut
/** The defaults are chosen as the modules load. */
async function startOn(platform: NodeJS.Platform) {
  runOn(platform)
  vi.resetModules()
  const handler = await import('./shortcutHandler')
  handler.registerGlobalShortcuts()
  return handler
}

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  stored.clear()
  sent.length = 0
})
afterEach(() => {
  vi.clearAllMocks()
})

describe('a hotkey', () => {
  test('sends its action to the windows', async () => {
    await startOn('win32')
    const press = (accelerator: string) => hotkeys.get(accelerator)?.()
    press('Control+Space')
    press('Control+Alt+Space')
    press('Control+Tab')
    press('Control+Alt+V')
    press('Control+G')
    expect(appState.toggleIsRecording).toHaveBeenCalledExactlyOnceWith({ triggerSource: 'global_shortcut' })
    await vi.waitFor(
      () =>
        expect(sent).toEqual([
          [['main', 'microphone'], 'cancel-recording', { source: 'cancel-hotkey' }],
          [['main', 'microphone'], 'regenerate-latest-transcript'],
          [['main', 'microphone'], 'paste-latest-transcript'],
          [['main'], 'add-to-glossary', 'a word'],
        ]),
      patiently,
    )
  })

  test('does nothing during onboarding', async () => {
    await startOn('linux')
    const { setOnboardingActive } = await import('./triggers/onboarding')
    setOnboardingActive(true)
    for (const press of hotkeys.values()) press()
    expect(sent).toEqual([])
    expect(appState.toggleIsRecording).not.toHaveBeenCalled()
    expect(appState.reportRefusedTrigger.mock.calls).toEqual([
      ['global_shortcut', 'transcription', 'onboarding-active'],
    ])
  })

  test('that was changed works after re-registration', async () => {
    const { registerGlobalShortcuts, reregisterGlobalShortcuts, unregisterGlobalShortcuts } = await startOn('win32')
    stored.set('recordHotkey', 'Control+F9')
    registerGlobalShortcuts()
    expect(hotkeys.has('Control+Space')).toBe(true)
    reregisterGlobalShortcuts()
    expect([hotkeys.has('Control+Space'), hotkeys.has('Control+F9')]).toEqual([false, true])
    unregisterGlobalShortcuts()
    expect(hotkeys.size).toBe(0)
    reregisterGlobalShortcuts()
    expect(hotkeys.size).toBe(0)
  })

  test.each(['resume', 'blur', 'reregister'] as const)('is suspended with the gestures until: %s', async (end) => {
    const handler = await startOn('win32')
    const { restartTriggerListener } = await import('./triggers/triggerSwitches')
    const { stopDoubleTapListener } = await import('./doubleTapHandler')
    const window = new EventEmitter() as BrowserWindow
    vi.clearAllMocks()
    handler.suspendGlobalShortcuts(window)
    expect(globalShortcut.isSuspended()).toBe(true)
    expect(stopDoubleTapListener).toHaveBeenCalled()
    expect(restartTriggerListener).not.toHaveBeenCalled()

    if (end === 'resume') handler.resumeGlobalShortcuts()
    else if (end === 'blur') window.emit('blur')
    else handler.reregisterGlobalShortcuts()
    expect([globalShortcut.isSuspended(), hotkeys.size, window.listenerCount('blur')]).toEqual([false, 6, 0])
    expect(restartTriggerListener).toHaveBeenCalled()
  })

  test('that fails to register does not affect the others, and a failed dictation hotkey is reported', async () => {
    stored.set('cancelHotkey', 'Escape').set('regenerateHotkey', 'Control+Delete')
    invalid.add('Control+Delete')
    taken.add('Control+Space')
    const { isShortcutRefused } = await startOn('win32')
    expect(['Control+Space', 'Control+Delete', 'Control+G'].map(isShortcutRefused)).toEqual([true, true, false])
    expect([...hotkeys.keys()]).toEqual(['Control+Alt+C', 'Control+Alt+V', 'Control+G'])
    expect(emitMainAnalyticsEvent).toHaveBeenCalledExactlyOnceWith('global_shortcut_registration_failed', {
      shortcut_kind: 'dictation',
      accelerator: 'Control+Space',
      reason: 'registration-failed',
    })
  })
})

describe('stored hotkeys', () => {
  test('from earlier versions are migrated', async () => {
    stored.set('promptHotkey', '  ').set('pauseHotkey', 'Control+F8')
    await startOn('win32')
    expect(hotkeys.has('Control+F8')).toBe(true)
    expect(Object.fromEntries(stored)).toEqual({ promptHotkey: 'Control+F8' })
  })

  test('leave the chord to the key listener on macOS, and replace it with the default elsewhere', async () => {
    stored.set('promptHotkey', '__MAC_CONTROL_OPTION__')
    await startOn('darwin')
    expect(hotkeys.size).toBe(5)
    hotkeys.clear()
    await startOn('win32')
    expect(hotkeys.has('Control+Alt+C')).toBe(true)
  })

  test('for paste-latest fall back to the default on macOS when the keys are taken', async () => {
    stored.set('pasteLatestHotkey', 'Command+Shift+P')
    taken.add('Command+Shift+P')
    await startOn('darwin')
    expect(hotkeys.has('Command+Shift+V')).toBe(true)
    expect(stored.get('pasteLatestHotkey')).toBe('Command+Shift+V')
  })
})
