/*
 * Checks when the autosave saves, what it still reports as unsaved and how it treats an account
 * switch. Fake timers stand in for the delay, and a mock records each batch passed to `save`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../../testing/testPages'
import { setStorageNamespace } from '../../../services/settings'
import { AUTOSAVE_DELAY_MS, createAutosave } from './autosave'

const save = vi.fn(async (_changes: object) => {})
const start = () => createAutosave<{ volume: number; model: string }>(save)

beforeEach(() => {
  vi.useFakeTimers()
  openTestPage()
  setStorageNamespace('anna')
  save.mockClear()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('saves a burst of changes once, and each change only once', async () => {
  const autosave = start()
  autosave.change({ volume: 1 })
  await vi.advanceTimersByTimeAsync(AUTOSAVE_DELAY_MS - 1)
  // Arrives one millisecond before the timer would fire and restarts it, so volume 1 is never
  // saved.
  autosave.change({ volume: 2 })
  await vi.advanceTimersByTimeAsync(AUTOSAVE_DELAY_MS)
  autosave.change({ model: 'a' })
  await autosave.flush()
  // Nothing may follow: `flush` has cleared the timer of the last change.
  await vi.runAllTimersAsync()

  expect(save.mock.calls).toEqual([[{ volume: 2 }], [{ model: 'a' }]])
  expect(autosave.getUnsaved()).toEqual({})
})

it('keeps showing a field that changes again while it is being saved', async () => {
  const autosave = start()
  autosave.change({ volume: 1, model: 'a' })
  // `flush` takes the waiting fields before its first await, so the next change lands during the
  // save. Afterwards model 'a' is settled, but volume 2 differs from the saved 1 and remains.
  const saving = autosave.flush()
  autosave.change({ volume: 2 })
  await saving
  expect(autosave.getUnsaved()).toEqual({ volume: 2 })
})

it('never saves a change into the next account', async () => {
  const autosave = start()
  autosave.change({ volume: 1 })
  setStorageNamespace('ben')
  await autosave.flush()
  expect(save).not.toHaveBeenCalled()

  autosave.change({ volume: 2 })
  setStorageNamespace('carl')
  // Here `change` itself notices the new account and discards the waiting volume, before `flush`
  // gets to compare anything.
  autosave.change({ model: 'a' })
  await autosave.flush()
  expect(save.mock.calls).toEqual([[{ model: 'a' }]])
})
