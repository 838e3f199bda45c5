/*
 * Checks which settings pages may read and write, and what a change sets off. The settings file is
 * a Map, while the code between the channels and that file is the real one, so tests can prepare a
 * stored value directly and read the result through a channel. The two functions that react to
 * changed settings are mocks.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ask } from '../../../testing/testChannels'
import { onCaretContextSettingChanged } from '../caretContext/caretContextReader'
import { updateDoubleTapListener } from '../shortcutHandler'
import { setupSettingsHandlers } from './settingsHandlers'

const { stored } = vi.hoisted(() => ({ stored: new Map<string, unknown>() }))
vi.mock('../messaging/channels', () => import('../../../testing/testChannels'))
// A Map offers the get and set that these tests need from the store.
vi.mock('../storage/jsonStore', () => ({ createJsonStore: () => stored }))
vi.mock('../shortcutHandler', () => ({ updateDoubleTapListener: vi.fn() }))
vi.mock('../caretContext/caretContextReader', () => ({
  CARET_CONTEXT_SETTING_KEY: 'caretContextCapitalization',
  onCaretContextSettingChanged: vi.fn(),
}))

beforeEach(() => {
  // The Map is shared by the whole file and has to be emptied, or one test's settings would reach
  // the next.
  stored.clear()
  setupSettingsHandlers()
})

// ' FR ' is trimmed and put in lower case, then accepted. 'es' is not among the languages, and 5
// is treated as empty text. Both refusals leave the stored 'de' in place.
it.each([
  [' FR ', true, 'fr'],
  ['es', false, 'de'],
  [5 as unknown as string, false, 'de'],
])('accepts the interface language %j: %s', (language, isTaken, expected) => {
  stored.set('uiLanguage', 'de')
  expect(ask('set-ui-language', language)).toBe(isTaken)
  expect(ask('get-ui-language')).toBe(expected)
})

it('returns no interface language when an unknown one is stored', () => {
  // save-hotkey checks the key but not the value, so an unknown language can be stored. get-hotkey
  // returns it as it is, whereas get-ui-language does not.
  ask('save-hotkey', 'uiLanguage', 'es')
  expect(ask('get-hotkey', 'uiLanguage')).toBe('es')
  expect(ask('get-ui-language')).toBe('')
})

it('applies switches immediately, and only stores other settings', () => {
  // The expectation runs inside the mock, at the moment of the call, and so proves that the value
  // was stored before the listener was updated.
  vi.mocked(updateDoubleTapListener).mockImplementation(() => {
    expect(stored.get('enableMiddleClickDictation')).toBe(true)
  })
  ask('save-hotkey', 'recordHotkey', 'Control+F9')
  expect(updateDoubleTapListener).not.toHaveBeenCalled()
  ask('save-hotkey', 'enableMiddleClickDictation', true)
  expect(updateDoubleTapListener).toHaveBeenCalledOnce()
  ask('save-hotkey', 'caretContextCapitalization', false)
  expect(onCaretContextSettingChanged).toHaveBeenCalledExactlyOnceWith(false)
})

// Keys are compared whole. A dotted path is refused even if it begins with a permitted key, as
// 'recordHotkey.inside' does.
it.each(['transcriptionHistoryByAccount', 'localMode', 'localMode.networkLockEnabled', 'recordHotkey.inside'])(
  'does not let pages read or write %s',
  (key) => {
    stored.set(key, 'kept')
    expect(() => ask('get-hotkey', key as never)).toThrow('Unauthorized settings key')
    expect(() => ask('save-hotkey', key as never, false)).toThrow('Unauthorized settings key')
    expect(stored.get(key)).toBe('kept')
  },
)

it('lets pages read the legacy Ask hotkey, but not write it', () => {
  // Put into the Map directly, since the channel refuses to write this key.
  stored.set('pauseHotkey', 'Control+F8')
  expect(() => ask('save-hotkey', 'pauseHotkey' as never, 'Control+F9')).toThrow('Unauthorized settings key')
  expect(ask('get-hotkey', 'pauseHotkey')).toBe('Control+F8')
})
