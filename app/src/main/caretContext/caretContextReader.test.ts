/*
 * Tests how text is adjusted to the characters around the caret, with the JSON store, the app
 * state and the resident helper replaced by mocks. A test sets `answer`, the platform or a stored
 * value, calls the exported functions, then inspects the fakes in `helpers` or the console lines
 * in `log`. The module under test keeps one helper between calls, so it must be disposed after
 * each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import type { RecordingStateListener } from '../appState'
import { adjustTextForCaret, onCaretContextSettingChanged, setupCaretContext } from './caretContextReader'
import { createResidentHelper, type HelperAnswer, type ResidentHelper } from './residentHelper'

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use must be hoisted as
 * well.
 */
const { stored, listeners } = vi.hoisted(() => ({
  stored: new Map<string, unknown>(),
  listeners: [] as RecordingStateListener[],
}))
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('../appState', () => ({
  addRecordingStateListener: (listener: RecordingStateListener) => listeners.push(listener),
}))
vi.mock('./residentHelper', () => ({ createResidentHelper: vi.fn() }))

/** The helper's response; undefined while it is still starting. */
let answer: HelperAnswer | null | undefined
let helpers: ResidentHelper[]
let log: string[]

beforeEach(() => {
  runOn('win32')
  stored.clear()
  helpers = []
  log = []
  answer = { s: 'uia', b: 'd ', a: 'a' }
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation((line) => log.push(line))
  vi.mocked(createResidentHelper).mockImplementation(() => {
    const helper = {
      warm: vi.fn(),
      isReady: () => answer !== undefined,
      request: vi.fn(async () => answer ?? null),
      dispose: vi.fn(),
    }
    helpers.push(helper)
    return helper
  })
})
afterEach(() => {
  // Without this the next test would get the old fake from the module's variable, and `helpers`
  // would stay empty.
  onCaretContextSettingChanged(false)
})

describe('a text to paste', () => {
  test('is adjusted to the caret, without logging the field’s characters', async () => {
    expect(await adjustTextForCaret('The plan. ')).toBe('the plan ')
    // The pattern is anchored at both ends, so an added field that quoted the text or its
    // surroundings would fail it.
    expect(log).toEqual([
      expect.stringMatching(
        /^\[CARET_CONTEXT\] \{"source":"uia","prev":"space-after-letter","next":"letter","decision":"lowercase\+drop-period","changed":true,"waitedMs":\d+\}$/,
      ),
    ])
  })

  // An undefined answer makes the fake not ready, and null stands for a request without a
  // response. A source other than "uia" or "ax" counts as none, with `r` as the reason if it is a
  // string.
  test.each([
    ['helper-not-ready', undefined],
    ['timeout-or-busy', null],
    ['own-window', { s: 'none', r: 'own-window' }],
    ['none', { s: 'surprise' }],
  ])('is unchanged when the reader has no context: %s', async (reason, answered) => {
    answer = answered
    expect(await adjustTextForCaret('The plan.')).toBe('The plan.')
    expect(log).toEqual([expect.stringContaining(`{"source":"none","reason":"${reason}","prev":"unknown"`)])
    expect(log[0]).toContain('"decision":"no-context","changed":false')
  })

  test.each([
    ['switched off', () => stored.set('caretContextCapitalization', false)],
    ['on another system', () => runOn('linux')],
    [
      'not allowed by macOS',
      () => {
        runOn('darwin')
        systemPreferences.isTrustedAccessibilityClient.mockReturnValue(false)
      },
    ],
  ])('is unchanged, with no helper started and nothing logged: %s', async (_case, arrange) => {
    arrange()
    expect(await adjustTextForCaret('The plan.')).toBe('The plan.')
    expect([helpers, log]).toEqual([[], []])
  })
})

test('a change of the setting takes effect immediately', () => {
  onCaretContextSettingChanged(true)
  onCaretContextSettingChanged(false)
  // Only the boolean `false` disposes the reader, so this string starts a second helper, the first
  // having been dropped by the call before.
  onCaretContextSettingChanged('false')
  expect(helpers).toHaveLength(2)
  expect(helpers[0]?.dispose).toHaveBeenCalledOnce()
  expect(helpers[1]?.warm).toHaveBeenCalledOnce()
})

test('the reader is primed for a dictation, but not for a question', () => {
  setupCaretContext()
  const tell = (isRecording: boolean, mode: 'prompt' | 'transcription') =>
    listeners[0]?.({ isRecording, mode, localActionId: null })
  tell(true, 'prompt')
  tell(false, 'transcription')
  // Both calls fail the listener's condition before the reader is looked up, so no helper has been
  // created.
  expect(helpers).toEqual([])
  tell(true, 'transcription')
  expect(helpers[0]?.request).toHaveBeenCalledExactlyOnceWith(1500)
})
