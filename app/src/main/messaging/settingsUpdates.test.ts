import { beforeEach, expect, it, vi } from 'vitest'
import { ask, sent } from '../../../testing/testChannels'
import { setupRelayHandlers } from '../ipc/relayHandlers'
import { setMicrophoneHiddenState } from '../microphoneVisibilityController'
import { forgetSettingsUpdates } from './settingsUpdates'

vi.mock('./channels', () => import('../../../testing/testChannels'))

beforeEach(() => {
  vi.spyOn(console, 'log').mockClear().mockReturnValue()
  sent.length = 0
  forgetSettingsUpdates()
  setupRelayHandlers()
})

const sentValues = () => sent.map(([, , , value]) => value)

it('relays a changed setting once, to every window but the tooltip', () => {
  for (const value of [{ a: 1, b: 2 }, { a: 1, b: 2 }, { b: 2, a: 1 }, undefined])
    ask('settings-update', 'prompts', value)
  expect(sentValues()).toEqual([{ a: 1, b: 2 }, { b: 2, a: 1 }, undefined])
  expect(sent[0]?.[0]).toEqual(['microphone', 'main', 'promptDropdown', 'promptSubmenu', 'ask'])
})

it('relays a repeated value if the main process or another account changed it in between', () => {
  ask('settings-update', 'microphoneHidden', true)
  setMicrophoneHiddenState(false)
  ask('settings-update', 'microphoneHidden', true)
  forgetSettingsUpdates()
  ask('settings-update', 'microphoneHidden', true)
  expect(sentValues()).toEqual([true, false, true, true])
})

it('keeps text written by the user out of the log', () => {
  ask('settings-update', 'gptPrompt', 'my words')
  ask('settings-update', 'smartGlossary', ['my friend'])
  ask('settings-update', 'language', 'de')
  expect(vi.mocked(console.log).mock.calls.flat()).toEqual([
    'IPC: settings-update received for gptPrompt: [redacted]. Broadcasting to renderer windows.',
    'IPC: settings-update received for smartGlossary: [redacted]. Broadcasting to renderer windows.',
    'IPC: settings-update received for language: "de". Broadcasting to renderer windows.',
  ])
})
