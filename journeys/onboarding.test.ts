/*
 * Takes a new user through the onboarding with real key presses, spoken audio and windows, then
 * checks what the database stored and that a restart opens Home. Shortcuts are read from the
 * page's own text, so the journey does what the user is told to do. The steps share one page and
 * one text field and depend on each other's order. A second journey skips the exercises and
 * dictates into another window.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { click, onboardingEvents, skipToShortcuts, title } from '../app/testing/pages/onboarding'
import { ASK_ANSWER } from '../servers/askAnswer'
import type { Desk } from './desk'
import { findAskWindow } from './desk/askWindow'
import { findFloatingButton } from './desk/floatingButton'
import { restart } from './desk/restart'
import { isSignedIn, signIn } from './desk/signIn'
import { resembles, SPEECH } from './desk/speech'
import { until } from './desk/until'
import { startDictation } from './desk/writer'
import { journey } from './journey'

/** Starts a recording, and speaks once the microphone listens. */
async function speak(desk: Desk, page: Page, start?: () => Promise<void>) {
  await startDictation(desk, page, start)
  await desk.microphone.hear(SPEECH.amiable.file)
}

/** Presses the keys that the page names in this text. */
async function pressKeysOf(desk: Desk, page: Page, text: string | RegExp) {
  // The shortcut is built from the line's key labels: labels A and B would be pressed as a+b.
  // Waiting for the line first matters, because reading all labels does not wait and could return
  // an empty list.
  const line = page.locator('li, p').filter({ hasText: text })
  await line.waitFor()
  await desk.press((await line.locator('kbd').allTextContents()).join('+').toLowerCase())
}

journey(
  'a new user goes through every step and exercise to Home',
  { timeout: 400_000 },
  async ({ desk, servers, vudedir }) => {
    servers.recogniser.prepare()
    const page = await vudedir.mainPage()
    const field = page.locator('textarea')
    // The page shows one hint before a recording and another during it. Matching either lets the
    // same function start and stop.
    const pressDictationKey = () => pressKeysOf(desk, page, /Start:|Done speaking/)
    const spokenTextArrives = () => expect.poll(() => field.inputValue()).toSatisfy(resembles(SPEECH.amiable))
    // Returns once the stop keys are pressed, without waiting for the text, which callers check
    // separately.
    async function dictate() {
      await speak(desk, page, pressDictationKey)
      await pressDictationKey()
    }

    await signIn(page, servers, { isNew: true })
    await click(page, 'Allow microphone')
    await page.getByText('Connected', { exact: true }).waitFor()
    const bar = page.locator('span[style*=height]').last()
    // The wait for a tall bar begins together with the sound, since the level may have dropped
    // again by the time the sound ends.
    await Promise.all([
      page.waitForFunction((it) => Number(it?.clientHeight) > 20, await bar.elementHandle()),
      desk.microphone.hear(SPEECH.amiable.file),
    ])
    await click(page, "Yes, it's moving", 'Continue')

    await title(page, 'Write messages instantly')
    // Keys pressed before the hotkeys are registered would be lost.
    await until('the hotkeys', () => vudedir.mainLog().includes('registered successfully: Control+Space'))
    await desk.switchToWindow('Vudedir')
    await dictate()
    await spokenTextArrives()
    await desk.press('Return')
    // This recording is not ended with the dictation key. The two shortcuts that the page names
    // next are pressed instead, and the spoken text must still arrive.
    await speak(desk, page, pressDictationKey)
    await pressKeysOf(desk, page, 'Now try this')
    await pressKeysOf(desk, page, 'Changed your mind?')
    await spokenTextArrives()
    await click(page, 'Go to email')

    await page.getByLabel('Your name for sign-offs').fill('Ada')
    await dictate()
    await spokenTextArrives()
    await click(page, 'Next')
    await dictate()
    await spokenTextArrives()
    await click(page, 'Next', "Got it, let's start")

    await (await findFloatingButton(desk, page)).clickLanguage()
    await expect.poll(desk.focusedWindow).toBe('Prompt submenu')
    await desk.press('s', 'p', 'a', 'n', 'Return')
    // The setting is stored per account, so its key starts with the active namespace, which is
    // itself read from storage.
    const language = () =>
      page.evaluate(() => localStorage.getItem(`${localStorage.getItem('vudedir-active-namespace')}::whisper_language`))
    await expect.poll(language).toBe('es')
    // Answers one request inside the browser and echoes the requested language. The field can
    // therefore only read "To es. " if the chosen language was sent along.
    await page.route(
      '**/cloud/process-text',
      (route) => route.fulfill({ json: { text: `To ${route.request().postDataJSON().targetLanguage}.` } }),
      { times: 1 },
    )
    await dictate()
    await expect.poll(() => field.inputValue()).toBe('To es. ')
    await desk.press('Return')
    await title(page, 'Rewrite or ask')
    // The language chosen for the exercise must not outlast it.
    expect(await language()).toBe('auto')

    const rewritten = { action: 'replace_selection', content: 'The report will follow on Friday.' }
    // Only the next request gets this answer, so the question asked afterwards is handled by the
    // server's usual reply.
    servers.steering.tell({ path: '/cloud/process-text', times: 1, answer: { body: rewritten } })
    await click(page, 'Select the text')
    await speak(desk, page, () => pressKeysOf(desk, page, 'and say'))
    await pressDictationKey()
    await page.getByText('Replaced in place.', { exact: true }).waitFor()
    expect(await field.inputValue()).toBe(rewritten.content)
    await click(page, 'Next: ask a question')
    await speak(desk, page, () => pressKeysOf(desk, page, 'Now nothing is selected.'))
    await pressDictationKey()
    await page.getByText('The answer opened in a separate window').waitFor()
    await expect.poll((await findAskWindow(desk, page)).text).toContain(ASK_ANSWER.content)

    await click(page, 'Finish setup', 'Reddit', 'Continue')
    await title(page, "You're all set, Ada")
    await click(page, 'Start using Vudedir')
    await title(page, 'Home')

    // Choices made in the pages must have reached the database, with the acceptance and completion
    // times set.
    const { rows } = await servers.backend.database.query('select * from profiles')
    const time = expect.any(Date)
    expect(rows).toMatchObject([
      {
        service_mode: 'cloud-managed',
        tos_accepted_at: time,
        privacy_accepted_at: time,
        onboarding_completed_at: time,
      },
    ])
    await expect
      .poll(() => onboardingEvents(servers))
      .toEqual(
        expect.arrayContaining([
          expect.objectContaining({ name: 'mic_check_result', mic_level_detected: true }),
          expect.objectContaining({ name: 'onboarding_completed', completed_tabs_count: 5 }),
        ]),
      )
    const events = await servers.backend.database.query('select event_name, properties from analytics_events')
    // Analytics must not carry what the user said, received or typed. Friday comes from the
    // rewritten sentence and Ada from the sign-off name; the word boundaries keep Ada from
    // matching inside a longer word.
    expect(JSON.stringify(events.rows)).not.toMatch(/amiable|himself|Friday|\bAda\b/)

    const restarted = await restart(vudedir)
    // Dictation is unlocked once the profile has loaded, which also decides whether the onboarding opens.
    await restarted.waitForFunction(() => localStorage.getItem('auth_state') === 'authenticated')
    await title(restarted, 'Home')
  },
)

journey('a user who skips every step can still dictate', async ({ desk, servers, vudedir }) => {
  servers.recogniser.prepare()
  const page = await vudedir.mainPage()
  await signIn(page, servers, { isNew: true })
  await click(page, 'Allow microphone', "Yes, it's moving", 'Skip for now')
  await skipToShortcuts(page)
  await click(page, 'Start using Vudedir')
  await isSignedIn(page)

  // Opened after the onboarding, so that the dictation goes into another window and not into the
  // application's own page.
  const letter = await desk.openTextWindow()
  await speak(desk, page)
  await desk.press('ctrl+space')
  await expect.poll(letter.text).toSatisfy(resembles(SPEECH.amiable))
})
