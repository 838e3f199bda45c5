/*
 * Feeds an in-memory key hook with key, mouse and wheel events on a fake clock, and checks which
 * gesture callbacks the listener fires and in what order. `listenOn` sets the platform, starts the
 * listener and lets its warm-up pass; `act` then turns each step of a test into events or a pause,
 * and the callbacks add their names to `happened`. The listener, the input mute and the key
 * tracking live in their modules, so each test has to end by stopping the listener and clearing
 * the mute.
 */
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../testing/electron'
import { runOn } from '../../testing/platform'
import { mac } from '../../testing/testMacCalls'
import { type ListenerOptions, startDoubleTapListener, stopDoubleTapListener } from './doubleTapHandler'
import type { KeyHook } from './triggers/keyHook'
import { clearInputMute, muteInputListeners } from './utils/inputInjectionMute'
import { isKeyTrackingActive, isModifierHeld } from './utils/physicalModifierState'

/**
 * Vitest lifts the vi.mock calls above the imports, so an object that a mock factory uses has to
 * be created with vi.hoisted.
 */
const { suppressor } = vi.hoisted(() => ({
  suppressor: { start: vi.fn(), stop: vi.fn(), notePassivePress: vi.fn(), reportPress: () => {} },
}))
vi.mock('./messaging/channels', () => ({ sendToWindow: vi.fn() }))
vi.mock('./utils/macCalls', () => import('../../testing/testMacCalls'))
vi.mock('./utils/middleClickSuppression', async (original) => ({
  ...(await original<object>()),
  // Keeps the listener's own callback, so that a test can report a wheel click as the suppressor
  // would.
  createMiddleClickSuppressor: (onPress: () => void) => {
    suppressor.reportPress = onPress
    return suppressor
  },
}))

const [ALT, RIGHT_ALT, CONTROL, RIGHT_CONTROL, TAB] = [56, 3640, 29, 3613, 15]

let hook: KeyHook & EventEmitter
let happened: string[]

const note = (name: string) => () => void happened.push(name)
const actions: Omit<ListenerOptions, 'middleClickMode'> = {
  onDoubleTap: note('double tap'),
  onFirstTap: note('first tap'),
  onHoldCancel: note('hold'),
  onPromptChord: note('chord'),
  onContextDoubleTap: note('question'),
  onMiddleClick: note('click'),
}

/** Starts the listener and, unless the test asks otherwise, skips its warm-up second. */
function listenOn(platform: NodeJS.Platform, options: Partial<ListenerOptions> = {}, warmUpMs = 1000) {
  // The platform has to be set before the start, since the listener behaves differently on each
  // one.
  runOn(platform)
  const isStarted = startDoubleTapListener(hook, { ...actions, middleClickMode: 'single', ...options })
  pass(warmUpMs)
  return isStarted
}

/**
 * Advances the faked Date as well as the timers, and runs the timers that fall due on the way.
 */
const pass = (ms: number) => void vi.advanceTimersByTime(ms)
const press = (keycode: number) => void hook.emit('keydown', { keycode })
const release = (keycode: number) => void hook.emit('keyup', { keycode })
const click = (button = 3) => void hook.emit('mousedown', { button })
function tap(keycode: number, heldMs = 50) {
  press(keycode)
  pass(heldMs)
  release(keycode)
}

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  happened = []
  // A new emitter for each test, so `eventNames()` shows only what the listener itself has
  // attached.
  hook = Object.assign(new EventEmitter(), { start: vi.fn(), stop: vi.fn() }) as never
})
afterEach(() => {
  stopDoubleTapListener()
  clearInputMute()
  vi.useRealTimers()
  vi.clearAllMocks()
})

describe('taps of the dictation keys', () => {
  // All steps share one clock. [[ALT], 450, [ALT]] releases the key at 50 and 550 ms, 500 ms apart
  // and still a double tap, while a pause of 950 puts the releases 1000 ms apart and gives two
  // first taps. A finished pair is used up, so a third tap begins a new one. A first tap held for
  // 350 ms is not announced, yet it can still open a double tap.
  test.each([
    ['one on each Alt key', [[ALT], 450, [RIGHT_ALT]], ['first tap', 'double tap']],
    ['three', [[ALT], 450, [ALT], 250, [ALT]], ['first tap', 'double tap', 'first tap']],
    ['two that are too far apart', [[ALT], 950, [ALT]], ['first tap', 'first tap']],
    ['one reported twice', [[ALT], 20, [ALT, 10], 190, [ALT]], ['first tap', 'double tap']],
    ['a slow first one', [[ALT, 350], 450, [ALT]], ['double tap']],
    ['a hold followed by a tap', [[ALT, 5000], 100, [ALT]], ['hold', 'first tap']],
    ['a click between two', [[ALT], 100, 'click', 100, [ALT]], ['first tap', 'click', 'first tap']],
    ['a swallowed click between two', [[ALT], 100, 'swallowed', 100, [ALT]], ['first tap', 'click', 'first tap']],
    ['a turn of the wheel between two', [[ALT], 100, 'wheel', 100, [ALT]], ['first tap', 'first tap']],
    ['another key between two', [[ALT], 100, [TAB], 100, [ALT]], ['first tap', 'first tap']],
  ] as [string, Step[], string[]][])('%s', (_case, steps, expected) => {
    listenOn('win32', { onContextDoubleTap: undefined })
    steps.forEach(act)
    expect(happened).toEqual(expected)
  })

  test('two are recognised after a paste even if the clock was set back', () => {
    listenOn('win32')
    muteInputListeners()
    // The mute must not be measured by the wall clock: with Date an hour back, it would otherwise
    // last an hour longer and swallow both taps.
    vi.setSystemTime(Date.now() - 3_600_000)
    pass(400)
    for (const step of [[ALT], 250, [ALT]] satisfies Step[]) act(step)
    expect(happened).toEqual(['first tap', 'double tap'])
  })

  test.each([true, false])(
    'a hold is no tap, though cancelling taps Ctrl (a gesture too: %s)',
    (hasContextDoubleTap) => {
      const onHoldCancel = () => {
        happened.push('hold')
        // The mute comes first, so that the Ctrl tap sent from inside the callback is not taken
        // for the user's own.
        muteInputListeners()
        tap(CONTROL, 0)
      }
      // Spreading false adds nothing; in the other case the explicit undefined overrides the
      // callback from `actions`.
      listenOn('win32', { onHoldCancel, ...(!hasContextDoubleTap && { onContextDoubleTap: undefined }) })
      // A held key repeats.
      for (let i = 0; i < 50; i++) {
        // Fifty repeats at 100 ms make a press of five seconds, which must report a single hold
        // and no taps.
        press(ALT)
        pass(100)
      }
      release(ALT)
      for (const step of [100, [ALT], 250, [ALT]] satisfies Step[]) act(step)
      expect(happened).toEqual(['hold', 'first tap', 'double tap'])
    },
  )

  test('a shortcut that includes the key counts as neither a tap nor a hold', () => {
    listenOn('win32')
    press(ALT)
    tap(TAB)
    // Alt stays down long enough for a hold, but the Tab pressed meanwhile has already ruled that
    // out.
    pass(3000)
    release(ALT)
    expect(happened).toEqual([])
  })
})

/**
 * 'swallowed' is a wheel click that arrives through the suppressor and not through the hook.
 */
type Step = number | 'click' | 'swallowed' | 'wheel' | [key: number, heldMs?: number]

/** A number is a pause; a pair is a tap. */
function act(step: Step): void {
  if (typeof step === 'number') pass(step)
  else if (step === 'click') click()
  else if (step === 'swallowed') suppressor.reportPress()
  else if (step === 'wheel') hook.emit('wheel')
  else tap(...step)
}

describe('on Windows, taps of Ctrl', () => {
  // The limit for Ctrl is tighter than for Alt. A pause of 250 puts the taps 300 ms apart and
  // counts, while 350 puts them 400 ms apart and does not. Both taps must be on the same key. In
  // the last case a tap of Ctrl does not break up the pair of Alt taps around it, which are 500 ms
  // apart.
  test.each([
    ['two', [[CONTROL], 250, [CONTROL]], ['question']],
    ['two that are too far apart', [[CONTROL], 350, [CONTROL]], []],
    ['of different keys', [[CONTROL], 150, [RIGHT_CONTROL]], []],
    ['a turn of the wheel between two', [[CONTROL], 100, 'wheel', 100, [CONTROL]], []],
    ['between two taps of Alt', [[ALT], 200, [CONTROL], 200, [ALT]], ['first tap', 'double tap']],
  ] as [string, Step[], string[]][])('%s', (_case, steps, expected) => {
    listenOn('win32')
    steps.forEach(act)
    expect(happened).toEqual(expected)
  })

  test('AltGr counts as a dictation key, and its Control half is ignored', () => {
    listenOn('win32')
    for (let i = 0; i < 2; i++) {
      // AltGr arrives as Control followed 5 ms later by the right Alt. If the Control half
      // counted, two presses of AltGr would also report a question.
      press(CONTROL)
      pass(5)
      press(RIGHT_ALT)
      pass(50)
      release(CONTROL)
      release(RIGHT_ALT)
      pass(200)
    }
    expect(happened).toEqual(['first tap', 'double tap'])
  })
})

test('on macOS, Control+Option fires once while it is held', () => {
  listenOn('darwin')
  for (let i = 0; i < 2; i++) {
    press(CONTROL)
    press(ALT)
    // The second press stands for a key repeat and must not fire the chord again. Releasing the
    // keys arms it for the next round.
    press(ALT)
    pass(3000)
    release(ALT)
    release(CONTROL)
  }
  expect(happened).toEqual(['chord', 'chord'])
})

describe('no gesture fires', () => {
  test('on macOS while a password is typed, of which only the modifiers are seen', () => {
    mac.isSecureInput = true
    listenOn('darwin')
    for (const step of [[ALT], 250, [ALT], 250, [ALT, 3000]] satisfies Step[]) act(step)
    tap(CONTROL)
    press(CONTROL)
    tap(ALT)
    release(CONTROL)
    expect(happened).toEqual([])
    // Taps made during secure input leave nothing behind: afterwards the first one reports a first
    // tap, not the second half of a pair.
    mac.isSecureInput = false
    for (const step of [250, [ALT], 250, [ALT]] satisfies Step[]) act(step)
    expect(happened).toEqual(['first tap', 'double tap'])
  })

  test('during the warm-up', () => {
    listenOn('darwin', {}, 0)
    tap(ALT)
    tap(ALT, 100)
    click()
    press(CONTROL)
    press(ALT)
    // The two taps took 150 ms, so this pause ends 1050 ms after the start, just past the warm-up.
    pass(900)
    expect(happened).toEqual([])
    // Control is not pressed again, so the chord can fire only because keys pressed during the
    // warm-up are tracked even though they trigger nothing.
    press(ALT)
    expect(happened).toEqual(['chord'])
  })

  test('for keys that the application injects, and earlier taps still count', () => {
    listenOn('win32')
    tap(ALT)
    muteInputListeners(400)
    tap(ALT)
    press(ALT)
    // The mute silences gestures but not the record of which keys are physically down.
    expect(isModifierHeld('alt')).toBe(true)
    release(ALT)
    pass(400)
    // This tap is released 500 ms after the first one and pairs with it, as if the muted taps in
    // between had not happened.
    tap(ALT)
    muteInputListeners(400)
    click()
    expect(happened).toEqual(['first tap', 'double tap'])
  })

  test('after the listener has stopped', () => {
    listenOn('win32')
    press(ALT)
    // Alt is still down, so a hold timer that outlived the stop would fire during the pause below.
    stopDoubleTapListener()
    pass(3000)
    suppressor.reportPress()
    expect([happened, hook.eventNames(), isKeyTrackingActive()]).toEqual([[], [], false])
  })
})

describe('the listener', () => {
  test('counts a click once, even when the helper process also reports it', () => {
    listenOn('win32')
    suppressor.reportPress()
    pass(5)
    // The same press seen a second time, 5 ms later and through the hook; it must not count again.
    // Button 1 in the next line fires nothing.
    click()
    click(1)
    expect(happened).toEqual(['click'])
    expect(suppressor.notePassivePress).toHaveBeenCalledOnce()
  })

  // Wheel clicks are swallowed only on Windows, in 'single' mode and with a click callback; in the
  // other cases the suppressor is told to stop. On Linux the start fails without `onMiddleClick`,
  // as no other gesture there makes listening worthwhile.
  test.each<[NodeJS.Platform, Partial<ListenerOptions>, boolean, boolean]>([
    ['win32', {}, true, true],
    ['win32', { middleClickMode: 'double' }, true, false],
    ['win32', { onMiddleClick: undefined }, true, false],
    ['darwin', {}, true, false],
    ['linux', {}, true, false],
    ['linux', { onMiddleClick: undefined }, false, false],
  ])('on %s with %j starts: %s, swallowing wheel clicks: %s', (platform, options, isStarted, isSwallowing) => {
    expect(listenOn(platform, options)).toBe(isStarted)
    expect(suppressor.start).toHaveBeenCalledTimes(isSwallowing ? 1 : 0)
    expect(suppressor.stop).toHaveBeenCalledTimes(isSwallowing ? 0 : 1)
  })

  test('keeps wheel clicks suppressed across a restart, unless the restart fails', () => {
    listenOn('win32')
    stopDoubleTapListener({ keepSuppression: true })
    expect(suppressor.stop).not.toHaveBeenCalled()
    // Suppression outlived the stop for the sake of the restart. If the hook then fails to start,
    // it has to end, or wheel clicks would be swallowed with no listener to act on them.
    vi.mocked(hook.start).mockImplementation(() => {
      throw new Error('No display')
    })
    expect(startDoubleTapListener(hook, { ...actions, middleClickMode: 'single' })).toBe(false)
    expect(suppressor.stop).toHaveBeenCalledOnce()
    expect([hook.eventNames(), isKeyTrackingActive()]).toEqual([[], false])
  })

  test('does not start on macOS without the Accessibility permission', () => {
    systemPreferences.isTrustedAccessibilityClient.mockReturnValue(false)
    expect(listenOn('darwin')).toBe(false)
    expect(hook.start).not.toHaveBeenCalled()
  })

  // On macOS the hook is left running after a stop, so the silence there comes from detaching the
  // listener and not from the hook.
  test.each<[NodeJS.Platform, number]>([
    ['win32', 1],
    ['darwin', 0],
  ])('on %s stops the hook %i times, and hears nothing until the next start', (platform, stops) => {
    listenOn(platform)
    stopDoubleTapListener()
    click()
    expect(hook.stop).toHaveBeenCalledTimes(stops)
    expect(happened).toEqual([])
    listenOn(platform)
    click()
    expect(happened).toEqual(['click'])
  })

  test('keeps its callbacks when started twice', () => {
    listenOn('win32')
    // The second start passes no callbacks. It still returns true, and the click below reaches the
    // callback of the first start.
    expect(startDoubleTapListener(hook, { middleClickMode: 'double' })).toBe(true)
    click()
    expect(happened).toEqual(['click'])
  })
})
