/*
 * Tests how long an exit is held back for speech that is still being processed. Page activity is
 * reported through `notePageActivity`, the insertion queue is mocked, and fake timers move the
 * clock. `keepSpeech` gives undefined when there is nothing to wait for, and otherwise a promise
 * that resolves when the exit may continue.
 */
import { EventEmitter } from 'node:events'
import type { WebContents } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { sent } from '../../../testing/testChannels'
import { getIsRecording, setIsRecording } from '../appState'
import { notePageActivity } from './dictationActivity'
import { keepSpeech } from './keepSpeech'

/**
 * The mock factory below is hoisted above ordinary declarations, so this must be hoisted with it.
 */
const isInsertionQueueIdle = vi.hoisted(() => vi.fn(() => true))
vi.mock('../insertion/insertionQueue', () => ({ isInsertionQueueIdle }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))

const page = new EventEmitter() as WebContents

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'info'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => void vi.useRealTimers())

/** Whether the exit may continue after so many milliseconds. */
async function isOver(kept: Promise<void> | undefined, ms: number) {
  const done = vi.fn()
  void kept?.then(done)
  // The asynchronous variant also lets promise callbacks run between timers, which `done` depends
  // on.
  await vi.advanceTimersByTimeAsync(ms)
  return done.mock.calls.length > 0
}

it('waits until the page has saved the running recording', async () => {
  expect(keepSpeech()).toBeUndefined()
  notePageActivity(page, true)
  const kept = keepSpeech()
  expect(sent).toContainEqual([['main', 'microphone'], 'cancel-recording', { source: 'application-exit' }])
  expect(await isOver(kept, 500)).toBe(false)
  notePageActivity(page, false)
  expect(await isOver(kept, 50)).toBe(true)
})

it('waits for the end of a dictation whose text is being pasted', async () => {
  notePageActivity(page, true)
  const kept = keepSpeech()
  expect(await isOver(kept, 1900)).toBe(false)
  isInsertionQueueIdle.mockReturnValue(false)
  // By now 2400 ms have passed, longer than a hanging page is given in the last test.
  expect(await isOver(kept, 500)).toBe(false)
  notePageActivity(page, false)
  expect(await isOver(kept, 50)).toBe(true)
  // The value would otherwise carry over into the next test.
  isInsertionQueueIdle.mockReturnValue(true)
})

it('waits only once for a page that hangs', async () => {
  setIsRecording(true)
  notePageActivity(page, true)
  expect(await isOver(keepSpeech(), 2100)).toBe(true)
  // Giving up also clears the recording state, so a second call finds nothing to wait for.
  expect([keepSpeech(), getIsRecording()]).toEqual([undefined, false])
})
