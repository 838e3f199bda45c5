/*
 * Runs the exit clean-up against a fake volume, a test clipboard and fake timers, so that a test
 * can stop at the exact millisecond where something is restored or the wait ends. Ducking and text
 * insertion are not mocked here: they really change the volume and the clipboard, and
 * restoreBeforeExit has to bring both back. The volume lives in one hoisted object, whose setter a
 * test can replace midway.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { clipboard, clipboardContents } from '../../../testing/testClipboard'
import { audioDucking } from '../audio/audioDucking'
import { insertText } from '../insertion/insertionQueue'
import { restoreBeforeExit } from './restoreBeforeExit'

const output = vi.hoisted(() => ({ volume: 60, setVolume: async (_percent: number) => {} }))
vi.mock('../caretContext/caretContextReader', () => ({}))
vi.mock('../utils/keyboardShortcuts', () => ({ sendPasteShortcut: async () => true }))
vi.mock('../audio/systemVolume', () => ({
  loadSystemVolume: async () => ({
    getVolume: async () => output.volume,
    // Looks up the setter at each call, so a replacement also reaches code that loaded this object
    // earlier.
    setVolume: (percent: number) => output.setVolume(percent),
  }),
}))

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['log', 'info'] as const) vi.spyOn(console, level).mockReturnValue()
  output.setVolume = async (percent) => {
    output.volume = percent
  }
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('restores clipboard and volume as soon as the inserted text has had time to be read', async () => {
  expect(restoreBeforeExit()).toBeUndefined()
  clipboardContents.set('text/plain', 'mine')
  void audioDucking.setDucked(true)
  void insertText('dictated', {})
  await vi.advanceTimersByTimeAsync(150)
  expect([await clipboard.readText(), output.volume]).toEqual(['dictated', 10])
  void restoreBeforeExit()
  await vi.advanceTimersByTimeAsync(300)
  expect([await clipboard.readText(), output.volume]).toEqual(['mine', 60])
  await vi.runAllTimersAsync()
  expect(restoreBeforeExit()).toBeUndefined()
})

it('delays the exit by one second at most', async () => {
  void audioDucking.setDucked(true)
  await vi.runAllTimersAsync()
  // This setter never settles, so only the time limit can end the race: still waiting at 999 ms,
  // over at 1000 ms.
  output.setVolume = () => new Promise(() => {})
  const ended = vi.fn()
  void restoreBeforeExit()?.then(ended)
  await vi.advanceTimersByTimeAsync(999)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(ended).toHaveBeenCalled()
})
