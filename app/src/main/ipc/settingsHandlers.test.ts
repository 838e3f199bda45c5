import { beforeEach, expect, it, vi } from 'vitest'
import { setupSettingsHandlers } from './settingsHandlers'
import { ask } from './testChannels'

const { stored } = vi.hoisted(() => ({ stored: new Map<string, unknown>() }))
vi.mock('electron', () => ({}))
vi.mock('./channels', () => import('./testChannels'))
vi.mock('../settingsStore', () => ({ settingsStore: stored }))

beforeEach(() => {
  stored.clear()
  setupSettingsHandlers()
})

it.each([
  [' FR ', true, 'fr'],
  ['es', false, 'de'],
  [5 as unknown as string, false, 'de'],
])('takes the interface language %j: %s', (language, isTaken, expected) => {
  stored.set('uiLanguage', 'de')
  expect(ask('set-ui-language', language)).toBe(isTaken)
  expect(ask('get-ui-language')).toBe(expected)
})

it('names no interface language where an unknown one is stored', () => {
  ask('save-hotkey', 'uiLanguage', 'es')
  expect(ask('get-hotkey', 'uiLanguage')).toBe('es')
  expect(ask('get-ui-language')).toBe('')
})
