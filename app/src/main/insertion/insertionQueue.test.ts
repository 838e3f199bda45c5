/*
 * Runs the insertion queue together with the real clipboard loan and snapshot code, on a simulated
 * clipboard and a fake clock. The Paste shortcut is a mock that reads the clipboard when it is
 * called, so `pasted` shows which text would have arrived and when. Most expectations then compare
 * the clipboard with the user's own content. The queue, the loan and the cooldown are module state
 * that outlives a test, so the cleanup has to let them run out before the next test starts.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { systemPreferences } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { sent } from '../../../testing/testChannels'
import { clipboard, clipboardContents, clipboardFaults } from '../../../testing/testClipboard'
import { desktop, resetDesktop } from '../../../testing/testWindowsCalls'
import { sendPasteShortcut } from '../utils/keyboardShortcuts'
import { getWindow } from '../windowManager'
import { borrowClipboardSoon } from './borrowedClipboard'
import { enqueueTextInsertion, insertText } from './insertionQueue'

// The delay before Paste is chosen when the module loads, and these tests assume the Linux value.
await vi.hoisted(async () => (await import('../../../testing/platform')).runOn('linux'))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
vi.mock('../utils/keyboardShortcuts', () => ({ sendPasteShortcut: vi.fn() }))
vi.mock('../windowManager', () => ({ getWindow: vi.fn(), returnFocusFromPromptWindows: vi.fn() }))
vi.mock('../utils/windowsCalls', () => import('../../../testing/testWindowsCalls'))
// Lower-casing stands in for the caret adjustment, so a capital letter in a pasted text proves
// that the adjustment was skipped.
vi.mock('../caretContext/caretContextReader', () => ({
  adjustTextForCaret: async (text: string) => text.toLowerCase(),
}))

/** What the foreground application received. */
let pasted: { text: string; at: number }[]
let log: string[]

// All tests share one clock, because the queue remembers when it was last busy.
beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())

beforeEach(() => {
  // Undoes the platform switch of an earlier test. The delay before Paste stays at 80 ms even in
  // tests that switch to another platform, because it was fixed at load.
  runOn('linux')
  resetDesktop()
  vi.clearAllMocks()
  for (const level of ['log', 'info', 'warn', 'error'] as const) {
    // Keeps only the first argument of a console call, so error objects passed after the message
    // are not recorded.
    vi.spyOn(console, level).mockImplementation((line) => log.push(line))
  }
  log = []
  pasted = []
  sent.length = 0
  clipboardContents.set('text/plain', 'mine').set('text/html', '<b>mine</b>')
  vi.mocked(sendPasteShortcut).mockImplementation(async () => {
    pasted.push({ text: await clipboard.readText(), at: Date.now() })
    return true
  })
})
afterEach(async () => {
  delete clipboardFaults.written
  // Finishes pending insertions and their restores, then lets the 100 ms cooldown pass. Otherwise
  // the first insertion of the next test would start late and its exact timings would be off.
  await vi.runAllTimersAsync()
  await vi.advanceTimersByTimeAsync(100)
})

const usersOwn = new Map([
  ['text/plain', 'mine'],
  ['text/html', '<b>mine</b>'],
])

describe('an inserted text', () => {
  test('is pasted, and the clipboard is restored', async () => {
    const answered = vi.fn()
    insertText('Hello ', {}).then(answered)
    // Paste goes out at 90 ms: 10 ms for verifying the write and 80 ms of delay. The restore
    // follows 1200 ms later, at 1290 ms, so at 200 ms the page has its answer while the text is
    // still on the clipboard.
    await vi.advanceTimersByTimeAsync(200)
    expect(answered).toHaveBeenCalledExactlyOnceWith(true)
    expect(pasted).toMatchObject([{ text: 'Hello ' }])
    expect(await clipboard.readText()).toBe('Hello ')
    await vi.advanceTimersByTimeAsync(1200)
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('has the line breaks of Windows there, and the clipboard is restored', async () => {
    runOn('win32')
    // Mixes both kinds of line break: the lone one is converted and the existing pair is not
    // doubled. The restore depends on comparing the clipboard with the converted text, not with
    // the requested one.
    void insertText('One\nTwo\r\nThree', {})
    await vi.runAllTimersAsync()
    expect(pasted).toMatchObject([{ text: 'One\r\nTwo\r\nThree' }])
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('is adjusted to the caret on request', async () => {
    void insertText('One', { caretContext: true })
    // Only the boolean `true` switches the adjustment on for pages, so this string leaves the
    // capital in place.
    void insertText('Two', { caretContext: 'true' })
    void enqueueTextInsertion('Three', undefined, { caretContext: true })
    void enqueueTextInsertion('Four')
    await vi.runAllTimersAsync()
    expect(pasted.map(({ text }) => text)).toEqual(['one', 'Two', 'three', 'Four'])
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('resolves for main-process callers only after the clipboard is restored', async () => {
    const answered = vi.fn()
    enqueueTextInsertion('Hello').then(answered)
    // The restore is due at 1290 ms, between the two checks at 1200 and 1300 ms.
    await vi.advanceTimersByTimeAsync(1200)
    expect(answered).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(100)
    expect(answered).toHaveBeenCalledExactlyOnceWith(true)
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('waits for the previous insertion', async () => {
    for (const text of ['one', 'two', 'three']) void insertText(text, {})
    await vi.runAllTimersAsync()
    expect(pasted.map(({ text }) => text)).toEqual(['one', 'two', 'three'])
    // 1200 ms of reading time plus 100 ms of cooldown separate the two. The second insertion's own
    // 90 ms before Paste come on top.
    expect((pasted[1]?.at ?? 0) - (pasted[0]?.at ?? 0)).toBeGreaterThanOrEqual(1300)
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('does not overwrite what the user copies in the meantime', async () => {
    void insertText('Hello', {})
    // Falls within the reading time after Paste. When that ends, the clipboard no longer holds the
    // inserted text, so the restore is skipped.
    await vi.advanceTimersByTimeAsync(500)
    await clipboard.writeText('copied by hand')
    await vi.runAllTimersAsync()
    expect(await clipboard.readText()).toBe('copied by hand')
  })

  // A request within the first 300 ms has to wait until that minimum is over. After that, the
  // request itself ends the reading time, so one made at 700 ms starts at 700 ms.
  test.each([
    [0, 300],
    [200, 300],
    [700, 700],
  ])('yields to a selection capture: requested %i ms after Paste, started after %i ms', async (wanted, begun) => {
    void insertText('Hello', {})
    // Moves one timer at a time to stop exactly at Paste, since the expected start is measured
    // from there.
    while (!pasted.length) await vi.advanceTimersToNextTimerAsync()
    const pastedAt = Date.now()
    await vi.advanceTimersByTimeAsync(wanted)
    const capture = borrowClipboardSoon(async () => ({ at: Date.now(), content: new Map(clipboardContents) }))
    await vi.runAllTimersAsync()
    expect(await capture).toEqual({ at: pastedAt + begun, content: usersOwn })
  })
})

describe('an insertion that fails', () => {
  test.each([
    ['blank', ' \n'],
    ['no text', 7 as unknown as string],
    ['without its target application', 'Hello', async () => false],
  ])('leaves the clipboard untouched: %s', async (_case, text, beforePaste?) => {
    const write = vi.spyOn(clipboard, 'writeText')
    const answered = enqueueTextInsertion(text, beforePaste)
    // Advancing by zero is enough, because these requests are turned down before the clipboard is
    // borrowed and before any real delay.
    await vi.advanceTimersByTimeAsync(0)
    expect(await answered).toBe(false)
    expect(write).not.toHaveBeenCalled()
  })

  test('does not block later ones, and restores the clipboard', async () => {
    // The first request fails after its text was written, so the restore in `finally` has to clean
    // up. The second fails in `beforePaste`, before it touches the clipboard. Neither rejects: the
    // queue turns both errors into false.
    vi.mocked(sendPasteShortcut).mockRejectedValueOnce(new Error('The keyboard is gone'))
    const broken = () => Promise.reject(new Error('The window is gone'))
    const answers = Promise.all([
      insertText('one', {}),
      enqueueTextInsertion('two', broken),
      enqueueTextInsertion('three'),
    ])
    await vi.runAllTimersAsync()
    expect(await answers).toEqual([false, false, true])
    expect(pasted).toMatchObject([{ text: 'three' }])
    expect(clipboardContents).toEqual(usersOwn)
  })

  test.each<[NodeJS.Platform, string]>([
    ['win32', 'error'],
    ['darwin', 'paste-not-permitted'],
  ])('on %s tells the user why Paste was not sent, and still restores the clipboard', async (platform, status) => {
    runOn(platform)
    systemPreferences.isTrustedAccessibilityClient.mockReturnValue(false)
    // Paste reports failure here instead of throwing. The reading time still runs before the
    // restore, as it does after a successful Paste.
    vi.mocked(sendPasteShortcut).mockResolvedValueOnce(false)
    const answered = insertText('Hello', {})
    await vi.runAllTimersAsync()
    expect(await answered).toBe(false)
    expect(sent).toEqual([[['main', 'microphone', 'promptDropdown'], 'transcription-status', status]])
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('stays on the clipboard for a program that runs as administrator, and the user is told', async () => {
    runOn('win32')
    // This check returns ahead of the block that restores, so the text is deliberately left behind
    // for the user to paste.
    desktop.isAdministrator = true
    const answered = insertText('Hello', {})
    await vi.runAllTimersAsync()
    expect(await answered).toBe(false)
    expect(sendPasteShortcut).not.toHaveBeenCalled()
    expect(sent).toEqual([[['main', 'microphone', 'promptDropdown'], 'transcription-status', 'paste-by-hand']])
    expect(await clipboard.readText()).toBe('Hello')
  })

  // Only a clear "no field" answer stops Paste. A query that never settles must not block the
  // queue, and the text is then pasted as if a field had the focus.
  test.each([
    ['a button has', async () => false, false],
    ['a text field has', async () => true, true],
    ['no answer tells what has', () => new Promise(() => {}), true],
  ])('is not pasted if our own window is in front and %s the focus', async (_case, isInField, isPasted) => {
    const window = { isFocused: () => true, webContents: { executeJavaScript: isInField } }
    vi.mocked(getWindow).mockReturnValueOnce(window as unknown as Electron.BrowserWindow)
    const answered = insertText('Hello', {})
    await vi.runAllTimersAsync()
    expect(await answered).toBe(isPasted)
    expect(pasted).toHaveLength(isPasted ? 1 : 0)
    expect(sent.map(([, , status]) => status)).toEqual(isPasted ? [] : ['no-field-in-front'])
    expect(clipboardContents).toEqual(usersOwn)
  })

  test('sends no keys when another program keeps writing to the clipboard', async () => {
    clipboardFaults.written = 'something else'
    const answered = insertText('Hello', {})
    await vi.runAllTimersAsync()
    expect(await answered).toBe(false)
    expect(sendPasteShortcut).not.toHaveBeenCalled()
    // Three is the default number of attempts. After the last one the snapshot is restored without
    // checking what the clipboard holds, unlike after a Paste.
    expect(log.filter((line) => line.startsWith('Clipboard verification failed'))).toHaveLength(3)
    expect(clipboardContents).toEqual(usersOwn)
  })
})

describe('the log', () => {
  test('contains the timing of the insertion, but not its text', async () => {
    vi.setSystemTime(5000)
    // The supplied `queueDepth` and `transcript` must not reach the log: the depth is the queue's
    // own count, and the text appears only as a length.
    void insertText('secret', { queueDepth: 99, transcript: 'secret', stopTapAt: '4000', runId: 'r1', provider: null })
    void insertText('secret', { stopTapAt: '' })
    await vi.runAllTimersAsync()
    const timing = log.filter((line) => line.startsWith('[LIVE_TIMING]'))
    const fields = '"runId":"r1","provider":null,"stopTapAt":"4000"'
    expect(timing).toEqual([
      `[LIVE_TIMING] PASTE_REQUESTED {${fields},"textLength":6,"queueDepth":1}`,
      '[LIVE_TIMING] PASTE_REQUESTED {"stopTapAt":"","textLength":6,"queueDepth":2}',
      `[LIVE_TIMING] PASTE_REQUEST_PROCESSING {${fields},"textLength":6,"queueDepth":1}`,
      expect.stringContaining(`PASTE_COMMAND_CONFIRMED {${fields},"stopToPasteMs":1090,"pasteCommandMs":90,`),
      '[LIVE_TIMING] PASTE_REQUEST_PROCESSING {"stopTapAt":"","textLength":6,"queueDepth":0}',
      expect.stringContaining('"stopToPasteMs":null'),
    ])
  })
})
