import { beforeEach, expect, it, vi } from 'vitest'
import type { WindowName } from '../shared/channels'
import { setupRelayHandlers } from './ipc/relayHandlers'
import { ask, type TestWindow } from './ipc/testChannels'
import { forgetSettingsUpdates, sendSettingsUpdate } from './settingsUpdates'

const windows = vi.hoisted(() => ({}) as Partial<Record<WindowName, TestWindow>>)
vi.mock('./ipc/channels', () => import('./ipc/testChannels'))
vi.mock('./windowManager', () => ({
  getWindows: (names: WindowName[]) => names.flatMap((name) => windows[name] ?? []),
}))

beforeEach(() => {
  vi.spyOn(console, 'log').mockClear().mockReturnValue()
  Object.assign(windows, { main: { sent: [] }, microphone: { sent: [] }, tooltip: { sent: [] } })
  forgetSettingsUpdates()
  setupRelayHandlers()
})

const valuesIn = (name: WindowName) => windows[name]?.sent.map(([, , value]) => value)

it('passes a changed setting on once, to every window but the tooltip', () => {
  for (const value of [{ a: 1, b: 2 }, { a: 1, b: 2 }, { b: 2, a: 1 }, undefined])
    ask('settings-update', 'styles', value)
  expect(valuesIn('main')).toEqual([{ a: 1, b: 2 }, { b: 2, a: 1 }, undefined])
  expect(valuesIn('microphone')).toEqual(valuesIn('main'))
  expect(valuesIn('tooltip')).toEqual([])
})

it('takes nothing for a repetition that the main process or another account changed in between', () => {
  ask('settings-update', 'microphoneHidden', false)
  sendSettingsUpdate('microphoneHidden', true, ['main'])
  ask('settings-update', 'microphoneHidden', false)
  forgetSettingsUpdates()
  ask('settings-update', 'microphoneHidden', false)
  expect(valuesIn('main')).toEqual([false, true, false, false])
})

it('keeps the texts that the user wrote out of the log', () => {
  ask('settings-update', 'gptPrompt', 'my words')
  ask('settings-update', 'language', 'de')
  expect(vi.mocked(console.log).mock.calls.flat()).toEqual([
    'IPC: settings-update received for gptPrompt: [redacted]. Broadcasting to renderer windows.',
    'IPC: settings-update received for language: "de". Broadcasting to renderer windows.',
  ])
})
