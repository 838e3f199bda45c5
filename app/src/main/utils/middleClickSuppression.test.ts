/*
 * Runs the suppressor against real child processes, mostly a small Node script that plays the
 * hook, and checks restarts, giving up, timeouts and missed presses. Two clocks are at work: the
 * suppressor's timers and timestamps stand still until a test advances them, while the child
 * processes run in real time and are awaited with until. The captured console output is the tests'
 * main view of the inside, as process ids, restart delays and reasons for stopping are all read
 * from it. Rewording a log message in the suppressor can therefore break these tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause, until } from '../../../testing/testRealTime'
import { powerShellCommand } from './helperProcess'
import { buildHelperScript } from './middleClickHookScript'
import { createMiddleClickSuppressor, shouldSuppressMiddleClick } from './middleClickSuppression'

/** A fake hook that reports a press for each signal: SIGHUP for a physical one, SIGUSR2 for an injected one. */
const HOOK = `
  const say = (text) => process.stdout.write(text)
  const report = (press) => process.stdout.write(press + '\\r\\n', () => console.error('reported'))
  process.on('SIGHUP', () => report('down'))
  process.on('SIGUSR2', () => report('passed'))
  process.stdin.on('end', () => process.exit()).resume()
  say('rea')
  setTimeout(() => say('dy\\r\\n'), 20)`

/** Windows has no signals to steer the fake hook with. */
const testWithSignals = test.skipIf(process.platform === 'win32')

let log: string[]
let onPress: ReturnType<typeof vi.fn<() => void>>
let suppressor: ReturnType<typeof createMiddleClickSuppressor>

beforeEach(() => {
  log = []
  // Keeps just the first argument of each call, so an error object passed as the second one is not
  // searchable in the log.
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation((line) => log.push(line))
  onPress = vi.fn<() => void>()
  // Only what the suppressor uses is faked.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  // Must come before the real timers return, because stop clears timers that were created by the
  // fake ones. After a test that already stopped the suppressor it does nothing.
  suppressor.stop()
  vi.useRealTimers()
})

/** The process ids of all helpers so far. */
const launched = () => log.flatMap((line) => /\(pid (.+)\)/.exec(line)?.[1] ?? [])
const logged = (part: string) => log.filter((line) => line.includes(part))
/**
 * Goes to the most recently launched helper. It throws once that process is gone, which the test
 * of stopping relies on.
 */
const signal = (name: NodeJS.Signals) => process.kill(Number(launched().at(-1)), name)

/**
 * An injected press has no visible effect in the suppressor, so the fake hook also writes
 * "reported" to standard error once its standard output is written. That text reaches the log as a
 * warning. The log grows throughout a test, hence the comparison with the earlier count.
 */
async function press(name: 'SIGHUP' | 'SIGUSR2') {
  const before = logged('reported').length
  signal(name)
  await until(() => logged('reported').length > before)
}

async function start(script = HOOK) {
  suppressor = createMiddleClickSuppressor(onPress, [process.execPath, ['-e', script]])
  suppressor.start()
  // The second call must change nothing; a test that counts the launched processes would otherwise
  // find two.
  suppressor.start()
  // Other scripts never print "ready", so waiting for them here would not end. The fake hook sends
  // that word in two pieces, so this also needs the pieces to be joined into one line.
  if (script === HOOK) await until(suppressor.isActive)
}

testWithSignals('reports swallowed presses only', async () => {
  await start()
  await press('SIGUSR2')
  expect(onPress).not.toHaveBeenCalled()
  await press('SIGHUP')
  expect(onPress).toHaveBeenCalledOnce()
  expect(launched()).toHaveLength(1)
})

testWithSignals('stopping ends the process without a restart', async () => {
  await start()
  suppressor.stop()
  expect(suppressor.isActive()).toBe(false)
  await until(() => {
    try {
      // While the process lives, kill returns true and the polling goes on; the error thrown for a
      // missing process ends it. Each signal that still arrives makes the helper report a press,
      // which must no longer reach onPress.
      return !signal('SIGHUP')
    } catch {
      return true
    }
  })
  // Longer than the first restart delay and the 20 seconds allowed for getting ready, so a timer
  // left behind by stop would show up.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(launched()).toHaveLength(1)
  expect(onPress).not.toHaveBeenCalled()
})

testWithSignals('a process that dies is restarted after a delay', async () => {
  await start()
  signal('SIGKILL')
  await until(
    () => logged('(exit code null, signal SIGKILL); falling back to uiohook and restarting in 1000 ms.').length,
  )
  expect(suppressor.isActive()).toBe(false)
  // The helper had become ready but ran for less than a minute, so this counts as failure 1 and
  // the delay is 1000 * 2 ** 0 = 1000 ms. One millisecond earlier nothing may have been launched.
  await vi.advanceTimersByTimeAsync(999)
  expect(launched()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(launched()).toHaveLength(2)
  await until(suppressor.isActive)
})

test('gives up after three failed starts, until it is switched on again', async () => {
  await start(`console.log('error add-type blocked'); console.error('#< CLIXML'); console.error('no'); process.exit(1)`)
  // The delay doubles with each failure: 1000, then 2000 ms. The third failure schedules nothing,
  // as the helper was never ready.
  for (const delay of [1000, 2000]) {
    await until(() => logged(`restarting in ${delay} ms`).length)
    await vi.advanceTimersByTimeAsync(delay)
  }
  await until(() => logged('giving up after 3 attempts').length)
  // Giving up leaves the suppressor switched on, so this call is ignored. Only stop followed by
  // start resets the count of failures, and then the launch happens at once.
  suppressor.start()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(launched()).toHaveLength(3)
  expect(logged('failed to install its hook: add-type blocked')).toHaveLength(3)
  suppressor.stop()
  suppressor.start()
  expect(launched()).toHaveLength(4)
})

test('a missing program counts as one failed start', async () => {
  suppressor = createMiddleClickSuppressor(onPress, ['/nowhere/program', []])
  suppressor.start()
  await until(() => logged('ENOENT').length)
  // Leaves real time for a further end event of the same process. If that were counted too, a
  // second line with a delay of 2000 ms would follow.
  await pause(20)
  expect(logged('restarting in')).toEqual([expect.stringContaining('restarting in 1000 ms')])
})

test('a process that never becomes ready is killed', async () => {
  await start('setInterval(() => {}, 1000)')
  // Exactly the time allowed for getting ready. The log then names the signal that ended the
  // process.
  await vi.advanceTimersByTimeAsync(20_000)
  await until(() => logged('signal SIGTERM').length)
})

testWithSignals('a missed press reveals a hook that Windows removed', async () => {
  await start()
  // Both hooks saw it: either it was injected, or the ordinary hook ran first.
  for (const name of ['SIGUSR2', 'SIGHUP'] as const) {
    // Puts more than 300 ms between this press and the last one reported, so the next call really
    // starts the timer for a missed press.
    await vi.advanceTimersByTimeAsync(1000)
    suppressor.notePassivePress()
    await press(name)
    // The other order: the helper's report came first, 0 ms ago, so no timer is started.
    suppressor.notePassivePress()
    await vi.advanceTimersByTimeAsync(300)
    expect(logged('missed a wheel click')).toEqual([])
  }
  // The last report is now 301 ms old. At exactly 300 ms the press would still count as reported.
  await vi.advanceTimersByTimeAsync(1)
  suppressor.notePassivePress()
  await vi.advanceTimersByTimeAsync(300)
  await until(() => logged('restarting in 1000 ms').length)
  expect(logged('missed a wheel click')).toHaveLength(1)
})

// Each row after the first changes one of the three conditions, and one is enough to let the
// clicks through.
test.each([
  ['win32', true, 'single', true],
  ['win32', true, 'double', false],
  ['win32', false, 'single', false],
  ['darwin', true, 'single', false],
] as const)('wheel clicks are swallowed only on Windows in single-click mode: %s, %s, %s', (...args) => {
  const [platform, enabled, mode, expected] = args
  expect(shouldSuppressMiddleClick({ platform, enabled, mode })).toBe(expected)
})

// Windows limits a command line to 32,767 characters including the terminating null. The whole C#
// source travels in it, so additions there count against this limit.
test('the script fits on a Windows command line', () => {
  expect(powerShellCommand(buildHelperScript()).flat().join(' ').length).toBeLessThan(32_767)
})
