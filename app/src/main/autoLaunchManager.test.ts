import { execFileSync } from 'node:child_process'
import { createRequire } from 'node:module'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { app, shell } from '../../testing/electron'
import { runOn } from '../../testing/platform'
import * as autoLaunch from './autoLaunchManager'
import { setStartupTaskEnabled } from './utils/appxStartupTask'

const stored = vi.hoisted(() => new Map<string, unknown>())
vi.mock('./storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('node:child_process', () => ({ execFileSync: vi.fn() }))
vi.mock('./utils/appxStartupTask', async (original) => ({ ...(await original()), setStartupTaskEnabled: vi.fn() }))

const STORE_PROGRAM = 'C:\\Program Files\\WindowsApps\\Maker.App_2.1.0.0_x64__k3j9\\app\\Vudedir.exe'
const { execPath } = process
const reg = vi.mocked(execFileSync as (program: string, args: string[]) => string)

beforeEach(() => {
  stored.clear()
  vi.resetAllMocks()
})
afterEach(() => {
  process.execPath = execPath
})

/** Null stands for a task that Windows has not registered yet. */
function installFromStore(state: number | null) {
  runOn('win32')
  app.isPackaged = true
  process.execPath = STORE_PROGRAM
  reg.mockImplementation((_program, [, key]) => {
    if (state === null || !key?.endsWith('\\SystemAppData\\Maker.App_k3j9\\VudedirStartup')) throw new Error('No key')
    return `\r\n${key}\r\n    State    REG_DWORD    0x${state}\r\n`
  })
  vi.mocked(setStartupTaskEnabled).mockImplementation(async (_id, wanted) => {
    const blocked = state === 1 || state === 3
    if (!blocked) state = wanted ? 2 : 0
    return { ok: true, state, enabled: state === 2, blocked, error: '' }
  })
}

it.each([
  { state: null, before: undefined, asks: true, after: true },
  { state: 0, before: undefined, asks: true, after: true },
  { state: 0, before: false, asks: false, after: false },
  { state: 1, before: true, asks: false, after: false },
  { state: 3, before: undefined, asks: false, after: undefined },
  { state: 4, before: false, asks: false, after: true },
  { state: null, before: true, asks: false, after: true },
])(
  'a Store build with task state $state and $before stored ends with $after',
  async ({ state, before, asks, after }) => {
    installFromStore(state)
    if (before !== undefined) stored.set('autoLaunchEnabled', before)
    await autoLaunch.initializeAutoLaunch()
    expect(vi.mocked(setStartupTaskEnabled).mock.calls).toEqual(asks ? [['VudedirStartup', true]] : [])
    expect(stored.get('autoLaunchEnabled')).toBe(after)
    expect(app.setLoginItemSettings).not.toHaveBeenCalled()
  },
)

it('reports a task that the user turned off as blocked, and opens the page where it can be turned on', async () => {
  expect(await autoLaunch.openAutoLaunchSettings()).toBe(false)
  installFromStore(1)
  expect(await autoLaunch.setAutoLaunchEnabled(true)).toBe(false)
  expect(autoLaunch.getAutoLaunchSupport()).toMatchObject({ enabled: false, startupTaskState: 1, blockedByUser: true })
  expect(await autoLaunch.openAutoLaunchSettings()).toBe(true)
  expect(shell.openExternal.mock.calls).toEqual([['ms-settings:startupapps']])
})

it.each([
  { state: 2, wanted: false, inEffect: true },
  { state: null, wanted: true, inEffect: false },
])('reports and stores the state in effect when switching to $wanted fails', async ({ state, wanted, inEffect }) => {
  installFromStore(state)
  const failed = { ok: false, state: null, enabled: false, blocked: false, error: 'The worker stopped.' }
  vi.mocked(setStartupTaskEnabled).mockResolvedValue(failed)
  expect([await autoLaunch.setAutoLaunchEnabled(wanted), stored.get('autoLaunchEnabled')]).toEqual([inEffect, inEffect])
})

/** A login item as Electron reports it. Windows keeps an item that the user switched off in the Task Manager. */
function installWithLoginItem(platform: 'win32' | 'darwin') {
  runOn(platform)
  app.isPackaged = true
  const item = { exists: false, isSwitchedOff: false }
  app.setLoginItemSettings.mockImplementation(({ openAtLogin = false, enabled = true }) => {
    item.exists = openAtLogin
    if (platform === 'win32' && enabled) item.isSwitchedOff = false
  })
  app.getLoginItemSettings.mockImplementation(() => {
    const willLaunch = item.exists && !item.isSwitchedOff
    const onMac = { openAtLogin: willLaunch, status: item.isSwitchedOff ? 'requires-approval' : 'enabled' }
    const onWindows = {
      openAtLogin: item.exists,
      executableWillLaunchAtLogin: willLaunch,
      launchItems: item.exists ? [{ enabled: !item.isSwitchedOff }] : [],
    }
    return (platform === 'win32' ? onWindows : onMac) as Electron.LoginItemSettings
  })
  return item
}

describe.each(['win32', 'darwin'] as const)('the login item on %s', (platform) => {
  it('is turned on for a new installation only, and follows the system from then on', async () => {
    const item = installWithLoginItem(platform)
    await autoLaunch.initializeAutoLaunch()
    expect([item.exists, stored.get('autoLaunchEnabled')]).toEqual([true, true])

    item.isSwitchedOff = true
    await autoLaunch.initializeAutoLaunch()
    expect([item.isSwitchedOff, autoLaunch.isAutoLaunchEnabled()]).toEqual([true, false])
    expect(stored.get('autoLaunchEnabled')).toBe(false)

    item.isSwitchedOff = false
    expect([autoLaunch.isAutoLaunchEnabled(), stored.get('autoLaunchEnabled')]).toEqual([true, true])
    item.exists = false
    await autoLaunch.initializeAutoLaunch()
    expect(app.setLoginItemSettings).toHaveBeenCalledOnce()
  })

  it('stays off for a new installation if the user had switched off an earlier one', async () => {
    Object.assign(installWithLoginItem(platform), { exists: true, isSwitchedOff: true })
    await autoLaunch.initializeAutoLaunch()
    expect(app.setLoginItemSettings).not.toHaveBeenCalled()
  })
})

/** The program of a command line, as Windows reads it. */
const programOf =
  process.platform === 'win32'
    ? loadWindowsParser()
    : (line = '') => /^"(.*?)"|^\S*/.exec(line)?.[1] ?? line.split(' ')[0]

function loadWindowsParser() {
  const koffi: typeof import('koffi') = createRequire(import.meta.url)('koffi')
  const split = koffi.load('shell32.dll').func('void *CommandLineToArgvW(str16 line, _Out_ int *count)')
  return (line = ''): string => koffi.decode(koffi.decode(split(line, [0]), 'void *'), 'char16', -1)
}

it.each(['Anna', 'Anna Schmidt', "O'Brien & Söhne"])('on Windows finds and removes the entry of %s', async (user) => {
  runOn('win32')
  app.isPackaged = true
  process.execPath = `C:\\Users\\${user}\\AppData\\Local\\Programs\\vudedir\\Vudedir.exe`
  const entry = `"${process.execPath}"`
  let registry: string | undefined = entry
  app.setLoginItemSettings.mockImplementation(({ openAtLogin, path = '' }) => {
    registry = openAtLogin ? path : undefined
  })
  app.getLoginItemSettings.mockImplementation((options) => {
    const isFound = registry !== undefined && programOf(registry) === programOf(options?.path)
    return { executableWillLaunchAtLogin: isFound, launchItems: [] as object[] } as Electron.LoginItemSettings
  })
  expect(autoLaunch.isAutoLaunchEnabled()).toBe(true)
  expect([await autoLaunch.setAutoLaunchEnabled(false), registry]).toEqual([false, undefined])
  expect([await autoLaunch.setAutoLaunchEnabled(true), registry]).toEqual([true, entry])
})

it('on Windows the switch here also undoes one in the Task Manager', async () => {
  const item = Object.assign(installWithLoginItem('win32'), { exists: true, isSwitchedOff: true })
  expect(await autoLaunch.setAutoLaunchEnabled(true)).toBe(true)
  expect(item.isSwitchedOff).toBe(false)
})

it('stores the applied state when the system refuses a change', async () => {
  runOn('darwin')
  app.isPackaged = true
  expect([await autoLaunch.setAutoLaunchEnabled(true), stored.get('autoLaunchEnabled')]).toEqual([false, false])
})

it('never registers a run from the sources, and removes only the entries that such runs left behind', async () => {
  runOn('win32')
  reg.mockReturnValue(
    [
      'HKEY_CURRENT_USER\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run',
      '    com.vudedir.app.v2    REG_SZ    "C:\\Programs\\Vudedir\\Vudedir.exe"',
      '    old dev run    REG_SZ    "D:\\src\\Node_Modules/electron\\dist\\Electron.exe" app',
    ].join('\r\n'),
  )
  expect(await autoLaunch.setAutoLaunchEnabled(true)).toBe(false)
  const deleted = reg.mock.calls.flatMap(([, [command, , , name]]) => (command === 'delete' ? name : []))
  expect(deleted).toEqual(['old dev run'])
  expect(app.setLoginItemSettings).not.toHaveBeenCalled()
})
