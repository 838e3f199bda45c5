/*
 * Checks the settings by what they leave behind on a test page: the text in its storage, the
 * events it raised and the updates sent to other windows. The page is replaced before each test,
 * while the settings modules are imported once and shared. Unless a test switches the namespace,
 * account settings are stored under the prefix `anon::`; device settings have no prefix.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../testing/testPages'
import { setProviderMode } from './providers'
import * as settings from './settings'
import { getAskMemories, normalizeAskMemories, saveAskMemories } from './settings/askMemorySettings'
import * as button from './settings/microphoneSettings'
import { getUpdateNotificationsEnabled, saveNotifiedUpdateVersion } from './settings/notificationSettings'
import { persistSnapshotSoon } from './settings/persistentSnapshot'
import { getDefaultWarmMicrophoneEnabled, getWarmMicrophoneIdleMs } from './settings/warmMicrophoneSettings'

let page: TestPage
const sendSettingsUpdate = vi.fn()
/**
 * Reads the raw text past the getters, which could hide a wrong one by normalising it. Null means
 * that the key is absent.
 */
const stored = (key: string) => page.localStorage.getItem(`anon::${key}`)

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  page = openTestPage({ desktopAPI: { sendSettingsUpdate } })
  // The warm microphone defaults to on for this platform and off for Windows, so a fixed value
  // keeps the results independent of the computer that runs the tests.
  vi.stubGlobal('navigator', { platform: 'Linux x86_64' })
})

afterEach(() => {
  // The mock is shared by all tests. Its calls, and the error that one test makes it throw, must
  // not reach the next.
  sendSettingsUpdate.mockReset()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** Values also come from other windows and from files, so savers must handle more than their types allow. */
type Saver = (value: never) => unknown

describe('a saved value', () => {
  // `text` is what the storage holds after saving, and null means that no key is left, so that the
  // getter answers with its default. Saving the model "gpt-2", for example, leaves nothing and
  // reads as "gpt-6-luna". An offset of 1.7 is limited to 1. The language hints are trimmed, lose
  // the blank and the number, and are then cut to five: the second "de" stays and "pl" is dropped.
  it.each<[key: string, given: unknown, text: string | null, read: unknown, save: Saver, get: () => unknown]>([
    [
      'dictation_casing_mode_v1',
      'title',
      'auto',
      'auto',
      settings.saveDictationCasingMode,
      settings.getDictationCasingMode,
    ],
    [
      'dictation_style_mode_v1',
      'casual',
      'casual',
      'casual',
      settings.saveDictationStyleMode,
      settings.getDictationStyleMode,
    ],
    [
      'dictation_style_mode_v1',
      'raw',
      null,
      undefined,
      settings.saveDictationStyleMode,
      settings.getDictationStyleMode,
    ],
    ['dictation_agent_mode_v1', 'yes', 'true', true, settings.saveAgentMode, settings.getAgentMode],
    ['autoLaunchEnabled', 0, 'false', false, settings.saveAutoLaunchEnabled, settings.getAutoLaunchEnabled],
    ['whisper_language', '', 'auto', 'auto', settings.saveLanguage, settings.getLanguage],
    ['preferred_gpt_model', 'gpt-2', null, 'gpt-6-luna', settings.savePreferredGptModel, settings.getPreferredGptModel],
    ['microphone_edge_offset', 1.7, '1', 1, settings.saveMicrophoneEdgeOffset, settings.getMicrophoneEdgeOffset],
    ['microphone_edge', 3, null, 'bottom', settings.saveMicrophoneEdge, settings.getMicrophoneEdge],
    [
      'live_stt_glossary_enabled',
      false,
      '0',
      false,
      settings.saveLiveSttGlossaryEnabled,
      settings.getLiveSttGlossaryEnabled,
    ],
    [
      'whisper_language_hints_v1',
      [' de ', '', 7, 'fr', 'de', 'es', 'it', 'pl'],
      '["de","fr","de","es","it"]',
      ['de', 'fr', 'de', 'es', 'it'],
      settings.saveLanguageHints,
      settings.getLanguageHints,
    ],
  ])('%s normalises %j to %j', (key, given, text, read, save, get) => {
    save(given as never)
    // Both sides are checked, because a getter that corrects bad values would otherwise conceal a
    // saver that stores them.
    expect(stored(key)).toBe(text)
    expect(get()).toEqual(read)
  })

  it('is sent to the other windows as it was stored, and null when it was removed', () => {
    settings.saveByokProvider('anthropic' as never)
    settings.saveDictationPunctuationMode('none' as never)
    settings.savePreferredWhisperModel('whisper-9' as never)
    settings.saveDictationStyleMode('formal', { broadcast: false })
    // The unknown provider and punctuation mode were replaced before they were sent, and the
    // unknown model was removed. The style saved with `broadcast: false` adds no fourth call.
    expect(sendSettingsUpdate.mock.calls).toEqual([
      ['byokProvider', 'openai'],
      ['dictationPunctuationMode', 'standard'],
      ['preferredWhisperModel', null],
    ])
  })

  it('is kept when the update cannot be sent', () => {
    // Sending may fail, but the value must be readable afterwards and the failure must only be
    // logged.
    sendSettingsUpdate.mockImplementation(() => {
      throw new Error('closed')
    })
    settings.saveAgentMode(true)
    expect(settings.getAgentMode()).toBe(true)
    expect(console.warn).toHaveBeenCalledWith('formattingSettings: failed to broadcast agent mode', expect.any(Error))
  })
})

// These texts go straight into the storage, so the getters must cope with them alone. For the
// volume, a wrong type and broken JSON both give 0.25. The offset accepts a number written as a
// text, but "left" gives the default of 0.5. The agent mode is compared exactly, so "TRUE" reads
// as false.
it.each<[key: string, text: string, read: unknown, get: () => unknown]>([
  ['dictation_style_mode_v1', 'raw', undefined, settings.getDictationStyleMode],
  ['dictation_agent_mode_v1', 'TRUE', false, settings.getAgentMode],
  ['autoLaunchEnabled', 'no', true, settings.getAutoLaunchEnabled],
  ['sound_volume', '"loud"', 0.25, settings.getSoundVolume],
  ['sound_volume', '{', 0.25, settings.getSoundVolume],
  ['preferred_microphone_device_v1', '{"deviceId":7}', null, settings.getPreferredMicrophoneDevice],
  ['microphone_edge_offset', '"0.25"', 0.25, settings.getMicrophoneEdgeOffset],
  ['microphone_edge_offset', '"left"', 0.5, settings.getMicrophoneEdgeOffset],
  ['whisper_language_hints_v1', '{"de":1}', [], settings.getLanguageHints],
  ['custom_glossary', '[1]', {}, settings.getCustomGlossary],
  ['smart_glossary', '{}', [], settings.getSmartGlossary],
  ['custom_command_aliases', '["a"]', {}, settings.getCustomCommandAliases],
  ['voice_command_period_removal', 'false', false, settings.getVoiceCommandPeriodRemoval],
  ['voice_command_period_removal', 'null', true, settings.getVoiceCommandPeriodRemoval],
  ['voice_command_period_removal', '{}', true, settings.getVoiceCommandPeriodRemoval],
  ['update_notifications_enabled', '3', true, getUpdateNotificationsEnabled],
  ['persistent_storage_enabled', 'maybe', true, settings.getEnablePersistentStorage],
])('%s reads a stored %s as %j', (key, text, read, get) => {
  page.localStorage.setItem(`anon::${key}`, text)
  expect(get()).toEqual(read)
})

describe('the device', () => {
  it('remembers the last style, even one chosen in another window', () => {
    // Not broadcasting must not keep the style from being remembered.
    settings.saveDictationStyleMode('formal', { broadcast: false })
    expect(settings.getLastSelectedStyleMode()).toBe('formal')
    settings.saveDictationStyleMode(null)
    // The key has no namespace. Choosing no style is stored as the text "null" instead of removing
    // the key.
    expect(page.localStorage.getItem('lastSelectedStyleMode')).toBe('null')
  })

  // "darwin" contains "win", so a plain search for those letters would turn the microphone off on
  // macOS as well.
  it.each([
    ['Win32', false],
    ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', false],
    ['Linux x86_64', true],
    ['darwin', true],
  ])('keeps the microphone warm on %s by default: %s', (platform, isWarm) => {
    expect(getDefaultWarmMicrophoneEnabled(platform)).toBe(isWarm)
  })

  it('stores its own switches, and reads corrupt ones as their defaults', () => {
    settings.saveWarmMicrophoneEnabled(false)
    expect(page.raised).toEqual([['vudedir-warm-microphone-setting-changed', { enabled: false }]])
    expect([settings.getWarmMicrophoneEnabled(), getWarmMicrophoneIdleMs()]).toEqual([false, 300_000])
    // Both keys lack the prefix of an account. The broken text replaces the saved false, so the
    // first switch returns to its default of true.
    for (const key of ['warmMicrophoneEnabled', 'audioDuckingEnabled']) page.localStorage.setItem(key, '{')
    expect([settings.getWarmMicrophoneEnabled(), settings.getAudioDuckingEnabled()]).toEqual([true, false])
  })
})

describe('the models', () => {
  it('of an own key count as their successors, also when a backup brings an earlier one', () => {
    setProviderMode('bring-your-key')
    // Writing to the storage directly imitates a backup, whose old names never pass through a
    // saver. The getters have to translate them.
    page.localStorage.setItem('anon::preferred_gpt_model', 'gpt-4.1-mini')
    page.localStorage.setItem('anon::preferred_whisper_model', 'gpt-4o-transcribe')
    const models = () => [settings.getPreferredGptModel(), settings.getPreferredWhisperModel()]
    expect(models()).toEqual(['gpt-6-luna', 'gpt-transcribe'])
    settings.saveByokProvider('gemini')
    // Changing the provider changes only the speech model; the text model stays the same.
    expect(models()).toEqual(['gpt-6-luna', 'gemini-3.5-flash-lite'])

    settings.saveByokProvider('openai')
    settings.savePreferredGptModel('gpt-4o')
    settings.savePreferredWhisperModel('whisper-1')
    expect(models()).toEqual(['gpt-6-luna', 'gpt-transcribe'])
  })

  it("of Cloud mode are the cloud's two modes, which keep their names", () => {
    setProviderMode('cloud')
    settings.savePreferredWhisperModel('whisper-1')
    // With an own key the same name reads as "gpt-transcribe". The mode therefore has to be set
    // before the model is saved or read.
    expect(settings.getPreferredWhisperModel()).toBe('whisper-1')
    settings.savePreferredWhisperModel('gpt-transcribe')
    expect(settings.getPreferredWhisperModel()).toBe('gpt-4o-mini-transcribe')
    // The replacement happens when saving, not just when reading, so the stored text has the
    // cloud's name too.
    expect(stored('preferred_whisper_model')).toBe('gpt-4o-mini-transcribe')
  })
})

describe('the recent languages', () => {
  it('are newest first, unique and limited to ten', () => {
    // " en " is trimmed and then dropped as a duplicate, and "auto" is not a language, which
    // leaves en, de and fr.
    settings.saveRecentLanguages(['en', ' en ', 'auto', 'de', 'fr'])
    expect(settings.recordRecentLanguage('fr')).toEqual(['fr', 'en', 'de'])
    // Recording "auto" changes nothing, but still returns the current list.
    expect(settings.recordRecentLanguage('auto')).toEqual(['fr', 'en', 'de'])
    for (const code of ['aa', 'bb', 'cc', 'dd', 'ee', 'ff', 'gg', 'hh']) settings.recordRecentLanguage(code)
    // Eight new codes and the three earlier ones make eleven, so "de", the oldest, falls out.
    expect(settings.getRecentLanguages()).toEqual(['hh', 'gg', 'ff', 'ee', 'dd', 'cc', 'bb', 'aa', 'fr', 'en'])
  })
})

describe("the user's vocabulary", () => {
  it('may use the names of Object.prototype members', () => {
    // `JSON.parse` creates an ordinary entry called `__proto__`, whereas an object literal with
    // that key would set the prototype.
    const words = JSON.parse('{"__proto__":"proto","constructor":"builder"}')
    settings.saveCustomGlossary(words)
    const glossary = settings.getCustomGlossary()
    expect(Object.entries(glossary)).toEqual(Object.entries(words))
    // An inherited `toString` would look like an entry for a word the user never added.
    expect(glossary.toString).toBeUndefined()
    const heard = '__proto__'
    // On an ordinary object this assignment would reach the prototype setter, which ignores a
    // text, and the change would be lost.
    glossary[heard] = 'changed'
    settings.saveCustomGlossary(glossary)
    expect(stored('custom_glossary')).toBe('{"__proto__":"changed","constructor":"builder"}')
  })

  it('leaves the device only with permission', () => {
    const tooLong = 'x'.repeat(81)
    // The double space collapses, which makes the first two terms the same. The live list also
    // leaves out the single letter and the term of 81 characters, while the local list keeps the
    // letter.
    settings.saveSmartGlossary(['New  York', 'New York', 'C', tooLong, 'Zoë'])
    expect(settings.getLiveSttGlossaryTerms()).toEqual(['New York', 'Zoë'])
    settings.saveLiveSttGlossaryEnabled(false)
    expect(settings.getLiveSttGlossaryTerms()).toEqual([])
    // The switch empties only the live list. The local one must still have its terms.
    expect(settings.getLocalAsrGlossaryTerms()).toEqual(['C', 'New York', 'Zoë'])
  })

  it('does not stop a dictation when the storage fails', () => {
    // Every read throws here, and each getter has to answer with its own default rather than pass
    // the error on.
    vi.spyOn(page.localStorage, 'getItem').mockImplementation(() => {
      throw new Error('damaged')
    })
    expect([settings.getCustomCommands(), settings.getVoiceCommandPeriodRemoval(), getAskMemories()]).toEqual([
      {},
      true,
      [],
    ])
  })
})

describe('the Ask memory', () => {
  it('holds short facts, each once', () => {
    // Facts are compared without regard to case or extra spaces, and the first spelling wins. A
    // long fact is cut to 500 characters instead of being dropped, and a list ends after 50 facts.
    const facts = ['  I work   in sales ', '', 'i work in sales', null, 'x'.repeat(900)]
    expect(normalizeAskMemories(facts)).toEqual(['I work in sales', 'x'.repeat(500)])
    expect(normalizeAskMemories(Array.from({ length: 80 }, (_, index) => `fact ${index}`))).toHaveLength(50)
    expect(normalizeAskMemories('a text')).toEqual([])
  })

  it('stays with its account', () => {
    // A key without a namespace belongs to no account, so neither a nor b may pick it up.
    page.localStorage.setItem('ask_memory', '["older"]')
    saveAskMemories(['signed out'])
    settings.setStorageNamespace('a')
    expect(getAskMemories()).toEqual([])
    saveAskMemories(['of A'])
    expect(page.raised.at(-1)).toEqual(['vudedir:ask-memory-updated', { memories: ['of A'] }])
    settings.setStorageNamespace('b')
    expect(getAskMemories()).toEqual([])
    settings.setStorageNamespace('a')
    expect(getAskMemories()).toEqual(['of A'])
    // Returns to the signed-out namespace. The later tests read keys that begin with `anon::`, so
    // the switch must not outlast this test.
    settings.setStorageNamespace()
    expect(getAskMemories()).toEqual(['signed out'])
  })
})

describe('the floating button', () => {
  // The same x of 500 is moved to 600 when the record lacks `windowWidth`, and is used unchanged
  // when it has one. A coordinate stored as a text makes the whole record unusable.
  it.each([
    ['{"x":500,"y":40}', { x: 600, y: 40 }],
    ['{"x":500,"y":40,"windowWidth":244}', { x: 500, y: 40 }],
    ['{"x":"500","y":40}', null],
  ])('saved as %s is positioned at %o', (text, position) => {
    page.localStorage.setItem('anon::microphoneSavedPosition', text)
    expect(button.getSavedPosition()).toEqual(position)
  })

  it('forgets its position when remembering is turned off', () => {
    button.savePosition(10.4, 20.6)
    // A position that is not a number is ignored, so the rounded one from the line before remains.
    button.savePosition(Number.NaN, 3)
    expect(button.getSavedPosition()).toEqual({ x: 10, y: 21 })
    button.setRememberPosition(false)
    expect(button.getSavedPosition()).toBeNull()
    // Only the switch is sent to the other windows. Neither saving nor forgetting the position is.
    expect(sendSettingsUpdate.mock.calls).toEqual([['microphoneRememberPosition', false]])
  })
})

it('announces a version once, and never an empty one', () => {
  saveNotifiedUpdateVersion('1.2.0')
  // Must not overwrite the stored version, or 1.2.0 could be announced again.
  saveNotifiedUpdateVersion('')
  expect(stored('update_notification_last_version')).toBe('1.2.0')
})

describe('saving a whole form', () => {
  it('saves null as a value and skips missing fields', async () => {
    settings.savePreferredMicrophoneDevice({ deviceId: 'usb', label: undefined as never, groupId: '' })
    expect(settings.getPreferredMicrophoneDevice()).toEqual({
      deviceId: 'usb',
      label: '',
      groupId: '',
      lastUpdated: expect.any(Number),
    })
    // Drops the event of the save above, so that the list below holds only what `saveSettings`
    // raised.
    page.raised.length = 0
    await settings.saveSettings({ soundVolume: 0.5, preferredMicrophoneDevice: undefined })
    expect(settings.getPreferredMicrophoneDeviceId()).toBe('usb')
    await settings.saveSettings({ preferredMicrophoneDevice: null })
    expect(settings.getPreferredMicrophoneDeviceId()).toBeNull()
    // The first call skipped the undefined device and reported only that data was saved. The
    // second removed the device, which raises its own event before the general one.
    expect(page.raised).toEqual([['local-data-saved'], ['vudedir-preferred-microphone-changed'], ['local-data-saved']])
  })

  it('stops at the first failure and keeps what was already saved', async () => {
    Object.assign(page, { vudedirSecureStorage: { saveGeminiApiKey: () => Promise.reject(new Error('refused')) } })
    const patch = { soundVolume: 0.9, geminiApiKey: 'key' }
    await expect(settings.saveSettings(patch)).rejects.toThrow('refused')
    // The volume still has its default, so the key is saved before it, although the patch names it
    // last. A failed form also reports no saved data.
    expect(settings.getSoundVolume()).toBe(0.25)
    expect(page.raised).toEqual([])
  })
})

it('reports a burst of saves once, and not at all while the data file is turned off', () => {
  vi.useFakeTimers()
  // The calls come at 0, 500 and 1000 milliseconds, and each restarts the wait of 800. The event
  // is therefore due at 1800, and the check at 1799 still finds nothing.
  for (const delay of [0, 500, 500]) {
    vi.advanceTimersByTime(delay)
    persistSnapshotSoon(800)
  }
  vi.advanceTimersByTime(799)
  expect(page.raised).toEqual([])
  vi.advanceTimersByTime(1)
  // Turned off only after the first report, so the single event at the end shows that the next
  // call stayed silent.
  settings.saveEnablePersistentStorage(false)
  persistSnapshotSoon(800)
  vi.advanceTimersByTime(800)
  expect(page.raised).toEqual([['local-data-saved']])
})
