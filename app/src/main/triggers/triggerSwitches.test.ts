import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { sent } from '../../../testing/testChannels'
import { reportRefusedTrigger, toggleIsRecording } from '../appState'
import { emitMainAnalyticsEvent } from '../diagnostics/mainAnalytics'
import { type ListenerOptions, startDoubleTapListener, stopDoubleTapListener } from '../doubleTapHandler'
import { isDictationUnderWay } from '../lifecycle/dictationActivity'
import { keepMenuClosed } from '../utils/keyboardShortcuts'
import { loadKeyHook } from './keyHook'
import { setOnboardingActive } from './onboarding'
import { triggerPromptRecording } from './promptTrigger'
import { restartTriggerListener } from './triggerSwitches'

const stored = vi.hoisted(() => new Map<string, unknown>())
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('./storedHotkeys', () => ({ readStoredHotkey: (name: string) => stored.get(name) }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../appState', () => ({
  getIsRecording: () => false,
  reportRefusedTrigger: vi.fn(),
  toggleIsRecording: vi.fn(),
}))
vi.mock('../diagnostics/mainAnalytics', () => ({ emitMainAnalyticsEvent: vi.fn() }))
vi.mock('./promptTrigger', () => ({ triggerPromptRecording: vi.fn() }))
vi.mock('../lifecycle/dictationActivity', () => ({ isDictationUnderWay: vi.fn() }))
vi.mock('../utils/keyboardShortcuts', () => ({ keepMenuClosed: vi.fn() }))
vi.mock('../doubleTapHandler', () => ({ startDoubleTapListener: vi.fn(), stopDoubleTapListener: vi.fn() }))
vi.mock('./keyHook', () => ({ loadKeyHook: vi.fn() }))

let log: string[]

beforeEach(() => {
  vi.useFakeTimers()
  log = []
  vi.spyOn(console, 'log').mockImplementation((line) => log.push(line))
  runOn('win32')
  stored.clear()
  sent.length = 0
  vi.mocked(loadKeyHook).mockReturnValue({} as never)
  vi.mocked(startDoubleTapListener).mockReturnValue(true)
})
afterEach(() => {
  setOnboardingActive(false)
  vi.clearAllMocks()
  vi.useRealTimers()
})

/** The options that the listener was started with; undefined when it stays off. */
function listen(): ListenerOptions | undefined {
  restartTriggerListener()
  return vi.mocked(startDoubleTapListener).mock.lastCall?.[1]
}

const dictation = ['onDoubleTap', 'onFirstTap', 'onHoldCancel']

describe('the listener gets the enabled gestures', () => {
  test.each([
    ['win32', {}, [...dictation, 'onContextDoubleTap'], 'double'],
    ['win32', { enableDoubleTapContextAction: false }, dictation, 'double'],
    ['win32', { enableDoubleTapDictation: false }, ['onContextDoubleTap'], 'double'],
    ['darwin', { promptHotkey: '__MAC_CONTROL_OPTION__' }, [...dictation, 'onPromptChord'], 'double'],
    ['darwin', { promptHotkey: 'Control+Alt+C' }, dictation, 'double'],
    ['linux', { enableMiddleClickDictation: true }, [...dictation, 'onMiddleClick'], 'single'],
    [
      'linux',
      { enableMiddleClickDictation: true, middleClickDictationModeDefaultMigrated: true },
      [...dictation, 'onMiddleClick'],
      'double',
    ],
    ['linux', { enableMiddleClickDictation: 'true' }, dictation, 'double'],
  ])('on %s with %j', (platform, switches, gestures, middleClickMode) => {
    runOn(platform)
    for (const [key, value] of Object.entries(switches)) stored.set(key, value)
    const options = { middleClickMode, ...Object.fromEntries(gestures.map((name) => [name, expect.any(Function)])) }
    expect(listen()).toEqual(options)
    expect(stored.get('middleClickDictationModeDefaultMigrated')).toBe(true)
  })

  test('and stays off, without suppressing wheel clicks, when there are none', () => {
    stored.set('enableDoubleTapDictation', false).set('enableDoubleTapContextAction', false)
    expect(listen()).toBeUndefined()
    expect(stopDoubleTapListener).toHaveBeenLastCalledWith()
  })

  test('and waits for the macOS Accessibility permission', () => {
    runOn('darwin')
    systemPreferences.isTrustedAccessibilityClient.mockReturnValue(false)
    expect(listen()).toBeUndefined()
    expect(emitMainAnalyticsEvent).not.toHaveBeenCalled()
  })
})

test.each([
  ['module-unavailable', () => vi.mocked(loadKeyHook).mockReturnValue(null)],
  ['listener-start-failed', () => vi.mocked(startDoubleTapListener).mockReturnValue(false)],
])('a listener failure is reported: %s', (reason, arrange) => {
  arrange()
  restartTriggerListener()
  const event = ['double_tap_listener_failed', { reason, platform: 'win32' }]
  expect(vi.mocked(emitMainAnalyticsEvent).mock.calls).toEqual([event])
})

describe('a gesture', () => {
  test('performs its action', () => {
    stored.set('enableMiddleClickDictation', true)
    const gestures = listen()
    gestures?.onDoubleTap?.()
    gestures?.onMiddleClick?.()
    gestures?.onHoldCancel?.()
    gestures?.onContextDoubleTap?.()
    expect(vi.mocked(toggleIsRecording).mock.calls).toEqual([
      [{ triggerSource: 'double_tap' }],
      [{ triggerSource: 'middle_click' }],
    ])
    expect(sent).toEqual([[['main', 'microphone'], 'cancel-recording', { source: 'hold-cancel' }]])
    expect(triggerPromptRecording).toHaveBeenCalledExactlyOnceWith({ acceleratorLabel: 'Ctrl double-tap' })
  })

  test.each([true, false])(
    'that cancels keeps the menu closed while there is something to cancel: %s',
    (isUnderWay) => {
      vi.mocked(isDictationUnderWay).mockReturnValue(isUnderWay)
      listen()?.onHoldCancel?.()
      expect(keepMenuClosed).toHaveBeenCalledTimes(isUnderWay ? 1 : 0)
    },
  )

  test('does nothing during onboarding', () => {
    stored.set('enableMiddleClickDictation', true)
    const gestures = listen()
    setOnboardingActive(true)
    gestures?.onFirstTap?.()
    gestures?.onDoubleTap?.()
    gestures?.onMiddleClick?.()
    gestures?.onHoldCancel?.()
    expect([vi.mocked(toggleIsRecording).mock.calls, sent]).toEqual([[], []])
    expect(vi.mocked(reportRefusedTrigger).mock.calls).toEqual([
      ['double_tap', 'transcription', 'onboarding-active'],
      ['middle_click', 'transcription', 'onboarding-active'],
    ])
  })
})

test('the first tap prewarms the microphone, and the log says whether it was used', () => {
  const gestures = listen()
  const armedAt = Date.now()
  gestures?.onFirstTap?.()
  vi.advanceTimersByTime(1400)
  gestures?.onFirstTap?.()
  vi.advanceTimersByTime(1500)
  gestures?.onFirstTap?.()
  vi.advanceTimersByTime(300)
  gestures?.onDoubleTap?.()
  vi.advanceTimersByTime(5000)
  runOn('darwin')
  systemPreferences.getMediaAccessStatus.mockReturnValue('not-determined')
  gestures?.onFirstTap?.()
  expect(sent).toEqual([0, 1400, 2900].map((after) => [['main'], 'prewarm-microphone', { armedAt: armedAt + after }]))
  expect(log.filter((line) => line.startsWith('[PREWARM]'))).toEqual([
    '[PREWARM] unused {"armed":2,"used":0,"unused":1}',
    '[PREWARM] used {"gapMs":300,"armed":3,"used":1,"unused":1}',
  ])
})
