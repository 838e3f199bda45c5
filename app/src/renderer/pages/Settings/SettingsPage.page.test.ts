/*
 * Runs the settings page, and in one test the microphone window, in a browser against a simulated
 * main process. A test opens a page with chosen settings, acts on it as a user would, and checks
 * what the page shows, what it wrote to localStorage or which messages `main` received.
 * `main.answer` sets the reply to a request, and `main.send` plays a message that comes from
 * outside the page. Results can arrive late, so checks often poll, and a check that something is
 * absent usually follows a wait for a visible sign.
 */
import type { Locator, Page, Route } from 'playwright-core'
import { expect } from 'vitest'
import { findOverflows, LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { choose } from '../../../../testing/pages/forms'
import { poseAs } from '../../../../testing/pages/poseAs'
import { LOGIN_ITEM } from '../../../../testing/pages/standardAnswers'
import { WINDOW_WIDTH } from '../../../shared/microphoneWindowLayout'

const inMode = (mode: string) => ({ deviceSettings: { 'vudedir-device-provider-mode': mode } })
/**
 * Sets the mode in the device settings and in the profile alike, so that the two agree when the
 * page opens.
 */
const OWN_KEY = {
  ...inMode('bring-your-key'),
  profile: { service_mode: 'bring-your-key', provider_choice: 'bring-your-key' },
}

/**
 * Reads a setting as the raw text in localStorage, so a volume of zero is '0' and a missing entry
 * is null. Keys carry the active namespace as a prefix: in namespace 'a', 'sound_volume' is read
 * from 'a::sound_volume'.
 */
const stored = (page: Page, key: string) =>
  page.evaluate((key) => localStorage.getItem(`${localStorage.getItem('vudedir-active-namespace')}::${key}`), key)

pageTest(
  'a change is saved when the page is left at once, without undoing a choice made elsewhere',
  async ({ open, main }) => {
    const page = await open('/settings?tab=audio', { settings: { whisper_language: 'fr' } })
    await page.getByRole('button', { name: 'Mute' }).waitFor()
    // The page loads on real time first. From here its timers stand still, so a save that waits
    // for a timer cannot run by itself and only leaving the page can bring it about.
    await page.clock.install()
    await page.clock.pauseAt(Date.now() + 60_000)

    await page.getByRole('button', { name: 'Mute' }).click()
    await main.send('settings-update', 'language', 'de')
    // Still null: the muted volume is waiting to be saved when the page is left.
    expect(await stored(page, 'sound_volume')).toBeNull()
    await main.send('navigate-to', '/usage')

    await expect.poll(() => stored(page, 'sound_volume')).toBe('0')
    // The page was opened with 'fr', and 'de' arrived while the volume was unsaved. A save that
    // wrote back all the values the form had loaded would put 'fr' here again.
    expect(await stored(page, 'whisper_language')).toBe('de')
  },
)

pageTest('the models follow the provider, and the target language stays', async ({ open }) => {
  const settings = { whisper_language: 'fr', preferred_whisper_model: 'gpt-4o-mini-transcribe' }
  const page = await open('/settings?tab=advanced', { ...OWN_KEY, settings })
  const model = page.getByRole('combobox', { name: 'Transcription Model' })
  await expect.poll(() => model.textContent()).toBe('GPT Transcribe')
  await page.getByText('Provider in use').waitFor()
  await page.getByRole('radio', { name: 'Google Gemini' }).click()
  await expect.poll(() => model.textContent()).toBe('Gemini 3.5 Flash-Lite')
  // With the new provider in storage, its change has been saved, so the single read of the
  // language below can show that 'fr' was not reset along with the models.
  await expect.poll(() => stored(page, 'byok_provider')).toBe('gemini')
  expect(await stored(page, 'whisper_language')).toBe('fr')
})

pageTest("the cloud's mode says whether dictations are translated, and can end that", async ({ open, main }) => {
  const page = await open('/settings?tab=advanced')
  const mode = page.getByRole('combobox', { name: 'Mode' })
  await expect.poll(() => mode.textContent()).toBe('Fast Transcription')
  // Chosen in the mic button's menu.
  await main.send('settings-update', 'language', 'fr')
  await expect.poll(() => mode.textContent()).toBe('Translate Instantly')
  await choose(page, 'Mode', 'Fast Transcription')
  // Ending the translation is a change of language: 'auto' goes to the main process and also
  // replaces the stored 'fr'.
  await expect.poll(() => main.received('settings-update')).toContainEqual(['language', 'auto'])
  expect(await stored(page, 'whisper_language')).toBe('auto')

  // No target language is set at this point, so the page has to say where to choose one.
  await choose(page, 'Mode', 'Translate Instantly')
  await page.getByText('Right-click the mic button to choose the language to translate into.').waitFor()
  await screenshot(page, 'cloud-translation')
})

pageTest('the start-up switch shows what the system applied, and follows the tray', async ({ open, main }) => {
  main.answer('get-auto-launch-enabled', () => false)
  // The system refuses: the click asks for true, the reply is false, and the switch as well as the
  // 'autoLaunch' update must follow the reply.
  main.answer('set-auto-launch-enabled', () => false)
  const page = await open('/settings')
  // The locator includes the state of the switch, so waiting for it also checks that state.
  const startUp = (checked: boolean) => page.getByRole('switch', { name: 'Launch Vudedir at startup', checked })
  await startUp(false).click()
  await expect.poll(() => main.received('settings-update')).toContainEqual(['autoLaunch', false])
  await startUp(false).waitFor()

  await main.send('settings-update', 'autoLaunch', true)
  await startUp(true).waitFor()
  // Still the one request from the click. A change that comes from the tray is displayed but must
  // not be sent to the system a second time.
  expect(main.received('set-auto-launch-enabled')).toEqual([[true]])
})

pageTest(
  'expected languages: unsupported ones are dropped, the keyboard selects, and five is the limit',
  async ({ open, main }) => {
    // Five are stored, but 'hy' is not supported, which leaves four. Adding Polish below makes
    // five again, and that is why Dutch is then disabled.
    const page = await open('/settings', { settings: { whisper_language_hints_v1: ['de', 'hy', 'fr', 'it', 'es'] } })
    await expect.poll(() => stored(page, 'whisper_language_hints_v1')).toBe('["de","fr","it","es"]')

    await page.getByRole('button', { name: 'Select expected languages' }).press('Enter')
    await page.getByRole('searchbox').waitFor()
    // The letters narrow the list, the arrow key moves from the search field into it, and Enter
    // ticks the entry. The 'pl' expected at the end shows that Polish was the one chosen.
    await page.keyboard.type('pol')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await page.getByRole('menuitemcheckbox', { name: 'Dutch', disabled: true }).waitFor()
    await screenshot(page, 'languages')
    await page.keyboard.press('Escape')
    await page.getByRole('button', { name: 'Remove German' }).click()
    // Takes the last update, because adding Polish has already sent one. The order of the
    // remaining languages is kept, with the newest at the end.
    await expect
      .poll(() => main.received('settings-update').at(-1))
      .toEqual(['languageHints', ['fr', 'it', 'es', 'pl']])
  },
)

pageTest(
  'a key is stored when its field loses the focus, and deleting it keeps the other provider’s key',
  async ({ open, main }) => {
    main.secrets.geminiKey = 'gemini-key'
    const page = await open('/settings?tab=advanced', OWN_KEY)
    const field = page.getByLabel('OpenAI API Key')
    await page.getByRole('combobox', { name: 'Prompt Model', disabled: true }).waitFor()
    // The spaces around the key must be gone in the store. The prompt model can be chosen once
    // there is a key.
    await field.fill(' sk-mine ')
    await field.blur()
    await expect.poll(() => main.secrets.openAiKey).toBe('sk-mine')
    await page.getByRole('combobox', { name: 'Prompt Model', disabled: false }).waitFor()

    // Emptying the field does not delete the key: the stored one comes back when the focus leaves.
    // Deleting takes the button and a confirmation.
    await field.fill('')
    await field.blur()
    await expect.poll(() => field.inputValue()).toBe('sk-mine')

    await page.getByRole('radio', { name: 'Google Gemini' }).click()
    await page.getByRole('button', { name: 'Delete Key' }).click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete key' }).click()
    await page.getByText('No key added').waitFor()
    // The deletion happened with Gemini selected, so the OpenAI key has to survive it.
    expect(main.secrets).toMatchObject({ openAiKey: 'sk-mine', geminiKey: '' })
  },
)

pageTest(
  'a key test tells a rejection from a failed check, and does not run for a key that cannot be stored',
  async ({ open, main }) => {
    const page = await open('/settings?tab=advanced', OWN_KEY)
    let checks = 0
    // The first check is answered with 401, a rejection. The second is aborted, as when the
    // network fails, so it says nothing about the key. A third would raise the count that is
    // checked at the end.
    await page.route('**/models', (route) => {
      checks++
      if (checks === 2) return route.abort()
      return route.fulfill({ status: 401, json: { error: { message: 'Incorrect key' } } })
    })
    const test = async (key: string) => {
      await page.getByLabel('OpenAI API Key').fill(key)
      await page.getByRole('button', { name: 'Test Connection' }).click()
    }
    await test('sk-wrong')
    await page.getByText('Key rejected: Incorrect key').waitFor()
    // A rejected key must not be presented as the one in use, whereas the unchecked key below is.
    expect(await page.getByText('Using personal key').count()).toBe(0)
    await screenshot(page, 'key-rejected')
    await test('sk-good')
    await page.getByText('The key was saved, but OpenAI could not check it.').waitFor()
    await page.getByText('Using personal key').waitFor()
    await screenshot(page, 'key-unchecked')

    // From here storing fails, so the test has to stop before it contacts the provider: the count
    // stays at 2.
    main.answer('secure-store:set-api-key', () => Promise.reject(new Error('The keychain is locked')))
    await test('sk-other')
    await page.getByText('Unable to save the API key before testing.').waitFor()
    expect(checks).toBe(2)
  },
)

pageTest('the late result of a key test is not shown for the key that replaced it', async ({ open, main }) => {
  const page = await open('/settings?tab=advanced', OWN_KEY)
  const checks: Route[] = []
  // Holds the request without answering it, which keeps the first key's test running until the
  // test fulfils it below.
  await page.route('**/models', (route) => void checks.push(route))
  const field = page.getByLabel('OpenAI API Key')
  await field.fill('sk-good')
  await page.getByRole('button', { name: 'Test Connection' }).click()
  await expect.poll(() => checks.length).toBe(1)

  await field.fill('sk-untested')
  await field.press('Enter')
  await expect.poll(() => main.secrets.openAiKey).toBe('sk-untested')
  // The wait is set up before the reply is released, since the request could otherwise pass
  // unnoticed. It shows that the page has handled the late result, so the missing status below is
  // not just a matter of checking too early.
  const reported = page.waitForRequest((request) => request.postData()?.includes('byok_key_verified') ?? false)
  await checks[0]?.fulfill({ json: {} })
  await reported
  expect(await page.getByRole('tabpanel').getByRole('status').allTextContents()).toEqual([])
})

pageTest('a shortcut is recorded from the keyboard; a taken or unusable one is refused', async ({ open, main }) => {
  const page = await open('/settings?tab=interface')
  // Enter on the field starts the recording, and its pressed state shows that it is listening.
  // Keys sent before that would go to the page instead.
  async function record(name: string, keys: string) {
    await page.getByRole('button', { name }).press('Enter')
    await page.getByRole('button', { name, pressed: true }).waitFor()
    await page.keyboard.press(keys)
  }
  // Control+B would also toggle the sidebar if the key got past the field.
  await record('Start/Stop Recording', 'Control+b')
  await page.getByText('Hotkeys saved!').waitFor()
  await page.getByRole('button', { name: 'Start/Stop Recording Ctrl B' }).waitFor()
  expect(await page.evaluate(() => localStorage.getItem('sidebar:state'))).toBeNull()
  expect(main.received('reregister-shortcuts')).toHaveLength(1)

  // Refused because the step above gave Control+B to the other action. The attempts that follow
  // are refused for different reasons, and each waits for its own message.
  await record('Cancel Recording', 'Control+b')
  await page.getByText('already used for “Start/Stop Recording”').waitFor()
  await screenshot(page, 'hotkey-taken')
  await record('Cancel Recording', 'Control+,')
  await page.getByText('That key combination is not supported.').waitFor()
  await record('Cancel Recording', 'Control+c')
  await page.getByText('Vudedir itself copies and pastes').waitFor()
  // Escape ends the recording without a new shortcut and also clears the earlier refusal.
  await record('Cancel Recording', 'Escape')
  await expect.poll(() => page.getByRole('alert').count()).toBe(0)
  await record('Cancel Recording', 'F8')
  await page.getByText('Use a modifier (Ctrl/Alt/Shift/Win) plus one key.').waitFor()
  await screenshot(page, 'hotkey-without-modifier')
  // Of all the attempts so far, only the first one reached the store.
  expect(main.received('save-hotkey')).toEqual([['recordHotkey', 'Control+B']])

  // This refusal comes from the system and not from the page's own rules. The earlier Control+B
  // must stay stored, and a later free combination is accepted as usual.
  main.answer('get-hotkey-refusal', (hotkey) => (hotkey === 'Control+J' ? 'unavailable' : undefined))
  await record('Start/Stop Recording', 'Control+j')
  await page.getByText('another app already uses this shortcut').waitFor()
  expect(main.store.get('recordHotkey')).toBe('Control+B')
  await record('Start/Stop Recording', 'Shift+a')
  await page.getByRole('button', { name: 'Start/Stop Recording Shift A' }).waitFor()

  await page.getByRole('button', { name: 'Restore default keys' }).click()
  await page.getByRole('button', { name: 'Start/Stop Recording Ctrl Space' }).waitFor()
})

pageTest('restored default keys are not called active if one of them is refused', async ({ open, main }) => {
  main.store.set('addToGlossaryHotkey', 'Control+Y')
  // Control+Space is the default for recording, so one of the restored keys is refused while the
  // others can be set.
  main.answer('get-hotkey-refusal', (hotkey) => (hotkey === 'Control+Space' ? 'unavailable' : undefined))
  const page = await open('/settings?tab=interface')
  const changed = page.getByRole('button', { name: 'Ctrl Y' })
  await changed.waitFor()
  await page.getByRole('button', { name: 'Restore default keys' }).click()
  // The disappearance of Ctrl Y shows that the restore took effect for the other shortcut. The
  // missing success message is checked after the refusal has appeared, when the outcome is known.
  await changed.waitFor({ state: 'detached' })
  await page.getByText('another app already uses this shortcut').waitFor()
  expect(await page.getByText('Hotkeys saved!').count()).toBe(0)
})

/**
 * Parts of the expected messages by language. The order matters, because the test takes them by
 * position: the letter of C, the letter of S, then the space of V.
 */
const POLISH_ALERTS = {
  en: [
    'Ctrl+Alt+C types “ć” on one of your keyboards.',
    'Ctrl+Alt+S types “ś” on one of your keyboards.',
    'Ctrl+Alt+V types a space',
  ],
  fr: [
    'Sur l’un de tes claviers, Ctrl+Alt+C écrit « ć ».',
    'Sur l’un de tes claviers, Ctrl+Alt+S écrit « ś ».',
    'Ctrl+Alt+V écrit un espace',
  ],
  de: [
    'Strg+Alt+C schreibt auf einer deiner Tastaturen „ć“.',
    'Strg+Alt+S schreibt auf einer deiner Tastaturen „ś“.',
    'Tastaturen ein Leerzeichen',
  ],
}

pageTest.for(LOOKS)(
  'a shortcut that types a letter asks for another: $theme, $language',
  async (look, { open, main }) => {
    // Control+Alt+V yields a no-break space, which cannot be seen in a message, so the alert has
    // to name it in words.
    const letters = new Map([
      ['Control+Alt+C', 'ć'],
      ['Control+Alt+S', 'ś'],
      ['Control+Alt+V', '\u00a0'],
    ])
    // A hotkey in the map is refused along with the character it types. Any other gets undefined,
    // which means no refusal.
    main.answer('get-hotkey-refusal', (hotkey) => {
      const character = letters.get(hotkey)
      return character ? { character } : undefined
    })
    const page = await open('/settings?tab=interface', { ...look, prepare: poseAs('Win32') })
    const alert = page.getByRole('alert')
    const [ofDefault = '', ofRecorded = '', ofSpace = ''] = POLISH_ALERTS[look.language]
    await alert.filter({ hasText: ofDefault }).waitFor()
    await alert.filter({ hasText: ofSpace }).waitFor()
    // The key names follow one another without a space in the button's text, and German writes
    // Strg for Ctrl.
    const field = page.getByRole('button').filter({ hasText: /(Ctrl|Strg)AltC/ })
    await field.scrollIntoViewIfNeeded()
    await screenshot(page, 'hotkey-types-letter')

    await field.press('Enter')
    await page.getByRole('button', { pressed: true }).waitFor()
    // The events are built by hand to carry the letter 'ś' together with AltGraph. ctrlKey and
    // altKey stay false in them, so Ctrl+Alt+S has to be worked out from the AltGraph state and
    // the code 'KeyS'.
    await page.evaluate(() => {
      // As Chromium reports AltGr+S, and Ctrl+Alt+S, on a Polish keyboard.
      const press = { key: 'ś', code: 'KeyS', keyCode: 83, modifierAltGraph: true }
      window.dispatchEvent(new KeyboardEvent('keydown', press))
      window.dispatchEvent(new KeyboardEvent('keyup', press))
    })
    await alert.filter({ hasText: ofRecorded }).waitFor()
    // The refused combination was not saved over the existing one.
    expect(main.store.get('promptHotkey')).toBe('Control+Alt+C')
    await screenshot(page, 'hotkey-types-recorded-letter')
  },
)

pageTest('the interface switches show what is in effect', async ({ open, main }) => {
  // The setting is stored as the text 'true', and yet the switch is expected to start as on. The
  // click then has to turn it off.
  const page = await open('/settings?tab=interface', {
    settings: { microphoneHidden: 'true' },
    prepare: poseAs('Win32'),
  })
  await page.getByRole('switch', { name: 'Show floating button', checked: true }).click()
  await page.getByRole('switch', { name: 'Show floating button', checked: false }).waitFor()

  await page.getByRole('radio', { name: 'Single click' }).click()
  await page.getByRole('radio', { name: 'Single click', checked: true }).waitFor()
  // Choosing a kind of click stores two things: the mode, and that dictation by middle click is
  // enabled.
  expect(Object.fromEntries(main.store)).toMatchObject({
    enableMiddleClickDictation: true,
    middleClickDictationMode: 'single',
  })

  main.answer('save-hotkey', () => Promise.reject(new Error('The disk is full')))
  const doubleTap = page.getByRole('switch', { name: 'Double-tap Alt' })
  await doubleTap.click()
  await page.getByText('Failed to save settings').waitFor()
  // The save failed, so the switch must read on and not show the position the click asked for.
  expect(await doubleTap.isChecked()).toBe(true)
})

pageTest(
  'the microphone check shows a level and releases the microphone; an unplugged choice is replaced',
  async ({ open, main }) => {
    const page = await open('/settings?tab=audio', {
      settings: { preferred_microphone_device_v1: { deviceId: 'gone' } },
    })
    await expect.poll(() => stored(page, 'preferred_microphone_device_v1')).toContain('Fake Default Audio Input')
    // Wraps getUserMedia to collect the tracks that the page opens. The handle refers to the array
    // inside the page, so later reads see its current content, in the order of opening. The bind
    // is needed because getUserMedia fails when it is called without its object.
    const tracks = await page.evaluateHandle(() => {
      const opened: MediaStreamTrack[] = []
      const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
      navigator.mediaDevices.getUserMedia = async (constraints) => {
        const stream = await open(constraints)
        opened.push(...stream.getTracks())
        return stream
      }
      return opened
    })
    const states = () => tracks.evaluate((opened) => opened.map(({ readyState }) => readyState))

    await page.getByRole('button', { name: 'Check microphone' }).click()
    // A missing level becomes 0 or NaN here. Neither is above 0, so the wait goes on until a sound
    // is measured.
    await page.waitForFunction(() => Number(document.querySelector('[role=progressbar]')?.ariaValueNow) > 0)
    await choose(page, 'Input Device', 'Fake Audio Input 2')
    // Changing the device during a check stops the first track and opens a second one.
    await expect.poll(states).toEqual(['ended', 'live'])
    await main.send('main-window-hidden', true)
    await expect.poll(states).toEqual(['ended', 'ended'])
    await main.send('main-window-hidden', false)
    // Showing the window again does not resume the check. It takes another click, which adds the
    // third track, and leaving the tab ends that one too.
    await page.getByRole('button', { name: 'Check microphone' }).click()
    await expect.poll(states).toEqual(['ended', 'ended', 'live'])
    await main.send('navigate-to', '/settings?tab=basic')
    await expect.poll(states).toEqual(['ended', 'ended', 'ended'])
  },
)

pageTest('a refused microphone leads to the privacy settings', async ({ open, main }) => {
  main.answer('open-system-microphone-settings', () => ({ success: true }))
  const page = await open('/settings?tab=audio')
  await page.evaluate(() => {
    // NotAllowedError is what a browser reports when access to the microphone is denied.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('Denied', 'NotAllowedError'))
  })
  await page.getByRole('button', { name: 'Check microphone' }).click()
  await page.getByRole('button', { name: 'Microphone Access' }).click()
  await screenshot(page, 'microphone-refused')
  await expect.poll(() => main.received('open-system-microphone-settings')).toHaveLength(1)
})

pageTest('Local mode asks for the speech language in place of the expected ones', async ({ open, main }) => {
  const page = await open('/settings', inMode('local'))
  await choose(page, 'The language you dictate in', 'German')
  await expect.poll(() => main.received('settings-update')).toContainEqual(['localSpeechLanguage', 'de'])
  expect(await page.getByText('Expected languages').count()).toBe(0)
  await screenshot(page, 'basic-local')
})

pageTest(
  'the floating button returns to a remembered place when remembering is switched on',
  async ({ open, main }) => {
    await open('microphone', { settings: { microphoneSavedPosition: { x: 300, y: 200, windowWidth: WINDOW_WIDTH } } })
    const moves = () => main.received('set-microphone-window-position')
    // Opening the window moves it once. The move caused by the switch is therefore the second, at
    // index 1, and must go to the saved x 300 and y 200.
    await expect.poll(moves).toHaveLength(1)
    await main.send('settings-update', 'microphoneRememberPosition', true)
    await expect.poll(() => moves()[1]).toEqual([300, 200])
  },
)

pageTest.for(LOOKS)('no tab is wider than the window: $theme, $language', async (look, { open, main }) => {
  const page = await open('/settings', { ...OWN_KEY, ...look, settings: { whisper_language_hints_v1: ['de', 'en'] } })
  for (const tab of ['basic', 'interface', 'audio', 'advanced']) {
    await main.send('navigate-to', `/settings?tab=${tab}`)
    const panel = page.locator(`[role=tabpanel][id$=${tab}]`)
    await panel.locator('section').last().waitFor()
    // The content is as wide as the visible area when the difference is 0. A positive number would
    // be the pixels that stick out.
    expect(await panel.evaluate((element) => element.scrollWidth - element.clientWidth)).toBe(0)
    await screenshot(page, `settings-${tab}`)
    await panel.locator('section').last().scrollIntoViewIfNeeded()
    await screenshot(page, `settings-${tab}-end`)
    // Scrolls back to the top, so that the narrow picture starts at the heading and not at the
    // last section.
    await page.getByRole('heading', { level: 1 }).scrollIntoViewIfNeeded()
    await page.setViewportSize({ width: 400, height: 640 })
    expect(await findOverflows(page)).toEqual([])
    await screenshot(page, `settings-${tab}-narrow`)
    // Widens the window again, since the next tab is first measured and pictured at full width.
    await page.setViewportSize({ width: 1200, height: 800 })
  }
})

pageTest('the language menu stays within the page', async ({ open }) => {
  const page = await open('/settings', { size: { width: 1366, height: 768 } })
  const field = page.getByRole('combobox', { name: 'App language' })
  const rightEdge = (of: Locator) => of.evaluate((it) => Math.round(it.getBoundingClientRect().right))
  // Measured before the click, so that the open menu is compared with the place the field had
  // while closed. Rounding evens out fractions of a pixel.
  const edge = await rightEdge(field)
  await field.click()
  expect(await rightEdge(page.getByRole('listbox'))).toBe(edge)
  await screenshot(page, 'settings-languages')
})

pageTest('a start-up task that was turned off in Windows leads to its settings', async ({ open, main }) => {
  const task = { ...LOGIN_ITEM, mode: 'appx-startup-task', managedExternally: true } as const
  main.answer('get-auto-launch-enabled', () => false)
  main.answer('get-auto-launch-support', () => ({ ...task, enabled: false, blockedByUser: true }))
  main.answer('open-auto-launch-settings', () => true)
  const page = await open('/settings')
  await page.getByRole('button', { name: 'Open Windows settings' }).click()
  await expect.poll(() => main.received('open-auto-launch-settings')).toHaveLength(1)
  await screenshot(page, 'startup-blocked')

  // Returning from the Windows settings is played by the focus event, which must make the page ask
  // again. 'get-auto-launch-enabled' still answers false, so the switch can only be on because of
  // the new support reply.
  main.answer('get-auto-launch-support', () => task)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await page.getByRole('switch', { name: 'Launch Vudedir at startup', checked: true }).waitFor()
})
