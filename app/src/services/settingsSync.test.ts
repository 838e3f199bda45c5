import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, TestPage } from '../../testing/testPages'
import { getProviderMode, setProviderMode } from './providers'
import { getPreferredWhisperModel, savePreferredWhisperModel } from './settings/advancedSettings'
import { getAgentMode, getDictationStyleMode, saveDictationStyleMode } from './settings/formattingSettings'
import { getEnableGptFor, getLocalCleanupFilterEnabled, getStoredPrompts } from './settings/gptSettings'
import { getLanguage, saveLanguage } from './settings/languageSettings'
import { initialiseSettingsSync } from './settingsSync'

type Receiver = (event: object, key: string, value: unknown) => void

/**
 * The main process's relay: every window, including the sender, receives each update unless it repeats the key's last
 * value.
 */
function createRelay() {
  const receivers = new Set<Receiver>()
  const last = new Map<string, string>()
  const sent: [string, unknown][] = []
  const relay = {
    sent,
    send(key: string, value: unknown) {
      // Recorded before the check for repeats, so an echo shows up here even though the relay
      // would not deliver it.
      sent.push([key, value])
      if (last.get(key) === JSON.stringify(value)) return
      last.set(key, JSON.stringify(value))
      for (const receive of receivers) receive({}, key, value)
    },
    bridge: () => ({
      desktopAPI: {
        writeDurableValues,
        sendSettingsUpdate: relay.send,
        onSettingsUpdate(receive: Receiver) {
          // Taken when the window subscribes. By the time an update is delivered, the global
          // `window` may be another page, so the handler is run inside this one.
          const page = window as unknown as TestPage
          const inPage: Receiver = (...update) => page.run(() => receive(...update))
          receivers.add(inPage)
          return () => receivers.delete(inPage)
        },
      },
    }),
  }
  return relay
}

const writeDurableValues = vi.fn()
let relay: ReturnType<typeof createRelay>
let page: TestPage

beforeEach(() => {
  writeDurableValues.mockClear()
  relay = createRelay()
  page = openTestPage(relay.bridge())
})

afterEach(() => vi.unstubAllGlobals())

const changes = (of: TestPage) => of.raised.filter(([name]) => name === 'settings-changed').length

it('delivers a change to every window once, without an echo', () => {
  const pages = [page, new TestPage(relay.bridge()), new TestPage(relay.bridge()), new TestPage(relay.bridge())]
  for (const each of pages) each.run(initialiseSettingsSync)
  saveDictationStyleMode('formal')
  saveDictationStyleMode(null)
  // Two saves give two messages although four windows stored them. A window that sent on what it
  // received would add entries.
  expect(relay.sent).toEqual([
    ['dictationStyleMode', 'formal'],
    ['dictationStyleMode', null],
  ])
  expect(pages.map(changes)).toEqual([2, 2, 2, 2])
  expect(getDictationStyleMode()).toBeUndefined()
})

describe('a received update', () => {
  it('is validated before it is stored', () => {
    initialiseSettingsSync()
    saveLanguage('de')
    // Kept off the relay, so that `sent` and its last values hold nothing for this key.
    savePreferredWhisperModel('whisper-1', { broadcast: false })
    relay.send('language', 7)
    relay.send('preferredWhisperModel', null)
    // Neither 7 nor null is text, so both are dropped and the earlier values stay.
    expect([getLanguage(), getPreferredWhisperModel()]).toEqual(['de', 'whisper-1'])
    relay.send('providerMode', 'bring-your-key')
    // Switches have no type check on arrival: the text is converted, and `yes` ends up as true.
    relay.send('agentMode', 'yes')
    expect([getProviderMode(), getAgentMode()]).toEqual(['bring-your-key', true])
    // The main process refuses them from any window but the main one, and the user would see an error dialog.
    expect(writeDurableValues).not.toHaveBeenCalled()
  })

  it('applies to the mode that its key names', () => {
    initialiseSettingsSync()
    setProviderMode('local')
    saveDictationStyleMode('casual', { broadcast: false })
    relay.send('enableGpt', true)
    // The window is in local mode, so turning on the cloud switch leaves its style alone.
    expect([getEnableGptFor('local'), getEnableGptFor('cloud'), getDictationStyleMode()]).toEqual([
      true,
      true,
      'casual',
    ])
    relay.send('enableGpt', false)
    expect([getEnableGptFor('local'), getEnableGptFor('cloud')]).toEqual([true, false])
    relay.send('localEnableGpt', true)
    // Now the update concerns the window's own mode, and turning prompts on clears the style. The
    // three messages are the test's own, and each raised one `settings-changed`.
    expect([getDictationStyleMode(), relay.sent.length, changes(page)]).toEqual([undefined, 3, 3])
  })

  it('updates the prompt library', () => {
    initialiseSettingsSync()
    const prompts = getStoredPrompts().slice(0, 3)
    prompts.push({ id: 'x', name: 'Mine', content: 'Rhyme.', isActive: true, isVisible: true })
    relay.send('prompts', 'damaged')
    relay.send('prompts', prompts)
    relay.send('localCleanupFilter', false)
    expect([getStoredPrompts(), getLocalCleanupFilterEnabled()]).toEqual([prompts, false])
    // The cleanup filter came last but raised nothing, so the final two events still belong to the
    // prompt list.
    expect(page.raised.slice(-2)).toEqual([['prompts-changed'], ['settings-changed']])
  })

  it('changes nothing when its key is unknown or the window no longer listens', () => {
    const stop = initialiseSettingsSync()
    // The savers are in a Map, which does not find inherited names. A lookup in a plain object
    // would return a function here.
    relay.send('constructor', 'x')
    stop()
    relay.send('language', 'fr')
    expect([getLanguage(), changes(page)]).toEqual(['auto', 0])
  })
})
