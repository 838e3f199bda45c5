import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import type { ToastAction } from '../../shared/toastPayload'
import { dismiss, runAction } from './noticeActions'

let told: unknown[][]
beforeEach(() => {
  told = []
  openTestPage({
    desktopAPI: new Proxy(
      {},
      {
        get:
          (_, name) =>
          (...args: unknown[]) =>
            void told.push([name, ...args]),
      },
    ),
  })
})
afterEach(() => vi.unstubAllGlobals())

const hidden = ['setTooltipWindowVisibility', false]

it.each<[ToastAction, ...call: unknown[]]>([
  ['open-audio-settings', 'openAudioSettingsPanel'],
  ['open-accessibility-settings', 'openSystemAccessibilitySettings'],
  ['open-api-settings', 'openSettingsPanel', '/settings?tab=advanced'],
  ['open-local-models', 'openSettingsPanel', '/settings?tab=advanced'],
  ['open-speech-language-menu', 'openMicrophoneLanguageMenu'],
])('runs %s and hides the notice', (action, ...call) => {
  runAction(action)
  expect(told).toEqual([call, hidden])
})

it('cancels a slow dictation when its notice is dismissed, and remembers dismissed reminders', () => {
  dismiss({ message: 'slow', cancelOnDismiss: true })
  expect(told).toEqual([['cancelRecording', { source: 'tooltip-dismiss' }], hidden])
  dismiss({ message: 'known', dismissStorageKey: 'a', dismissStorageValue: 'de' })
  dismiss({ message: 'known', dismissStorageKey: 'b' })
  expect([window.localStorage.getItem('a'), window.localStorage.getItem('b')]).toEqual(['de', '1'])
})
