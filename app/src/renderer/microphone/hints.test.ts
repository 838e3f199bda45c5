/*
 * Tests the hints by changing the store, advancing fake time and reading the message that would be
 * visible. Each test gets a new store with `offerHints` already attached, so the hints react to
 * changes alone.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { TestPage } from '../../../testing/testPages'
import { createQuiet, offerHints } from './hints'
import { createMicrophoneStore, type MicrophoneStore, visibleNotice } from './microphoneState'

// Windows has different hints, and the platform is detected when the module loads.
await vi.hoisted(async () => (await import('../../../testing/platform')).runOn('linux'))

let page: ReturnType<typeof openButtonPage>
let store: MicrophoneStore
/**
 * Reads through `visibleNotice` rather than `hint`, so that ordinary notices and their suppression
 * are covered too.
 */
const said = () => visibleNotice(store.get())?.message
/**
 * The async variant also lets promises settle, which the hints need because they wait for the
 * hotkey before appearing.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  page = openButtonPage({ getHotkey: 'Control+Space' })
  store = createMicrophoneStore()
  offerHints(store)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('briefly shows how to dictate when the pointer rests on the button', async () => {
  store.set({ isHovered: true })
  // One millisecond short of the delay before a hint.
  await pass(999)
  expect(said()).toBeUndefined()
  await pass(1)
  expect(said()).toBe('Press Ctrl+Space to dictate\nClick and hold to move')
  await pass(3500)
  expect(said()).toBeUndefined()
  // The pointer has not moved, but the due hint changes from starting to stopping, which begins a
  // new delay.
  store.set({ isRecording: true })
  await pass(1000)
  expect(said()).toBe('Press Ctrl+Space to stop and paste')
  store.set({ isHovered: false })
  expect(said()).toBeUndefined()
})

it('names the button itself while the hotkey does not work', async () => {
  // Set after `offerHints` has run, which still works because the hotkey is read anew for each
  // instruction.
  page.answers.getHotkeyRefusal = { character: 'ś' }
  store.set({ isHovered: true })
  await pass(1000)
  expect(said()).toContain('Press this button to dictate')
})

it('shows the prompt hint during a prompt recording, until it is dismissed', async () => {
  const prompt = { isRecording: true, recordingMode: 'prompt' } as const
  store.set(prompt)
  // Far longer than an instruction lasts: the prompt hint has no time limit.
  await pass(60_000)
  expect(said()).toBe('Dictate your prompt')
  const { dismissStorageKey = '' } = store.get().hint ?? {}
  // Written from another page because a window receives no storage event for its own changes.
  new TestPage().run(() => window.localStorage.setItem(dismissStorageKey, '1'))
  expect(said()).toBeUndefined()
  store.set({ isRecording: false })
  store.set(prompt)
  await pass(60_000)
  expect(said()).toBeUndefined()
})

it('shows no hint while a menu is open or opening', async () => {
  const notice = { message: 'No speech detected.' }
  store.set({ notice, isHovered: true })
  createQuiet(store)()
  expect(said()).toBeUndefined()
  store.set({ isPromptMenuOpen: true })
  // Outlasts the quiet second, so from then on it is the open menu that keeps the notice hidden.
  await pass(2000)
  expect(said()).toBeUndefined()
  store.set({ isPromptMenuOpen: false })
  // The notice was only covered, not removed, so it returns at once, whereas a hint would need
  // another second.
  expect(said()).toBe(notice.message)
})
