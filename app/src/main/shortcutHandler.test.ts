import { EventEmitter } from 'node:events'
import type { BrowserWindow } from 'electron'
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { globalShortcut } from '../../testing/electron'
import { runOn } from '../../testing/platform'
import { patiently } from '../../testing/testRealTime'

const { stored, sent, typed, appState, layouts, emitMainAnalyticsEvent } = vi.hoisted(() => ({
  stored: new Map<string, unknown>(),
  sent: [] as unknown[][],
  /** What keys type on the user's keyboards. */
  typed: new Map<string, string>(),
  appState: {
    toggleIsRecording: vi.fn(),
    noteStopWasNoticed: vi.fn(),
    reportRefusedTrigger: vi.fn(),
    getIsRecording: () => false,
    addRecordingStateListener: vi.fn<(follow: (state: { isRecording: boolean }) => void) => () => void>(() => vi.fn()),
  },
  layouts: {
    watchKeyboardLayouts: vi.fn<(onChange: () => void) => () => void>(() => vi.fn()),
    isAnyKeyHeld: vi.fn(() => false),
  },
  emitMainAnalyticsEvent: vi.fn(),
}))
vi.mock('./storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('./messaging/channels', () => ({ sendToWindows: (...message: unknown[]) => sent.push(message) }))
vi.mock('./appState', () => appState)
vi.mock('./triggers/keyboardLayouts', () => ({ ...layouts, findTypedCharacter: (keys: string) => typed.get(keys) }))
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
  sent.length = 0
  return handler
}
const setRecording = (isRecording: boolean) => appState.addRecordingStateListener.mock.lastCall?.[0]({ isRecording })

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  stored.clear()
  typed.clear()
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
    const { getHotkeyRefusal } = await startOn('win32')
    const refusals = ['Control+Space', 'Escape', 'Control+Delete', 'Control+G'].map(getHotkeyRefusal)
    expect(refusals).toEqual(['unavailable', 'unsupported', 'unavailable', undefined])
    expect([...hotkeys.keys()]).toEqual(['Control+Alt+C', 'Control+Alt+V', 'Control+G'])
    expect(emitMainAnalyticsEvent).toHaveBeenCalledExactlyOnceWith('global_shortcut_registration_failed', {
      shortcut_kind: 'dictation',
      accelerator: 'Control+Space',
      reason: 'registration-failed',
    })
  })
})

test('a cancel hotkey that types a space is taken from other programs only during a recording', async () => {
  // A user of a Polish keyboard, who still holds AltGr for the space after "są".
  typed.set('Control+Alt+Space', ' ')
  const { getHotkeyRefusal, unregisterGlobalShortcuts } = await startOn('win32')
  const isTaken = () => hotkeys.has('Control+Alt+Space')
  expect([isTaken(), getHotkeyRefusal('Control+Alt+Space')]).toEqual([false, undefined])
  for (const isRecording of [true, true, false, false, true]) {
    setRecording(isRecording)
    expect(isTaken()).toBe(isRecording)
  }

  setRecording(false)
  // Another program can take the keys now, and give them back.
  taken.add('Control+Alt+Space')
  setRecording(true)
  expect(getHotkeyRefusal('Control+Alt+Space')).toBe('unavailable')
  taken.clear()
  setRecording(true)
  expect([isTaken(), getHotkeyRefusal('Control+Alt+Space')]).toEqual([true, undefined])

  // The user still holds the keys that cancelled the recording.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  layouts.isAnyKeyHeld.mockReturnValue(true)
  setRecording(false)
  vi.advanceTimersByTime(3000)
  expect(isTaken()).toBe(true)
  layouts.isAnyKeyHeld.mockReturnValue(false)
  vi.advanceTimersByTime(100)
  expect(isTaken()).toBe(false)

  unregisterGlobalShortcuts()
  expect(appState.addRecordingStateListener.mock.results[0]?.value).toHaveBeenCalled()
})

test('a hotkey that types a character is not registered, also after a keyboard was added', async () => {
  stored.set('recordHotkey', 'Control+Alt+S')
  typed.set('Control+Alt+S', 'ś')
  const { getHotkeyRefusal } = await startOn('win32')
  expect(getHotkeyRefusal('Control+Alt+S')).toEqual({ character: 'ś' })
  const others = ['Control+Alt+Space', 'Control+Alt+C', 'Control+Tab', 'Control+Alt+V', 'Control+G']
  expect([...hotkeys.keys()]).toEqual(others)

  typed.set('Control+Alt+V', '@')
  layouts.watchKeyboardLayouts.mock.lastCall?.[0]()
  expect([...hotkeys.keys()]).toEqual(others.filter((keys) => keys !== 'Control+Alt+V'))
  expect(sent).toEqual([[['main', 'microphone'], 'hotkey-changed']])
  expect(stored.get('recordHotkey')).toBe('Control+Alt+S')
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
