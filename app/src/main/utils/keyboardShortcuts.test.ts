import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { clearInputMute, isInputMuted } from './inputInjectionMute'
import {
  releaseHeldModifiers,
  sendCopyShortcut,
  sendKeyCombo,
  sendPasteShortcut,
  setupKeyInjection,
  typeText,
} from './keyboardShortcuts'
import { recordKeyDown, recordKeyUp, startModifierTracking, stopModifierTracking } from './physicalModifierState'
import { keystrokeCommand, sendThroughSystem } from './systemKeySender'

const { hook, robot } = vi.hoisted(() => ({
  hook: { keyTap: vi.fn(), keyToggle: vi.fn() },
  robot: {
    keyTap: vi.fn(),
    keyToggle: vi.fn(),
    typeString: vi.fn(),
    setKeyboardDelay: vi.fn(),
    setMouseDelay: vi.fn(),
  },
}))
vi.mock('uiohook-napi', () => ({
  uIOhook: hook,
  UiohookKey: { C: 46, V: 47, Ctrl: 29, Shift: 42, Alt: 56, Meta: 3675 },
}))
vi.mock('@jitsi/robotjs', () => ({ default: robot }))
vi.mock('./systemKeySender', async (original) => ({ ...(await original<object>()), sendThroughSystem: vi.fn() }))

const setupOn = (platform: NodeJS.Platform) => {
  runOn(platform)
  return setupKeyInjection()
}
const fail = () => {
  throw new Error('Refused by the system')
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => {
  stopModifierTracking()
  clearInputMute()
  vi.unstubAllEnvs()
  vi.resetAllMocks()
  vi.useRealTimers()
})

describe('a chord', () => {
  test.each([true, false])('on macOS counts as sent only with the Accessibility permission: %s', async (isTrusted) => {
    await setupOn('darwin')
    systemPreferences.isTrustedAccessibilityClient.mockReturnValue(isTrusted)
    expect(await sendKeyCombo('v', ['command'])).toBe(isTrusted)
  })

  test('on Windows goes through the key hook', async () => {
    await setupOn('win32')
    expect(await sendCopyShortcut()).toBe(true)
    expect(await sendKeyCombo('v', ['command', 'shift', 'alt'])).toBe(true)
    expect(hook.keyTap.mock.calls).toEqual([
      [46, [29]],
      [47, [3675, 42, 56]],
    ])
    expect(robot.keyTap).not.toHaveBeenCalled()
  })

  test.each(['enter', 'v'])('falls back to the next injector when the hook cannot map or send it: %s', async (key) => {
    hook.keyTap.mockImplementation(fail)
    await setupOn('win32')
    expect(await sendKeyCombo(key, ['control'])).toBe(true)
    expect(robot.keyTap).toHaveBeenCalledExactlyOnceWith(key, ['control'])
    // A chord that failed halfway leaves no modifier down.
    expect(hook.keyToggle.mock.calls).toEqual(key === 'v' ? [[29, 'up']] : [])
  })

  test('falls back to the system key sender, and reports when that fails too', async () => {
    robot.keyTap.mockImplementation(fail)
    await setupOn('darwin')
    expect(await sendCopyShortcut()).toBe(true)
    expect(sendThroughSystem).toHaveBeenCalledExactlyOnceWith('c', ['command'])
    vi.mocked(sendThroughSystem).mockRejectedValue(new Error('No permission'))
    expect(await sendCopyShortcut()).toBe(false)
  })

  test('mutes the key listener, for longer when a child process sends it', async () => {
    await setupOn('win32')
    await sendCopyShortcut()
    vi.advanceTimersByTime(399)
    expect(isInputMuted()).toBe(true)
    vi.advanceTimersByTime(1)
    expect(isInputMuted()).toBe(false)

    await setupOn('linux')
    await sendCopyShortcut()
    vi.advanceTimersByTime(1999)
    expect(isInputMuted()).toBe(true)
  })

  test.each([
    [
      'darwin',
      ['command'],
      '/usr/bin/osascript',
      'tell application "System Events" to keystroke "v" using {command down}',
    ],
    [
      'darwin',
      ['Ctrl', 'control', 'hyper'],
      '/usr/bin/osascript',
      'tell application "System Events" to keystroke "v" using {control down}',
    ],
    ['darwin', [], '/usr/bin/osascript', 'tell application "System Events" to keystroke "v"'],
    ['win32', ['control', 'command'], 'powershell', /SendWait\('\^v'\)$/],
    ['win32', ['alt', 'shift'], 'powershell', /SendWait\('\+%v'\)$/],
    ['linux', ['control'], 'xdotool', 'ctrl+v'],
  ] as const)('is formatted for the system key sender: %s %j', (platform, modifiers, program, script) => {
    const [command, args] = keystrokeCommand(platform, 'v', modifiers)
    expect(command).toBe(program)
    expect(args.at(-1)).toMatch(script)
  })
})

describe('held modifiers', () => {
  test('on Windows are released when their state is unknown, except Alt, whose release opens menus', async () => {
    await setupOn('win32')
    expect(releaseHeldModifiers(['alt', 'shift', 'command'])).toBe(2)
    expect(hook.keyToggle.mock.calls).toEqual([
      [42, 'up'],
      [3675, 'up'],
    ])
  })

  test('on Windows are released only when the user holds them', async () => {
    await setupOn('win32')
    startModifierTracking()
    recordKeyDown(56)
    expect(releaseHeldModifiers(['alt', 'shift', 'command'])).toBe(1)
    expect(hook.keyToggle.mock.calls).toEqual([[56, 'up']])
  })

  test('are released before Paste, followed by a short delay', async () => {
    await setupOn('darwin')
    const sent = sendPasteShortcut()
    expect(robot.keyToggle.mock.calls).toEqual([
      ['control', 'up'],
      ['alt', 'up'],
      ['shift', 'up'],
    ])
    await vi.advanceTimersByTimeAsync(19)
    expect(robot.keyTap).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(await sent).toBe(true)
    expect(robot.keyTap).toHaveBeenCalledExactlyOnceWith('v', ['command'])
  })
})

test('Paste lets the user finish a hotkey, but does not wait for a key that stays down', async () => {
  await setupOn('win32')
  startModifierTracking()
  recordKeyDown(29)
  const sent = sendPasteShortcut()
  await vi.advanceTimersByTimeAsync(100)
  expect(hook.keyTap).not.toHaveBeenCalled()
  recordKeyUp(29)
  await vi.advanceTimersByTimeAsync(10)
  expect(await sent).toBe(true)

  recordKeyDown(29)
  const next = sendPasteShortcut()
  await vi.advanceTimersByTimeAsync(300)
  expect(await next).toBe(true)
})

test('typing a text mutes the key listener for its expected duration', async () => {
  vi.stubEnv('VUDEDIR_KEY_INJECTOR', 'robotjs')
  await setupOn('win32')
  expect(typeText('x'.repeat(100))).toBe(true)
  vi.advanceTimersByTime(1199)
  expect(isInputMuted()).toBe(true)
  vi.advanceTimersByTime(1)
  expect(isInputMuted()).toBe(false)

  await setupOn('linux')
  expect(typeText('x')).toBe(false)
})
