import { expect, it, vi } from 'vitest'
import { sendSettingsUpdate } from './messaging/settingsUpdates'
import { onMicrophoneHiddenStateChange, setMicrophoneHiddenState } from './microphoneVisibilityController'
import { setTrayRebuild } from './tray/trayUpdates'

vi.mock('./messaging/settingsUpdates', () => ({ sendSettingsUpdate: vi.fn() }))

it('notifies listeners and the tray of every change, and the windows only when broadcasting', () => {
  vi.spyOn(console, 'log').mockReturnValue()
  const changes: unknown[] = []
  const stop = onMicrophoneHiddenStateChange((hidden) => changes.push(hidden))
  setTrayRebuild(() => changes.push('tray'))

  expect(setMicrophoneHiddenState(false)).toBe(false)
  expect(setMicrophoneHiddenState(true)).toBe(true)
  setMicrophoneHiddenState(true)
  setMicrophoneHiddenState(false, { broadcast: false })
  stop()
  setMicrophoneHiddenState(true, { broadcast: false })

  expect(changes).toEqual([true, 'tray', false, 'tray', 'tray'])
  expect(vi.mocked(sendSettingsUpdate).mock.calls).toEqual([['microphoneHidden', true, ['main', 'microphone']]])
})
