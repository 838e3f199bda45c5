import { beforeEach, describe, expect, test, vi } from 'vitest'
import { runOn } from '../../../testing/platform'
import { runProgram } from '../utils/runProgram'
import { captureSourceWindow, restoreSourceWindow, type SourceWindow } from './sourceWindow'

vi.mock('../utils/runProgram', async (original) => ({ ...(await original<object>()), runProgram: vi.fn() }))

beforeEach(() => void vi.mocked(runProgram).mockReset())

describe('the foreground window', () => {
  test.each([
    ['win32', '1234:5678', { hwnd: '1234', pid: '5678' }],
    ['win32', `1234:${process.pid}`, null],
    ['win32', 'Error 1234:5678', null],
    ['win32', '', null],
    ['darwin', 'com.example.Text-Edit', { bundle: 'com.example.Text-Edit' }],
    ['darwin', 'missing value', null],
    ['darwin', 'a"b', null],
  ])('on %s is read from %j', async (platform, printed, source) => {
    runOn(platform)
    vi.mocked(runProgram).mockResolvedValue(printed)
    expect(await captureSourceWindow()).toEqual(source)
  })

  test.each(['win32', 'darwin', 'linux'])('is null when the system does not report it: %s', async (platform) => {
    runOn(platform)
    vi.mocked(runProgram).mockRejectedValue(new Error('Timed out'))
    expect(await captureSourceWindow()).toBeNull()
    expect(await restoreSourceWindow({ hwnd: '1', pid: '2' })).toBe(false)
    expect(await restoreSourceWindow({ bundle: 'com.example' })).toBe(false)
  })
})

describe('restoring a window', () => {
  test.each<[string, SourceWindow, string, boolean]>([
    ['win32', { hwnd: '1234', pid: '5678' }, 'True', true],
    ['win32', { hwnd: '1234', pid: '5678' }, 'False', false],
    ['win32', { hwnd: '1234', pid: '5678' }, '', false],
    ['darwin', { bundle: 'com.example' }, 'com.example', true],
    ['darwin', { bundle: 'com.example' }, 'com.other', false],
  ])('on %s, %j, depends on what the system reports: %j', async (platform, source, printed, isBack) => {
    runOn(platform)
    vi.mocked(runProgram).mockResolvedValue(printed)
    expect(await restoreSourceWindow(source)).toBe(isBack)
  })

  test.each<[string, SourceWindow | null]>([
    ['win32', { hwnd: "1'; Remove-Item x; '", pid: '2' }],
    ['win32', { bundle: 'com.example' }],
    ['darwin', { bundle: 'a" to quit' }],
    ['darwin', { hwnd: '1', pid: '2' }],
    ['darwin', null],
  ])('runs nothing on %s for %j', async (platform, source) => {
    runOn(platform)
    expect(await restoreSourceWindow(source)).toBe(false)
    expect(runProgram).not.toHaveBeenCalled()
  })
})

test('the script reaches PowerShell unchanged', async () => {
  runOn('win32')
  vi.mocked(runProgram).mockResolvedValue('True')
  await restoreSourceWindow({ hwnd: '1234', pid: '5678' })
  const [program, args = [], timeLimitMs] = vi.mocked(runProgram).mock.calls[0] ?? []
  expect([program, args[2], timeLimitMs]).toEqual(['powershell.exe', '-EncodedCommand', 5000])
  const script = Buffer.from(args[3] ?? '', 'base64').toString('utf16le')
  expect(script).toContain("[IntPtr][int64]'1234'")
  expect(script).toContain("[uint32]'5678'")
})
