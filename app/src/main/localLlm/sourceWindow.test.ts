/*
 * Checks on each platform how the window or application in front is remembered and later brought
 * back. On Windows the system calls act on a small model of the desktop, which holds the owner of
 * each window and the one in front; on macOS the tests supply what the launched program prints. A
 * restore counts as successful only if the source is really in front afterwards, so the tests vary
 * what the system does with the request.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { runProgram } from '../utils/runProgram'
import { captureSourceWindow, restoreSourceWindow, type SourceWindow } from './sourceWindow'

/** The open windows on Windows, with the processes that they belong to. */
const desktop = vi.hoisted(() => ({ owners: new Map<string, string>(), front: '', isFrontLocked: false }))

vi.mock('../utils/runProgram', () => ({ runProgram: vi.fn() }))
vi.mock('../utils/windowsCalls', () => ({
  windowsCalls: () => ({
    getForegroundWindow: () => Number(desktop.front),
    // While the front is locked the call changes nothing, as when Windows refuses to let a program
    // take the foreground.
    setForegroundWindow(window: bigint) {
      if (!desktop.isFrontLocked) desktop.front = String(window)
    },
    // Like the real call, it hands the process id back through its argument. An unknown window
    // gets 0.
    getWindowThreadProcessId(window: bigint, owner: number[]) {
      owner[0] = Number(desktop.owners.get(String(window)) ?? 0)
    },
  }),
}))

beforeEach(() => {
  // Also clears the recorded calls, on which the tests that expect no call or exactly two depend.
  vi.mocked(runProgram).mockReset()
  // Window 99 belongs to this very process, so it must not be captured as a source.
  desktop.owners = new Map([
    ['1234', '5678'],
    ['99', String(process.pid)],
  ])
  Object.assign(desktop, { front: '1234', isFrontLocked: false })
})

describe('on Windows', () => {
  beforeEach(() => runOn('win32'))

  // The handle 0 means that no window is in front, and gives null just like the app's own window.
  test.each([
    ['1234', { hwnd: '1234', pid: '5678' }],
    ['99', null],
    ['0', null],
  ])('with the window %s in front, captures %j', async (front, source) => {
    desktop.front = front
    expect(await captureSourceWindow()).toEqual(source)
  })

  test('brings the window back, but not one that has taken over its handle, nor past a refusal', async () => {
    const source = { hwnd: '1234', pid: '5678' }
    desktop.front = '99'
    // The handle still exists but belongs to process 5678, not 5679. Windows reuses handles, so
    // both must match before the window is raised.
    expect(await restoreSourceWindow({ ...source, pid: '5679' })).toBe(false)
    expect(desktop.front).toBe('99')
    desktop.isFrontLocked = true
    // The window and its owner match here, so the false comes from the refusal alone.
    expect(await restoreSourceWindow(source)).toBe(false)
    desktop.isFrontLocked = false
    expect(await restoreSourceWindow(source)).toBe(true)
    expect(desktop.front).toBe('1234')
    expect(await restoreSourceWindow({ bundle: 'com.example' })).toBe(false)
  })
})

describe('on macOS', () => {
  beforeEach(() => runOn('darwin'))

  // AppleScript prints 'missing value' when there is no result, and a quote cannot be part of a
  // bundle identifier, so neither is taken for an application.
  test.each([
    ['com.example.Text-Edit', { bundle: 'com.example.Text-Edit' }],
    ['missing value', null],
    ['a"b', null],
  ])('captures the application from %j', async (printed, source) => {
    vi.mocked(runProgram).mockResolvedValue(printed)
    expect(await captureSourceWindow()).toEqual(source)
  })

  test.each([
    ['com.example', true],
    ['com.other', false],
  ])('with %j in front afterwards, bringing com.example back returns %s', async (printed, isBack) => {
    // The same text answers every call, so it also decides which application seems to be in front
    // after the attempt.
    vi.mocked(runProgram).mockResolvedValue(printed)
    expect(await restoreSourceWindow({ bundle: 'com.example' })).toBe(isBack)
  })

  // A malformed identifier, a source from Windows and no source at all must be turned down before
  // a program is started.
  test.each<SourceWindow | null>([{ bundle: 'a" to quit' }, { hwnd: '1', pid: '2' }, null])(
    'runs nothing for %j',
    async (source) => {
      expect(await restoreSourceWindow(source)).toBe(false)
      expect(runProgram).not.toHaveBeenCalled()
    },
  )

  test('gives up on a program that hangs, after time enough to answer the question about controlling it', async () => {
    vi.mocked(runProgram).mockRejectedValue(new Error('Timed out'))
    expect(await captureSourceWindow()).toBeNull()
    expect(await restoreSourceWindow({ bundle: 'com.example' })).toBe(false)
    // The third argument is the time limit in milliseconds. There is one call for the capture and
    // one for the restore, with 30 seconds each.
    expect(vi.mocked(runProgram).mock.calls.map(([, , limit]) => limit)).toEqual([30_000, 30_000])
  })
})

test('on Linux there is no such window', async () => {
  runOn('linux')
  expect(await captureSourceWindow()).toBeNull()
  expect(await restoreSourceWindow({ bundle: 'com.example' })).toBe(false)
})
