import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { clipboard, clipboardContents, clipboardFaults } from '../../../testing/testClipboard'
import { insertText } from '../insertion/insertionQueue'
import { releaseHeldModifiers, sendCopyShortcut, sendPasteShortcut } from '../utils/keyboardShortcuts'
import { returnFocusFromPromptWindows } from '../windowManager'
import { captureSelectedText, getModifiersToRelease } from './selectionCapture'

vi.mock('../caretContext/caretContextReader', () => ({}))
vi.mock('../windowManager', () => ({ getWindow: vi.fn(), returnFocusFromPromptWindows: vi.fn() }))
vi.mock('../utils/keyboardShortcuts', () => ({
  releaseHeldModifiers: vi.fn(),
  sendCopyShortcut: vi.fn(),
  sendPasteShortcut: vi.fn(),
}))

const usersOwn = new Map([
  ['text/plain', 'mine'],
  ['image/png', 'a picture'],
])

/** What the foreground application copies, and how long it takes. */
const answerCopy = (selection: string, afterMs = 30) =>
  vi.mocked(sendCopyShortcut).mockImplementation(async () => {
    if (selection) setTimeout(() => clipboard.writeText(selection), afterMs)
    return true
  })

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  for (const [type, value] of usersOwn) clipboardContents.set(type, value)
  vi.mocked(releaseHeldModifiers).mockReturnValue(0)
  vi.mocked(sendPasteShortcut).mockResolvedValue(true)
})
afterEach(async () => {
  delete clipboardFaults.read
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  vi.resetAllMocks()
})

async function capture(options?: Parameters<typeof captureSelectedText>[0]) {
  const startedAt = Date.now()
  let took = 0
  const captured = captureSelectedText(options).finally(() => {
    took = Date.now() - startedAt
  })
  await vi.runAllTimersAsync()
  return { text: await captured, took }
}

describe('the selection', () => {
  test('is what the application copies, and the clipboard is restored', async () => {
    answerCopy(' chosen words ')
    expect((await capture()).text).toBe(' chosen words ')
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('is empty after half a second when nothing is selected, whatever the clipboard held', async () => {
    answerCopy('')
    const { text, took } = await capture()
    expect(text).toBe('')
    expect(took).toBeGreaterThanOrEqual(500)
    expect(took).toBeLessThan(550)
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('is captured correctly right after a paste', async () => {
    answerCopy('chosen words')
    void insertText('dictated', {})
    await vi.advanceTimersByTimeAsync(150)
    expect(await clipboard.readText()).toBe('dictated')
    expect((await capture()).text).toBe('chosen words')
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('is copied after the hotkey’s modifiers are released', async () => {
    answerCopy('chosen words')
    vi.mocked(releaseHeldModifiers).mockReturnValue(2)
    void captureSelectedText({ releaseModifiers: ['control', 'alt'] })
    await vi.advanceTimersByTimeAsync(119)
    expect(releaseHeldModifiers).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(releaseHeldModifiers).toHaveBeenCalledExactlyOnceWith(['control', 'alt'])
    expect(sendCopyShortcut).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(15)
    expect(sendCopyShortcut).toHaveBeenCalledOnce()
  })

  test.each([
    ['Copy cannot be sent', () => vi.mocked(sendCopyShortcut).mockResolvedValue(false)],
    ['Copy fails', () => vi.mocked(sendCopyShortcut).mockRejectedValue(new Error('No keyboard'))],
    ['the clipboard cannot be read', () => Object.assign(clipboardFaults, { read: new Error('In use') })],
  ])('counts as empty when %s, and the clipboard is restored', async (_case, prepare) => {
    prepare()
    expect((await capture()).text).toBe('')
    expect(clipboardContents).toEqual(usersOwn)
  })
})

test('Copy waits until the prompt menu has returned the focus', async () => {
  answerCopy('')
  vi.mocked(returnFocusFromPromptWindows).mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 100))
    answerCopy('a word')
  })
  expect((await capture()).text).toBe('a word')
})

test.each([
  ['win32', 'Control+Alt+C', ['control', 'alt']],
  ['darwin', 'Command+Option+G', ['alt']],
  ['win32', 'Shift+CommandOrControl+Ctrl+K', ['shift', 'control']],
  ['darwin', 'Shift+CommandOrControl+K', ['shift', 'command']],
  ['win32', '', []],
])('on %s the modifiers to release of %j are %j', (platform, accelerator, modifiers) => {
  runOn(platform)
  expect(getModifiersToRelease(accelerator)).toEqual(modifiers)
})
