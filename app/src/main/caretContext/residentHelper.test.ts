/*
 * Tests the resident helper against real child processes, while the clock and the timers it uses
 * are fake. Time limits and restart delays therefore pass only when a test advances them, whereas
 * `until` and `pause` wait in real time for the child to act. The events that the helper reports
 * collect in `events`, in order.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { pause, until } from '../../../testing/testRealTime'
import { createResidentHelper, type ResidentHelper } from './residentHelper'

/** A fake helper program. The modes "crash" and "hang" apply to its first query. */
const standIn = (manner: 'sound' | 'silent' | 'rubbish' | 'crash' | 'hang' | 'late') => `
  const say = (line) => process.stdout.write(line + '\\n')
  if ('${manner}' === 'rubbish') say('#< CLIXML\\n7\\nnull\\n' + 'x'.repeat(200000))
  if ('${manner}' !== 'silent') say('{"ready":true}')
  let asked = 0
  require('readline').createInterface({ input: process.stdin }).on('line', (line) => {
    asked++
    if ('${manner}' === 'crash') process.exit(3)
    if ('${manner}' === 'hang') return
    if ('${manner}' === 'late' && asked === 1) setTimeout(() => say('{"asked":"late"}'), 100)
    else say(JSON.stringify({ line, asked }))
  })`

let events: unknown[][]
let helper: ResidentHelper
const create = (...command: [string, string[]]) => createResidentHelper(command, (...event) => void events.push(event))
const happened = (name: string) => events.filter(([event]) => event === name).length

beforeEach(() => {
  events = []
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  helper.dispose()
  vi.useRealTimers()
})

async function startStandIn(manner: Parameters<typeof standIn>[0]) {
  helper = create(process.execPath, ['-e', standIn(manner)])
  helper.warm()
  // A silent program never reports ready, so waiting for it would not end.
  if (manner !== 'silent') await until(helper.isReady)
}

describe('a query', () => {
  test('starts the process, and gets a response once the process is ready', async () => {
    helper = create(process.execPath, ['-e', standIn('sound')])
    // Starts the process but returns null at once, since the ready line has yet to arrive.
    expect(await helper.request(60)).toBeNull()
    await until(helper.isReady)
    expect(await helper.request(60)).toEqual({ line: 'q', asked: 1 })
    expect(await helper.request(60)).toEqual({ line: 'q', asked: 2 })
  })

  test('returns null on a time-out, as do further queries until the late response arrives', async () => {
    await startStandIn('late')
    const late = helper.request(60)
    expect(await helper.request(60)).toBeNull()
    await vi.advanceTimersByTimeAsync(60)
    expect(await late).toBeNull()
    let answer = await helper.request(60)
    // While the first query is unanswered, these requests return null without writing to the
    // process. The late response only ends the busy state and reaches no caller, so the next query
    // is the second one the process sees.
    while (!answer) {
      await pause(5)
      answer = await helper.request(60)
    }
    expect(answer).toEqual({ line: 'q', asked: 2 })
  })

  test('returns null when the process dies while handling it', async () => {
    await startStandIn('crash')
    // The fake time-out does not fire here, so the null comes from the end of the process.
    expect(await helper.request(60)).toBeNull()
    expect(helper.isReady()).toBe(false)
    expect(events).toContainEqual(['exit', { code: 3 }])
  })

  test('that hangs makes a later query kill the process', async () => {
    await startStandIn('hang')
    void helper.request(60)
    await vi.advanceTimersByTimeAsync(3000)
    // Exactly 3000 ms is not yet stuck, since the limit must be exceeded; one more millisecond
    // makes the next request kill the process.
    await helper.request(60)
    expect(helper.isReady()).toBe(true)
    await vi.advanceTimersByTimeAsync(1)
    expect(await helper.request(60)).toBeNull()
    expect(events).toEqual([['ready'], ['kill', { reason: 'stuck' }]])
  })

  test('ignores output that is not a response', async () => {
    await startStandIn('rubbish')
    expect(await helper.request(60)).toEqual({ line: 'q', asked: 1 })
  })

  test('is not sent before the process is ready or after disposal', async () => {
    await startStandIn('silent')
    expect(await helper.request(60)).toBeNull()
    helper.dispose()
    helper.warm()
    expect(await helper.request(60)).toBeNull()
    expect(events).toEqual([['kill', { reason: 'dispose' }]])
  })
})

test('a process that keeps dying is started six times, at growing intervals', async () => {
  helper = create(process.execPath, ['-e', 'process.exit(1)'])
  helper.warm()
  // The delay after start n is 2^n seconds, capped at 60, so the sixth gives 60 and not 64. The
  // last `warm` comes after that delay but is refused, as six starts have been made.
  for (const [i, seconds] of [2, 4, 8, 16, 32, 60].entries()) {
    await until(() => happened('exit') === i + 1)
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    helper.warm()
    // Gives a process that was started too early the real time to exit and be counted.
    await pause(20)
    expect(happened('exit')).toBe(i + 1)
    await vi.advanceTimersByTimeAsync(1)
    helper.warm()
  }
  await pause(200)
  expect(happened('exit')).toBe(6)
})

test('a missing program does not throw', async () => {
  helper = create('/nowhere/program', [])
  expect(await helper.request(60)).toBeNull()
  await until(() => happened('kill'))
  // The failure arrives through `onEnd` with an error, which is reported as a kill and not as an
  // exit.
  expect(events).toEqual([['kill', { reason: 'error' }]])
})
