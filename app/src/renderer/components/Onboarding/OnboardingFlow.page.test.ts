/*
 * Drives the onboarding with Playwright through its visible controls, while the tests steer the
 * microphone, the answers of the main process and the servers. Shared helpers such as `passSetup`
 * and `skipToShortcuts` bring a page to the screen in question. From there a test clicks, sends
 * main-process messages or raises window events, then checks visible text, local storage, received
 * messages or recorded analytics events. Effects that arrive later are polled, so an order such as
 * "message, poll, reload" matters.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { createAccount } from '../../../../testing/accounts'
import { pageTest, screenshot } from '../../../../testing/pages'
import { storedSetting } from '../../../../testing/pages/forms'
import {
  click,
  NEW_USER,
  onboardingEvents,
  passSetup,
  skipToShortcuts,
  title,
} from '../../../../testing/pages/onboarding'
import { poseAs } from '../../../../testing/pages/poseAs'
import type { RecordingMode } from '../../../shared/recordingState'

const home = (page: Page) => page.getByRole('button', { name: 'Logout' }).waitFor()
const chosenChips = (page: Page) => page.locator('[aria-pressed=true]').allTextContents()
/**
 * Settings are stored per namespace, under a key such as `<active namespace>::whisper_language`.
 * The namespace is looked up at each call, so after a change of account the same name reads
 * another entry. A missing entry gives null.
 */
const storedText = (page: Page, key: string) =>
  page.evaluate((name) => localStorage.getItem(`${localStorage.getItem('vudedir-active-namespace')}::${name}`), key)
/**
 * Each key is an element of its own, so the inner text can hold line breaks between them.
 * Collapsing the whitespace gives one comparable line such as "Ctrl Shift D".
 */
const keysOf = async (page: Page) =>
  (await page.getByRole('definition').allInnerTexts()).map((keys) => keys.replace(/\s+/g, ' '))

/** Sends the translated message, and later clicks where Next was: by then the last exercise has another button there. */
const sendAndClickLate = (page: Page) =>
  page.evaluate(async () => {
    // Has to bubble, because React listens at the root of the page and not at the text box itself.
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    const button = () => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Finish setup')
    // Waiting for a timer between two looks gives the page a chance to render; a plain loop would
    // block it forever.
    while (!button()) await new Promise((resolve) => setTimeout(resolve))
    await new Promise((resolve) => setTimeout(resolve, 2000))
    button()?.click()
  })

/**
 * The function runs inside the page and cannot see the variables of the test, so name and detail
 * travel as an argument.
 */
const raise = (page: Page, name: string, detail: object) =>
  page.evaluate(([name, detail]) => window.dispatchEvent(new CustomEvent(name, { detail })), [name, detail] as const)

/** Returns a function that makes the microphone fail with this error from now on, or work again. */
async function breakMicrophone(page: Page) {
  await page.evaluate(() => {
    // Bound, because the browser's function throws when it is called without its `mediaDevices`
    // object.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    // `window.name` is read at each call, so a test can change the error later without patching
    // again. While it holds an error name the call rejects with that name, otherwise the real
    // function runs.
    navigator.mediaDevices.getUserMedia = (constraints) =>
      window.name ? Promise.reject(new DOMException('', window.name)) : open(constraints)
  })
  // `void` keeps the window object, which `Object.assign` returns, from being sent back as the
  // result.
  return (error: string) => page.evaluate((name) => void Object.assign(window, { name }), error)
}

pageTest('a refused or missing microphone can be checked again or skipped', async ({ open, main }) => {
  // Makes the button for the system settings fail, which the second part of this test relies on.
  main.answer('open-system-microphone-settings', () => ({ success: false, error: 'unsupported-platform' }))
  const page = await open('/', NEW_USER)
  const failWith = await breakMicrophone(page)

  // The error of a browser that finds no microphone. Skipping has to lead on to the languages, and
  // Back returns to the microphone for the next case.
  await failWith('NotFoundError')
  await click(page, 'Allow microphone')
  await page.getByText('The microphone could not be opened').waitFor()
  await click(page, 'Skip for now')
  await title(page, 'Which languages do you speak?')
  await click(page, 'Back')

  // The error of a denied permission. The screen now offers the system settings, and the answer
  // registered above makes opening them fail with a message of its own.
  await failWith('NotAllowedError')
  await click(page, 'Allow microphone', 'Open microphone settings')
  await page.getByText('The system settings could not be opened').waitFor()
  await screenshot(page, 'onboarding-denied')
  await click(page, 'Skip for now')
  await title(page, 'Which languages do you speak?')
  await click(page, 'Back')

  // From here on the microphone opens again, and "Check again" has to notice that without a reload
  // of the page.
  await failWith('')
  await click(page, 'Check again')
  await page.getByText('Connected', { exact: true }).waitFor()
})

for (const fault of ['a denied microphone', 'a dead cloud'] as const) {
  pageTest(`with ${fault}, failed exercises still lead to Home`, async ({ open, main, servers }) => {
    const page = await open('/', NEW_USER)
    await passSetup(page)
    // Broken only after the set-up, so that the fault first strikes in the exercises. The inner
    // await installs the patch, the outer one sets the error.
    if (fault === 'a denied microphone') await (await breakMicrophone(page))('NotAllowedError')
    else for (const path of ['/cloud', '/speech']) servers.steering.tell({ path, refuse: true })

    // The first argument of the message is the status, and any of these three counts as a failed
    // dictation.
    const isFailure = ([status]: unknown[]) =>
      ['mic-unavailable', 'regenerate-needed', 'prompt-error'].includes(String(status))
    const errors = () => main.received('send-transcription-status').filter(isFailure).length
    const sounds = () => main.received('update-frequency').filter(([level]) => level > 0).length
    async function failToDictate(mode: RecordingMode) {
      // Both counters cover the whole test, so each dictation is measured against its own starting
      // point. With 40 sounds before, the recording is stopped at the 51st or at a new error,
      // whichever comes first.
      const before = { errors: errors(), sounds: sounds() }
      await main.send('toggle-recording', true, mode, {})
      // A recording without sound would never be sent to the cloud.
      await expect.poll(() => errors() > before.errors || sounds() > before.sounds + 10).toBe(true)
      await main.send('toggle-recording', false, mode, {})
      // A denied microphone has reported its error before the stop, so this passes at once. With a
      // dead cloud the error can follow only after the recording was sent.
      await expect.poll(errors).toBeGreaterThan(before.errors)
    }
    await title(page, 'Write messages instantly')
    await failToDictate('transcription')
    await click(page, 'Next', 'Next', 'Next', "Got it, let's start")
    await failToDictate('transcription')
    await click(page, 'Next', 'Select the text')
    // The last exercise records in prompt mode, so its failures take another path than those of a
    // transcription.
    await failToDictate('prompt')
    await click(page, 'Finish setup', 'Continue', 'Start using Vudedir')
    await home(page)
  })
}

pageTest('languages and name are kept when the flow starts again', async ({ open, main, servers }) => {
  const account = await createAccount(servers, 'grace.hopper@example.com')
  // Replaces the browser's languages before the page's own scripts run, so that the first
  // suggestion already sees them.
  const inGermany = (page: Page) =>
    page.addInitScript(() =>
      Object.defineProperty(navigator, 'languages', { value: ['de-DE', 'xx', 'en-US', 'en-GB'] }),
    )
  let page = await open('/', { ...NEW_USER, account, prepare: inGermany })
  await click(page, 'Allow microphone', "Yes, it's moving")
  // Four system languages become two chips: "xx" is unknown and dropped, and "en-US" and "en-GB"
  // fall together as English.
  expect(await chosenChips(page)).toEqual(['German', 'English'])
  // German and English plus the two new ones make the 4 of 5 in the button's label.
  await click(page, 'French', 'Polish', 'Select expected languages Selected: 4/5')
  const search = page.getByRole('searchbox')
  // Filtering shortens the list, and the search field must not jump while the user types. French
  // disappearing shows that the filter has been applied before the position is compared.
  const place = await search.boundingBox()
  await search.fill('dan')
  await page.getByRole('menuitemcheckbox', { name: 'French' }).waitFor({ state: 'detached' })
  expect(await search.boundingBox()).toEqual(place)
  await page.getByRole('menuitemcheckbox', { name: 'Danish' }).click()
  await page.keyboard.press('Escape')
  // Danish was the fifth language, so the limit is reached and a further chip cannot be chosen.
  expect(await page.getByRole('button', { name: 'Spanish' }).isDisabled()).toBe(true)
  await click(page, 'German', 'Continue', 'Email')
  // German was removed again, which leaves four hints in the order in which they were chosen.
  // Other settings may have been sent as well, so only this entry is looked for.
  expect(main.received('settings-update')).toContainEqual(['languageHints', ['en', 'fr', 'pl', 'da']])

  await page.getByText('Guessed from your email address').waitFor()
  await page.getByPlaceholder('Best, Grace').waitFor()
  await page.getByLabel('Your name for sign-offs').fill('Amazing')
  await page.getByPlaceholder('Best, Amazing').waitFor()
  await click(page, 'Next')

  // The same account and the same system languages, in a newly opened page. German is not
  // suggested again, so the saved choice wins over the languages of the system.
  page = await open('/', { account, prepare: inGermany })
  await click(page, 'Allow microphone', "Yes, it's moving")
  expect(await chosenChips(page)).toEqual(['English', 'French', 'Polish', 'Danish'])
  await click(page, 'Continue')
  await skipToShortcuts(page)
  await title(page, "You're all set, Amazing")
})

// The e-mail exercise shows the guessed name. Only a user who was there could have corrected it,
// so without that visit the heading stays neutral and nothing is stored.
for (const [isSeen, heading, saved] of [
  [true, "You're all set, Grace", 'Grace'],
  [false, 'Setup Complete', null],
] as const) {
  pageTest(`a guessed name that was ${isSeen ? 'seen is' : 'never seen is not'} saved`, async ({ open, servers }) => {
    const page = await open('/', { ...NEW_USER, account: await createAccount(servers, 'grace.hopper@example.com') })
    await passSetup(page)
    if (isSeen) await click(page, 'Email')
    await skipToShortcuts(page)
    await title(page, heading)
    await click(page, 'Start using Vudedir')
    await home(page)
    expect(await storedText(page, 'vudedir_first_name')).toBe(saved)
  })
}

pageTest('a profile reload keeps the step, and a failed finish can be retried', async ({ open, servers }) => {
  const page = await open('/', NEW_USER)
  await passSetup(page)
  // The first question keeps one answer, so Reddit replaces YouTube. The second one takes several,
  // and the repeated click on Email removes it again, which leaves code and docs.
  await click(page, 'Skip', 'YouTube', 'Reddit', 'Code', 'Email', 'Notes and docs', 'Email')

  // The wait starts before the event that causes the request, or a quick response could be missed.
  const reload = page.waitForResponse(/rest\/v1\/profiles/)
  await page.evaluate(() => {
    // Moves the clock 16 minutes ahead just for the focus event, so that the profile looks old
    // enough to be loaded again. Listeners run synchronously within `dispatchEvent`, so the real
    // clock can return right after it.
    const { now } = Date
    Date.now = () => now() + 16 * 60_000
    window.dispatchEvent(new Event('focus'))
    Date.now = now
  })
  await reload
  // This button belongs to the survey, so finding it shows that the reload did not send the user
  // back to the first screen. The rows below show that the answers survived too.
  await click(page, 'Continue')
  await expect
    .poll(
      async () =>
        (await servers.backend.database.query('select question, answers from onboarding_survey_answers order by 1'))
          .rows,
    )
    .toEqual([
      { question: 'acquisition_source', answers: ['reddit'] },
      { question: 'primary_use', answers: ['code', 'docs'] },
    ])

  // `tell` returns a function that lifts the refusal again, which is what allows the second
  // attempt to succeed.
  const reconnect = servers.steering.tell({ path: '/backend/rest/v1/profiles', refuse: true })
  await click(page, 'Start using Vudedir')
  await page.getByText('Your setup could not be saved').waitFor()
  reconnect()
  await click(page, 'Start using Vudedir')
  await home(page)
})

pageTest('opened again from the settings, it can be left, and changes no account', async ({ open, main, servers }) => {
  // Device and profile disagree on purpose: this computer works locally while the account says
  // cloud. Walking through the whole flow must leave the device on local, as checked at the end.
  const page = await open('/settings', {
    mode: 'local',
    profile: { service_mode: 'cloud-managed', provider_choice: 'cloud-managed' },
  })
  // Whatever the profile says, the account's other computers see too.
  servers.steering.tell({ path: '/backend/rest/v1/profiles', refuse: true })
  await click(page, 'Open Onboarding')
  await title(page, "Let's set you up")
  await screenshot(page, 'onboarding-again')
  // Leaving leads back to the settings, where the same button opens the flow once more.
  await click(page, 'Exit tutorial', 'Open Onboarding')
  await passSetup(page)
  await click(page, 'Translate')
  await main.send('settings-update', 'localSpeechLanguage', 'es')
  // The page stores the setting some time after the message, so moving on earlier could miss the
  // change that has to be undone.
  await expect.poll(() => storedText(page, 'vudedir_local_speech_language')).toBe('es')
  await skipToShortcuts(page)
  await click(page, 'Start using Vudedir')
  await home(page)

  expect(await page.evaluate(() => localStorage.getItem('vudedir-device-provider-mode'))).toBe('local')
  // The Spanish of the translation exercise is gone again after the finish.
  expect(await storedText(page, 'vudedir_local_speech_language')).toBe('auto')
})

pageTest('leaving the page during the translation exercise restores the language', async ({ open, main }) => {
  const page = await open('/', { ...NEW_USER, settings: { whisper_language: 'fr' } })
  await passSetup(page)
  await click(page, 'Translate')
  await main.send('settings-update', 'language', 'es')
  await expect.poll(() => storedText(page, 'whisper_language')).toBe('es')
  // A reload leaves the exercise without any click inside the flow, so the language has to come
  // back by another way than Next or Back.
  await page.reload()
  await title(page, "Let's set you up")
  expect(await storedText(page, 'whisper_language')).toBe('fr')
})

pageTest(
  'a sign-out during the translation exercise restores the language of that account only',
  async ({ open, main }) => {
    const page = await open('/', { ...NEW_USER, settings: { whisper_language: 'fr' } })
    await passSetup(page)
    await click(page, 'Translate')
    await main.send('settings-update', 'language', 'es')
    await expect.poll(() => storedText(page, 'whisper_language')).toBe('es')
    // Remembered before the sign-out, because afterwards another namespace is active and
    // `storedText` would no longer read the entry of this account.
    const key = await page.evaluate(() => `${localStorage.getItem('vudedir-active-namespace')}::whisper_language`)

    await main.send('sign-out-request')
    await page.getByLabel('Email address').waitFor()
    // The old account gets its French back in its own entry. Neither the entry that is active now
    // nor the main process may receive it, since it belongs to somebody who has signed out.
    expect(await page.evaluate((name) => localStorage.getItem(name), key)).toBe('fr')
    expect(await storedText(page, 'whisper_language')).not.toBe('fr')
    expect(main.received('settings-update')).not.toContainEqual(['language', 'fr'])
  },
)

pageTest('the finish restores a language that was changed after the translation exercise', async ({ open, main }) => {
  const page = await open('/', { ...NEW_USER, settings: { whisper_language: 'fr' } })
  await passSetup(page)
  await skipToShortcuts(page)
  // The exercises are already behind the user here, so this change comes after the restore that
  // follows the translation exercise.
  await main.send('settings-update', 'language', 'es')
  await expect.poll(() => storedText(page, 'whisper_language')).toBe('es')
  await click(page, 'Start using Vudedir')
  // The main process has to hear of the restored language too; correcting the stored value alone
  // would leave the two apart.
  await expect.poll(() => main.received('settings-update')).toContainEqual(['language', 'fr'])
  expect(await storedText(page, 'whisper_language')).toBe('fr')
})

pageTest('macOS adds the Accessibility permission and notifications', async ({ open, main, servers }) => {
  main.answer('open-system-accessibility-settings', () => ({ success: true }))
  // Stays untrusted for the whole test. The user's own confirmation is enough to go on, and the
  // events at the end record both: `trusted: false` and `accessibility_confirmed: true`.
  main.answer('get-accessibility-status', () => ({ supported: true, trusted: false, platform: 'darwin' }))
  main.answer('system-notification:show', () => ({ shown: false, reason: 'unsupported' }))
  const page = await open('/', { ...NEW_USER, prepare: poseAs('MacIntel') })
  await passSetup(page)
  await click(page, 'Open Accessibility Settings', "I've enabled it")
  await title(page, 'Write messages instantly')
  expect(main.received('open-system-accessibility-settings')).toHaveLength(1)

  await skipToShortcuts(page)
  await click(page, 'Not now')
  // Declining is stored as an explicit false. Going back and allowing has to overwrite it, even
  // though the main process reports that the notification was not shown.
  expect(await storedSetting(page, 'update_notifications_enabled')).toBe(false)
  await click(page, 'Back', 'Allow notifications')
  await title(page, 'Setup Complete')
  expect(await storedSetting(page, 'update_notifications_enabled')).toBe(true)
  expect(await keysOf(page)).toEqual([
    'Double-tap ⌥',
    '⌥ Escape',
    '⌥ Tab',
    '⌘ ⇧ V',
    'Control Option',
    'Hold, then drag',
  ])

  await click(page, 'Start using Vudedir')
  await home(page)
  // Events reach the server with a delay, hence the poll. Their order and any further events do
  // not matter to `arrayContaining`.
  await expect
    .poll(() => onboardingEvents(servers))
    .toEqual(
      expect.arrayContaining([
        expect.objectContaining({
          name: 'accessibility_status_checked',
          checkpoint: 'confirmation_clicked',
          trusted: false,
        }),
        expect.objectContaining({ name: 'notifications_allowed', notification_shown: false, view: 'notifications' }),
        expect.objectContaining({ name: 'onboarding_completed', accessibility_confirmed: true }),
      ]),
    )
})

pageTest('a Mac without the Accessibility permission asks a known account for it once', async ({ open, main }) => {
  // The answer below reads this variable at each call, so an assignment takes effect with the next
  // load of the page.
  let trusted = false
  main.answer('open-system-accessibility-settings', () => ({ success: true }))
  main.answer('get-accessibility-status', () => ({ supported: true, trusted, platform: 'darwin' }))
  const page = await open('/', { prepare: poseAs('MacIntel') })
  await click(page, 'Open Accessibility Settings')
  await page.getByRole('button', { name: "I've enabled it" }).waitFor()
  expect(main.received('open-system-accessibility-settings')).toHaveLength(1)
  await screenshot(page, 'accessibility-on-second-mac')

  trusted = true
  await page.reload()
  await home(page)
  // Having been granted once does not silence the question: when the permission is gone, it
  // appears again. Only the skip is remembered, so the last reload leads straight to Home.
  trusted = false
  await page.reload()
  await click(page, 'Skip for now')
  await home(page)
  await page.reload()
  await home(page)
})

pageTest('the texts name the configured shortcuts', async ({ open, main }) => {
  // Set before the page opens, so that its first texts already use them. Double-tap has to be off
  // for the recording shortcut to be the one that is named.
  main.store.set('enableDoubleTapDictation', false).set('recordHotkey', 'Control+Shift+D').set('cancelHotkey', 'Alt+F9')
  const page = await open('/', { ...NEW_USER, prepare: poseAs('Win32') })
  await passSetup(page)
  // Within a sentence the keys are separate elements without spaces between them, so the text
  // reads "CtrlShiftD" here and "Ctrl Shift D" in the cleaned-up list below.
  await page.getByText('Start: Press CtrlShiftD and reply to Varoun.').waitFor()
  await skipToShortcuts(page)
  await title(page, 'Setup Complete')
  expect(await keysOf(page)).toEqual([
    'Ctrl Shift D',
    'Alt F9',
    'Ctrl Tab',
    'Ctrl Alt V',
    'Double-tap Ctrl',
    'Hold, then drag',
  ])
})

pageTest('the texts name no shortcut that a Czech keyboard needs for typing', async ({ open, main }) => {
  const typed = new Map([
    ['Control+Alt+C', '&'],
    ['Control+Alt+V', '@'],
  ])
  // A refusal carries the character that the combination types on this keyboard. Undefined accepts
  // the shortcut.
  main.answer('get-hotkey-refusal', (hotkey) => {
    const character = typed.get(hotkey)
    return character ? { character } : undefined
  })
  const page = await open('/', { ...NEW_USER, prepare: poseAs('Win32') })
  await passSetup(page)
  await skipToShortcuts(page)
  await title(page, 'Setup Complete')
  // "Ctrl Alt Space" types nothing according to the map and stays, while "Ctrl Alt V" would type
  // "@" and gives way to "Not set".
  expect(await keysOf(page)).toEqual([
    'Double-tap Alt',
    'Ctrl Alt Space',
    'Ctrl Tab',
    'Not set',
    'Double-tap Ctrl',
    'Hold, then drag',
  ])
  await screenshot(page, 'onboarding-czech-shortcuts')
})

pageTest('without a working shortcut, the exercises name the floating button', async ({ open, main }) => {
  // With both double-taps off and each shortcut refused, no key is left that starts a recording.
  main.store.set('enableDoubleTapDictation', false).set('enableDoubleTapContextAction', false)
  main.answer('get-hotkey-refusal', () => 'unavailable')
  const page = await open('/', { ...NEW_USER, prepare: poseAs('Win32') })
  await passSetup(page)
  await page.getByText('Start: Press the mic button and reply to Varoun.').waitFor()
  await screenshot(page, 'onboarding-without-shortcuts')
  // Typing has to solve the exercise as well, or users without a shortcut could be stuck in it.
  await page.keyboard.insertText('Hi')
  await page.keyboard.press('Enter')
  await page.getByText('Head over to the email exercise').waitFor()
  await click(page, 'Ask & Rewrite', 'Select the text')
  await page.getByText('No shortcut starts Ask Vudedir yet.').waitFor()
  // The exercise has a sentence of its own for this case; the short label would make no sense
  // within it.
  expect(await page.getByText('Not set').count()).toBe(0)
  await screenshot(page, 'onboarding-without-ask-shortcut')
})

pageTest('a dictation during the translation tutorial is written into the chat', async ({ open }) => {
  const page = await open('/', NEW_USER)
  await passSetup(page)
  await click(page, 'Translate')
  await page.getByRole('button', { name: "Got it, let's start" }).waitFor()
  // Starts while the explanation is still open, so the chat has to take its place without a click
  // on the button.
  await raise(page, 'vudedir:toggle-recording', { isRecording: true, mode: 'transcription' })
  await page.getByText('Try saying').waitFor()
  // Goes to whatever has the focus, so the text box containing it shows that the start of the
  // recording moved the focus there.
  await page.keyboard.insertText('Hola')
  expect(await page.getByRole('textbox').inputValue()).toBe('Hola')
})

pageTest('the exercises react to typed text, and keep it out of analytics', async ({ open, servers }) => {
  const page = await open('/', { ...NEW_USER, prepare: (page) => page.clock.install() })
  async function send(text: string) {
    await page.keyboard.insertText(text)
    await page.keyboard.press('Enter')
  }
  await passSetup(page)
  await title(page, 'Write messages instantly')

  // A blank message must not count as one. The event expected below has the stage "intro" and two
  // words, which fits "secret   plans " with its extra spaces.
  await send('   ')
  await send('secret   plans ')
  await page.getByText('Now try this').waitFor()
  await raise(page, 'vudedir:recording-cancelled', { wasRecording: false })
  await send('secret')
  await page.getByText('Give it a try').waitFor()
  await raise(page, 'vudedir:recording-cancelled', { wasRecording: true })
  await click(page, 'Skip to email')

  // A dictation belongs in the e-mail, even right after the name was edited.
  await page.getByLabel('Your name for sign-offs').fill('Secretta')
  await raise(page, 'vudedir:toggle-recording', { isRecording: true, mode: 'transcription' })
  await page.keyboard.insertText('secret mail')
  expect(await page.getByLabel('Compose Email').inputValue()).toBe('secret mail')

  await click(page, 'Translate', "Got it, let's start")
  await page.keyboard.insertText('secret')
  await sendAndClickLate(page)
  // Still the last exercise: the late click, meant for Next, must not have ended the exercises
  // through "Finish setup".
  await title(page, 'Rewrite or ask')
  await click(page, 'Select the text')
  await raise(page, 'vudedir:toggle-recording', { isRecording: true, mode: 'prompt' })
  await raise(page, 'vudedir:toggle-recording', { isRecording: false, mode: 'prompt' })
  await page.getByText('Working on it…').waitFor()
  // Tells the page that the answer appeared in a window of its own, so it stops waiting for a
  // rewritten text.
  await raise(page, 'ask-answer-shown', {})
  await page.getByText('The answer opened in a window instead').waitFor()
  await click(page, 'Finish setup', 'Continue', 'Start using Vudedir')

  await expect
    .poll(() => onboardingEvents(servers))
    .toEqual(
      expect.arrayContaining([
        expect.objectContaining({ name: 'chat_message_sent', stage: 'intro', words: 2, view: 'learn:message' }),
        expect.objectContaining({ name: 'tab_changed', from_tab: 'message', to_tab: 'email', how: 'chat_button' }),
        expect.objectContaining({ name: 'name_edited', name_source: 'none' }),
        expect.objectContaining({ name: 'survey_skipped', how: 'continue_empty' }),
        expect.objectContaining({ name: 'onboarding_finished', completed_tabs: ['message', 'email', 'translate'] }),
        expect.objectContaining({ name: 'onboarding_completed', provider_mode: 'cloud' }),
      ]),
    )
  // Read only after the poll has seen the expected events, so the checks below do not pass on a
  // half-filled list.
  const events = await onboardingEvents(servers)
  expect(events.filter(({ name }) => name === 'onboarding_started')).toHaveLength(1)
  // Ignores case, so it covers the name "Secretta" as well as the messages and the mail.
  expect(JSON.stringify(events)).not.toMatch(/secret/i)
})
