/*
 * Drives the key-sending functions on a chosen platform and checks which key events result. Native
 * calls go to fakes that record events in desktop.sent and mac.sent; tests set other fields of
 * these fakes to choose the layout, the held keys, the program in front or a failure. Tests that
 * send keys call setupOn first, because the injector is kept in module state, and they advance a
 * fake clock to pass the waits and mutes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { mac, resetMac } from '../../../testing/testMacCalls'
import { desktop, resetDesktop } from '../../../testing/testWindowsCalls'
import { clearInputMute, isInputMuted } from './inputInjectionMute'
import {
  keepMenuClosed,
  sendCopyShortcut,
  sendKeyCombo,
  sendPasteShortcut,
  setupKeyInjection,
  typeText,
} from './keyboardShortcuts'
import { recordKeyDown, recordKeyUp, startModifierTracking, stopModifierTracking } from './physicalModifierState'
import { runProgram } from './runProgram'
import { keystrokeCommand, sendThroughSystem } from './systemKeySender'

vi.mock('./macCalls', () => import('../../../testing/testMacCalls'))
vi.mock('./windowsCalls', () => import('../../../testing/testWindowsCalls'))
// Only the sending is replaced. The real keystrokeCommand stays, so its formatting can be tested
// below.
vi.mock('./systemKeySender', async (original) => ({ ...(await original<object>()), sendThroughSystem: vi.fn() }))
vi.mock('./runProgram', () => ({ runProgram: vi.fn() }))

/**
 * The platform must be set first, since the injector is chosen by it. On Linux this clears an
 * injector left by an earlier setup.
 */
const setupOn = (platform: NodeJS.Platform) => {
  runOn(platform)
  return setupKeyInjection()
}

const KEY_NAMES: Record<number, string> = {
  160: 'Shift',
  161: 'right Shift',
  162: 'Ctrl',
  164: 'Alt',
  165: 'right Alt',
  91: 'Win',
  45: 'Insert',
  232: 'none',
}
const MAC_KEY_NAMES: Record<number, string> = { 55: 'Command', 56: 'Shift', 58: 'Option', 59: 'Control' }
/** What macOS was told. Letters are key codes. */
const macKeysSent = () =>
  mac.sent.map(({ code, isDown, flags }) => {
    // A code outside the table stays a number, so 9 prints as "9", or as "9 with Command" when the
    // Command flag is set.
    const key = MAC_KEY_NAMES[code] ?? code
    return `${isDown ? '' : '-'}${key}${flags === 0x100000 ? ' with Command' : flags || ''}`
  })

/** What Windows was told, one string for each call: "Ctrl V -V -Ctrl". */
const keysSent = () =>
  desktop.sent.map((events) =>
    events.map(({ code, flags }) => `${flags & 2 ? '-' : ''}${KEY_NAMES[code] ?? String.fromCharCode(code)}`).join(' '),
  )

// The clock must be fake before any key is sent, because mutes and waits are measured with it. The
// empty answer of runProgram means that on Linux no window is found in front.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  resetDesktop()
  resetMac()
  vi.mocked(runProgram).mockResolvedValue('')
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
})
// Key tracking and the mute live in modules and outlast a test, so they are cleared here. The
// reset also removes the answer of runProgram, which is why it is set before each test.
afterEach(() => {
  stopModifierTracking()
  clearInputMute()
  vi.resetAllMocks()
  vi.useRealTimers()
})

describe('a chord', () => {
  // The chord is attempted in both cases; only the returned value follows the permission.
  test.each([true, false])('on macOS counts as sent only with the Accessibility permission: %s', async (isTrusted) => {
    await setupOn('darwin')
    systemPreferences.isTrustedAccessibilityClient.mockReturnValue(isTrusted)
    expect(await sendKeyCombo('v', ['command'])).toBe(isTrusted)
  })

  const DVORAK = { 34: 'c', 47: 'v' }
  const AMERICAN = { 8: 'c', 9: 'v' }
  // The last two columns are the key codes expected for C and V. The layout with Command held
  // decides, and 8 and 9 are used when it lacks the letter or cannot be read.
  test.each([
    ['an American layout', { plain: AMERICAN, withCommand: AMERICAN }, 8, 9],
    ['Dvorak', { plain: DVORAK, withCommand: DVORAK }, 34, 47],
    ['Dvorak that turns American while Command is held', { plain: DVORAK, withCommand: AMERICAN }, 8, 9],
    ['a layout that has neither letter', { plain: {}, withCommand: {} }, 8, 9],
    ['an input method whose layout has no data', undefined, 8, 9],
  ])('on macOS presses the right key with %s', async (_, layout, copy, paste) => {
    await setupOn('darwin')
    mac.layout = layout
    expect([await sendKeyCombo('c', ['command']), await sendKeyCombo('v', ['command'])]).toEqual([true, true])
    const chord = (code: number) => ['Command', `${code}`, `-${code}`].map((key) => `${key} with Command`)
    // The closing Command release carries no flag, because Command is no longer down by then.
    expect(macKeysSent()).toEqual([...chord(copy), '-Command', ...chord(paste), '-Command'])
    expect(mac.references.size).toBe(0)
  })

  test('on macOS leaves no modifier down when it fails halfway', async () => {
    await setupOn('darwin')
    // Refusing code 9 makes the injector throw after Command went down. The expected release shows
    // that it cleans up first; only then does the chord go to the system key sender.
    mac.refusedCodes = [9]
    await sendKeyCombo('v', ['command'])
    expect(macKeysSent()).toEqual(['Command with Command', '-Command'])
    expect(sendThroughSystem).toHaveBeenCalledExactlyOnceWith('v', ['command'])
  })

  test('on Windows is one call, with the scan codes of the layout in use', async () => {
    await setupOn('win32')
    expect(await sendKeyCombo('v', ['control', 'shift'])).toBe(true)
    // One inner array is one call, so no other input can be told apart from it by a second entry.
    // The fake's scan codes are the key code plus 100, as 86 gives 186, and flag 2 marks a
    // release.
    expect(desktop.sent).toEqual([
      [
        { code: 162, scanCode: 262, flags: 0 },
        { code: 160, scanCode: 260, flags: 0 },
        { code: 86, scanCode: 186, flags: 0 },
        { code: 86, scanCode: 186, flags: 2 },
        { code: 162, scanCode: 262, flags: 2 },
        { code: 160, scanCode: 260, flags: 2 },
      ],
    ])
  })

  test('on Windows first closes an open menu, which would swallow it', async () => {
    await setupOn('win32')
    desktop.isMenuOpen = true
    await sendPasteShortcut()
    expect(keysSent()).toEqual(['Alt -Alt Ctrl V -V -Ctrl'])
  })

  test('falls back to the system key sender, and reports when that fails too', async () => {
    await setupOn('win32')
    // The injector's error is caught and the system key sender takes over, so Copy still succeeds.
    // It returns false only once that sender rejects too.
    desktop.failure = new Error('Refused by the system')
    expect(await sendCopyShortcut()).toBe(true)
    expect(sendThroughSystem).toHaveBeenCalledExactlyOnceWith('c', ['control'])
    vi.mocked(sendThroughSystem).mockRejectedValue(new Error('No permission'))
    expect(await sendCopyShortcut()).toBe(false)
  })

  test('mutes the key listener, for longer when a child process sends it', async () => {
    await setupOn('win32')
    await sendCopyShortcut()
    // The mute lasts 400 ms and its end is exclusive: still muted at 399, over at 400.
    vi.advanceTimersByTime(399)
    expect(isInputMuted()).toBe(true)
    vi.advanceTimersByTime(1)
    expect(isInputMuted()).toBe(false)

    await setupOn('linux')
    await sendCopyShortcut()
    // Without an injector the mute is 2000 ms. The 400 ms mute set after the sender finishes must
    // not shorten it.
    vi.advanceTimersByTime(1999)
    expect(isInputMuted()).toBe(true)
  })

  // Modifier names are normalized: Ctrl and control count once, and hyper is dropped, as is
  // command on Windows. In the SendWait text ^ is Ctrl, + is Shift and % is Alt.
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
  test('on Windows are lifted for a shortcut, on the side where they are held', async () => {
    await setupOn('win32')
    // The tap of key 232 comes while Alt is still down, since releasing Alt alone would open the
    // menu bar. It is repeated after the modifiers go down again, for the user's own release
    // later.
    desktop.held = [165, 161]
    expect(await sendPasteShortcut()).toBe(true)
    const lifted = 'none -none -right Shift -right Alt'
    expect(keysSent()).toEqual([`${lifted} Ctrl V -V -Ctrl right Shift right Alt none -none`])
  })

  test('of a hotkey that is still held go down again, or its repeating key would replace the selection', async () => {
    await setupOn('win32')
    desktop.held = [162, 164, 67]
    expect(await sendCopyShortcut()).toBe(true)
    expect(keysSent()).toEqual(['none -none -Ctrl -Alt Ctrl C -Ctrl Ctrl Alt none -none'])
  })

  test('are released before Paste, followed by a short delay', async () => {
    await setupOn('darwin')
    const sent = sendPasteShortcut()
    const released = ['-Control', '-Option', '-Shift']
    // One millisecond before the 20 ms delay ends, only the releases may have been sent. Command
    // is not among them, because the chord itself uses it.
    await vi.advanceTimersByTimeAsync(19)
    expect(macKeysSent()).toEqual(released)
    await vi.advanceTimersByTimeAsync(1)
    expect(await sent).toBe(true)
    expect(macKeysSent().slice(released.length, -1)).toEqual(['Command', '9', '-9'].map((key) => `${key} with Command`))
  })
})

test('Paste lets the user finish a hotkey, but does not wait for a key that stays down', async () => {
  await setupOn('win32')
  startModifierTracking()
  recordKeyDown(29)
  const sent = sendPasteShortcut()
  // Paste checks every 10 ms whether a modifier is held. The key goes up after the check at 100
  // ms, so the check at 110 ms lets Paste continue.
  await vi.advanceTimersByTimeAsync(100)
  expect(keysSent()).toEqual([])
  recordKeyUp(29)
  await vi.advanceTimersByTimeAsync(10)
  expect(await sent).toBe(true)

  recordKeyDown(29)
  const next = sendPasteShortcut()
  // This time the key is never released, so the wait runs to its limit of 300 ms and Paste is sent
  // anyway.
  await vi.advanceTimersByTimeAsync(300)
  expect(await next).toBe(true)
})

describe('on Windows Copy never interrupts a terminal, and Paste arrives there', () => {
  // An undefined copy means that Copy must refuse. Alacritty is recognized by its file name, not
  // its window class. CodeCharge gets the ordinary keys because the patterns match whole names, so
  // "code" does not cover it.
  test.each([
    ['Notepad', 'C:\\Windows\\notepad.exe', 'Ctrl C -C -Ctrl', 'Ctrl V -V -Ctrl'],
    ['ConsoleWindowClass', 'C:\\Windows\\System32\\cmd.exe', undefined, 'Shift Insert -Insert -Shift'],
    ['mintty', 'C:\\Program Files\\Git\\usr\\bin\\mintty.exe', undefined, 'Shift Insert -Insert -Shift'],
    ['Window Class', 'C:\\Program Files\\Alacritty\\alacritty.exe', undefined, 'Shift Insert -Insert -Shift'],
    ['Chrome_WidgetWin_1', 'C:\\Programs\\Microsoft VS Code\\Code.exe', 'Ctrl Insert -Insert -Ctrl', 'Ctrl V -V -Ctrl'],
    ['TscShellContainerClass', 'C:\\Windows\\System32\\mstsc.exe', 'Ctrl Insert -Insert -Ctrl', 'Ctrl V -V -Ctrl'],
    ['Chrome_WidgetWin_1', 'C:\\Program Files\\Codec\\CodeCharge.exe', 'Ctrl C -C -Ctrl', 'Ctrl V -V -Ctrl'],
  ])('%s of %s', async (windowClass, program, copy, paste) => {
    await setupOn('win32')
    Object.assign(desktop, { windowClass, program })
    expect(await sendCopyShortcut()).toBe(copy !== undefined)
    expect(await sendPasteShortcut()).toBe(true)
    // A refused Copy must leave no event at all, so its undefined entry is dropped and only Paste
    // remains.
    expect(keysSent()).toEqual([copy, paste].filter(Boolean))
  })
})

test('no Copy is sent to a program that runs as administrator', async () => {
  await setupOn('win32')
  // The fake then refuses the probe message, which makes Copy stop before any key is injected.
  desktop.isAdministrator = true
  expect([await sendCopyShortcut(), keysSent()]).toEqual([false, []])
})

test('while Alt is held for a gesture, a tap of Ctrl keeps the menu closed, on Windows only', async () => {
  await setupOn('win32')
  keepMenuClosed()
  expect([keysSent(), isInputMuted()]).toEqual([['Ctrl -Ctrl'], true])
  await setupOn('darwin')
  keepMenuClosed()
  expect(macKeysSent()).toEqual([])
})

test('typing a text mutes the key listener for its expected duration', async () => {
  await setupOn('win32')
  // The mute allows 12 ms for each character, kept between 1000 and 3000 ms: 100 characters give
  // 1200 ms.
  expect(typeText('x'.repeat(100))).toBe(true)
  vi.advanceTimersByTime(1199)
  expect(isInputMuted()).toBe(true)
  vi.advanceTimersByTime(1)
  expect(isInputMuted()).toBe(false)

  await setupOn('linux')
  // Linux has no injector to type with, so the call reports false.
  expect(typeText('x')).toBe(false)
})
