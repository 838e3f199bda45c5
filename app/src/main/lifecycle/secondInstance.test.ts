/*
 * Emits Electron's second-instance event by hand and checks whether the running application comes
 * to the front, runs a task or ignores a repeated restart. The window and the restart are mocks,
 * while the jump list manager is used as it is, so a task passes from the command line through its
 * queue to the mocked restart. The last group calls the manager directly, for its parsing and for
 * the wait until the windows exist.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { app } from '../../../testing/electron'
import { restartApplication } from '../appRestart'
import {
  enqueueTaskAction,
  extractJumpListAction,
  flushPendingTaskActions,
  setWindowsInitialized,
} from '../jumpListManager'
import { setupSecondInstance } from './secondInstance'

/**
 * Hoisted because Vitest moves the mock factories above the imports. The window claims to be
 * minimised and hidden, so that restore and show are needed as well as focus.
 */
const { mainWindow } = vi.hoisted(() => ({
  mainWindow: {
    isDestroyed: () => false,
    isMinimized: () => true,
    isVisible: () => false,
    restore: vi.fn(),
    show: vi.fn(),
    focus: vi.fn(),
  },
}))
vi.mock('../windowManager', () => ({ getMainWindow: () => mainWindow, getWindows: () => [] }))
vi.mock('../appRestart', () => ({ restartApplication: vi.fn() }))

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  // Module state that outlives a test. It is set here again because the last test turns it off.
  setWindowsInitialized(true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
})

const startAgain = (...args: string[]) => app.emit('second-instance', {}, ['vudedir', ...args])

describe('a second instance', () => {
  it('shows the running application', () => {
    setupSecondInstance(false)
    startAgain()
    expect([mainWindow.restore, mainWindow.show, mainWindow.focus].map((call) => call.mock.calls.length)).toEqual([
      1, 1, 1,
    ])
  })

  it('runs a known task without showing the window, and shows it for an unknown one', () => {
    setupSecondInstance(false)
    startAgain('--jump-task', 'restart-application')
    expect(restartApplication).toHaveBeenCalledOnce()
    expect(mainWindow.focus).not.toHaveBeenCalled()
    startAgain('--jump-task=dance')
    expect(console.warn).toHaveBeenCalledWith('Unknown jump list task action received: dance')
    expect(mainWindow.focus).toHaveBeenCalledOnce()
  })

  // The relaunch blocks restarts until 4000 ms. The task at 3999 is dropped without showing the
  // window, the one at 4000 runs and blocks until 8000, and the one at 7999 is dropped again.
  it('restarts at most once in four seconds, also right after a relaunch', () => {
    setupSecondInstance(true)
    vi.advanceTimersByTime(3999)
    startAgain('--jump-task=restart-application')
    expect(restartApplication).not.toHaveBeenCalled()
    expect(mainWindow.focus).not.toHaveBeenCalled()
    vi.advanceTimersByTime(1)
    startAgain('--jump-task=restart-application')
    vi.advanceTimersByTime(3999)
    startAgain('--jump-task=restart-application')
    expect(restartApplication).toHaveBeenCalledOnce()
  })
})

describe('a task on a command line', () => {
  // Empty arguments are skipped when the value stands apart, and the first task wins. An empty
  // value after the equals sign is an empty string, while a missing value is null.
  it.each([
    [['vudedir', '--jump-task=hide-floating-button'], 'hide-floating-button'],
    [['vudedir', '', '--jump-task', '', 'restart-application'], 'restart-application'],
    [['vudedir', '--jump-task=first', '--jump-task=second'], 'first'],
    [['vudedir', '--jump-task='], ''],
    [['vudedir', '--jump-task'], null],
    [['vudedir'], null],
  ])('%j contains %j', (commandLine, action) => {
    expect(extractJumpListAction(commandLine)).toBe(action)
  })

  it('waits for the windows and runs once', () => {
    setWindowsInitialized(false)
    enqueueTaskAction('')
    enqueueTaskAction('restart-application')
    // A flush before the windows are ready must keep the queue. Of the two flushes after it, only
    // the first finds the task.
    flushPendingTaskActions()
    expect(restartApplication).not.toHaveBeenCalled()
    setWindowsInitialized(true)
    flushPendingTaskActions()
    flushPendingTaskActions()
    expect(restartApplication).toHaveBeenCalledOnce()
  })
})
