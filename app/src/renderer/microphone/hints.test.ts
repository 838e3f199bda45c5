import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { TestPage } from '../../../testing/testPages'
import { createQuiet, offerHints } from './hints'
import { createMicrophoneStore, type MicrophoneStore, visibleNotice } from './microphoneState'

// Windows has other hints, and the page looks up its system as it loads.
await vi.hoisted(async () => (await import('../../../testing/platform')).runOn('linux'))

let store: MicrophoneStore
const said = () => visibleNotice(store.get())?.message
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  openButtonPage({ getHotkey: 'Control+Space' })
  store = createMicrophoneStore()
  offerHints(store)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('tells for a while how to dictate when the pointer rests on the button', async () => {
  store.set({ isHovered: true })
  await pass(999)
  expect(said()).toBeUndefined()
  await pass(1)
  expect(said()).toBe('Press Ctrl+Space to dictate\nClick and hold to move')
  await pass(3500)
  expect(said()).toBeUndefined()
  store.set({ isRecording: true })
  await pass(1000)
  expect(said()).toBe('Press Ctrl+Space to stop and paste')
  store.set({ isHovered: false })
  expect(said()).toBeUndefined()
})

it('asks for a prompt while one is recorded, until the user closes that', async () => {
  const prompt = { isRecording: true, recordingMode: 'prompt' } as const
  store.set(prompt)
  await pass(60_000)
  expect(said()).toBe('Dictate your prompt')
  const { dismissStorageKey = '' } = store.get().hint ?? {}
  new TestPage().run(() => window.localStorage.setItem(dismissStorageKey, '1'))
  expect(said()).toBeUndefined()
  store.set({ isRecording: false })
  store.set(prompt)
  await pass(60_000)
  expect(said()).toBeUndefined()
})

it('says nothing beside an open menu, nor in the moment in which it opens', async () => {
  const notice = { message: 'No speech detected.' }
  store.set({ notice, isHovered: true })
  createQuiet(store)()
  expect(said()).toBeUndefined()
  store.set({ isPromptMenuOpen: true })
  await pass(2000)
  expect(said()).toBeUndefined()
  store.set({ isPromptMenuOpen: false })
  expect(said()).toBe(notice.message)
})
