/*
 * Drives the Home page through Playwright and checks what a user would see, copy or trigger. Each
 * pageTest gets open, which loads a page with a given history, mode and settings, and can ask for
 * handles on the servers, the main process and the account. A test sets up its data and server
 * answers, acts on elements by role and name, and then checks the page or what the other side
 * received. Waits come before single reads such as count(), because an absence read too early
 * proves nothing.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { SPEECH } from '../../../../../journeys/desk/speech'
import { createAccount } from '../../../../testing/accounts'
import { seedCloudUsage } from '../../../../testing/cloudUsage'
import { pageTest, screenshot } from '../../../../testing/pages'
import { readFigures } from '../../../../testing/pages/figures'
import { poseAs } from '../../../../testing/pages/poseAs'
import { deleteRow, pauseClock, UNDO_TOAST_MS } from '../../../../testing/pages/undo'
import type { HistoryEntry } from '../../../shared/historyEntry'

const HOUR = 3_600_000

/**
 * The fields come last and so override the defaults. Timestamps identify entries, so tests with
 * several entries set them explicitly instead of relying on Date.now().
 */
const said = (text: string, fields: Partial<HistoryEntry> = {}): HistoryEntry => ({
  timestamp: Date.now(),
  text,
  serviceMode: 'cloud',
  ...fields,
})
/**
 * hasText matches any part of a row's text, so the text given must single out one row.
 */
const row = (page: Page, text: string) => page.getByRole('listitem').filter({ hasText: text })
/**
 * exact keeps a name from also matching longer names that contain it.
 */
const press = (page: Page, text: string, name: string) =>
  row(page, text).getByRole('button', { name, exact: true }).click()

pageTest('a new account is told which keys to press, also after they changed', async ({ open, main }) => {
  const page = await open('/', { prepare: poseAs('Win32') })
  await page.getByRole('heading', { name: 'Double-tap Alt to dictate' }).waitFor()
  await page.getByText('Start a dictation session').waitFor()
  // No words read as '0', but no saved time reads as a dash.
  expect(await readFigures(page)).toMatchObject({ 'Total words dictated': '0', 'Time saved': '—' })
  expect(await page.getByText('Help Center').count()).toBe(0)
  await screenshot(page, 'home-new')

  // The store changes before the message goes out, so that the page finds the new values when it
  // reacts. On Win32 this shortcut is spelled Ctrl+Shift+D.
  main.store.set('enableDoubleTapDictation', false).set('recordHotkey', 'CommandOrControl+Shift+KeyD')
  await main.send('hotkey-changed')
  await page.getByRole('heading', { name: 'Press Ctrl+Shift+D to dictate' }).waitFor()
  await screenshot(page, 'home-shortcut')
})

pageTest(
  'on an American evening, figures use the UTC day and transcripts the local one',
  async ({ open, servers, account }) => {
    // 19:00 in Los Angeles, and in the past, so that the session has not expired.
    const now = Date.parse('2026-03-04T03:00:00Z')
    // The two sessions lie on either side of midnight UTC: 420 words at 03:00 on 4 March count as
    // today, 4,200 words at 23:00 on 3 March do not. In Los Angeles both fall on 3 March, so a
    // local day would give 4,620 words today.
    await seedCloudUsage(
      servers,
      account,
      { at: now, words: 420, minutes: 4 },
      { at: now - 4 * HOUR, words: 4200, minutes: 30 },
    )
    const page = await open('/', {
      timeZone: 'America/Los_Angeles',
      // A fixed time holds Date at now while timers keep running, so the page can still load.
      prepare: (page) => page.clock.setFixedTime(now),
      history: [
        said('Last night', { timestamp: now - 20 * HOUR }),
        said('This morning', { timestamp: now - 10 * HOUR }),
      ],
    })
    // The times fit a typing speed of 42 words a minute: 4,620 words take 110 minutes, less 34
    // spoken is 1h 16m; 420 words take 10 minutes, less 4 is 6m.
    await expect
      .poll(() => readFigures(page))
      .toEqual({
        'Total words dictated': '4,620',
        'Time saved': '1h 16m',
        'Words today': '420',
        'Time saved today': '6m',
      })
    expect(await page.locator('dl').innerText()).not.toContain('Vudedir Cloud')
    const list = await page.getByRole('region', { name: 'Recent transcripts' }).innerText()
    // 10 hours before 19:00 is 9 AM of the same local day, and 20 hours before is 11 PM of the day
    // before. In UTC both lie on 3 March, so grouping by the UTC day would put both under
    // Yesterday.
    expect(list).toMatch(/Today\s+09:00 AM · 2 words\s+This morning\s+Yesterday\s+11:00 PM/)
    // Words were dictated today, so the guide is hidden.
    expect(await page.getByText('to dictate').count()).toBe(0)
  },
)

pageTest('without the backend the figures come from the history', async ({ open, servers }) => {
  // Only the daily figures fail. The page then counts the single entry, whose default timestamp is
  // the current time, so its 3 words appear in the total and for today.
  servers.steering.tell({ path: '/backend/rest/v1/daily', answer: { status: 500, body: {} } })
  const page = await open('/', { history: [said('Three short words')] })
  await page.locator('dl[aria-busy="false"]').waitFor()
  expect(await readFigures(page)).toMatchObject({ 'Total words dictated': '3', 'Words today': '3' })
})

pageTest('a second account sees no data of the first', async ({ open, servers, account }) => {
  await seedCloudUsage(servers, account, { words: 420, minutes: 4 })
  // The first account's data must have been on screen, or its absence for the second would show
  // nothing.
  await (await open('/', { history: [said('A secret')] })).getByText('420').first().waitFor()
  const page = await open('/', { account: await createAccount(servers, 'grace@example.com') })
  // The second account has no dictations, so this heading signals that its page has settled.
  await page.getByRole('heading', { name: /^Press .* to dictate$/ }).waitFor()
  expect(await page.locator('main').innerText()).not.toMatch(/420|secret/)
})

pageTest('feedback reaches the servers, and is kept for another try when it does not', async ({ open, servers }) => {
  // times: 1 limits the failure to the first attempt; the second press of the same button gets
  // through.
  servers.steering.tell({ path: '/automation/webhook/vudedir-feedback', times: 1, answer: { status: 500 } })
  const page = await open('/')
  await page.getByRole('button', { name: 'Share feedback' }).click()
  await page.getByLabel('Message').fill('Lovely.')
  await page.getByLabel('Email').fill('ada@lovelace.example')
  // Closes the dialog with a filled form. Nothing is typed again afterwards, so the message that
  // arrives proves that the draft outlived both the closing and the failed attempt.
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Share feedback' }).click()
  await page.getByRole('button', { name: 'Send feedback' }).click()
  await page.getByText('Could not send feedback').waitFor()
  await page.getByRole('button', { name: 'Send feedback' }).click()
  await page.getByText('Thanks for the feedback!').waitFor()
  // toMatchObject also compares the length of an array, so exactly one message may have been
  // recorded.
  expect(servers.automation.feedback).toMatchObject([
    { category: 'general', message: 'Lovely.', email: 'ada@lovelace.example', allowFollowUp: true },
  ])
})

pageTest('a long transcript is read whole in a dialog, and copied from there', async ({ open }) => {
  // 2 words of greeting, 900 times 'word' and 'end' make the 903 words expected below.
  const text = `Dear Grace,\n\n${'word '.repeat(900)}end`
  const page = await open('/', { history: [said(text)] })
  const opener = page.getByRole('button', { name: /Dear Grace/ })
  // The s flag lets the dot cross line breaks, and the ellipsis at the end shows that the row cuts
  // the text off.
  expect(await opener.innerText()).toMatch(/903 words.*…$/s)
  await opener.click()
  const dialog = page.getByRole('dialog')
  expect(await dialog.innerText()).toContain(text)
  await screenshot(page, 'home-dialog')
  await dialog.getByRole('button', { name: 'Copy transcript' }).click()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(text)
  await dialog.getByRole('button', { name: 'Close' }).click()
  // Matches only if the opener itself has the focus, so closing the dialog must return it there.
  await opener.and(page.locator(':focus')).waitFor()
})

pageTest('a deletion can be undone until its notice disappears', async ({ open, main, account }) => {
  const page = await open('/', { history: [said('Kept', { timestamp: 1000 }), said('Gone', { timestamp: 2000 })] })
  const remove = (text: string) => deleteRow(row(page, text).getByRole('button', { name: 'Delete transcript' }))
  await row(page, 'Kept').waitFor()
  // Paused only once the rows are there. From here on the notice ages only when the test advances
  // the clock.
  await pauseClock(page)
  // Enter takes the first deletion back, while the second one is left to run out.
  await (await remove('Kept')).press('Enter')
  await remove('Gone')
  // 100 ms beyond the life of the notice, so the deletion of 'Gone' has become final.
  await page.clock.runFor(UNDO_TOAST_MS + 100)
  await expect.poll(() => main.histories.get(`user-${account.id}`)).toMatchObject([{ text: 'Kept' }])
  await row(page, 'Kept').waitFor()
})

pageTest(
  'a failed recording is played, and transcribed again in its place',
  async ({ open, main, servers, account }) => {
    // Only 1000 gets a recording. 'Lost' refers to audio at 500, which does not exist, and so
    // leads to 'Audio file not found'.
    main.recordings.set(1000, readFileSync(SPEECH.selfish.file))
    const history = [
      said('Lost', { timestamp: 500, audioTimestamp: 500 }),
      said('', { timestamp: 1000, audioTimestamp: 1000, status: 'failed' }),
    ]
    const page = await open('/', { history })
    await press(page, 'Lost', 'Play audio')
    await page.getByText('Audio file not found').waitFor()
    await press(page, 'Transcription failed', 'Play audio')
    await press(page, 'Transcription failed', 'Pause audio')

    // The long delay keeps the request pending, so that there is time to cancel it. hang() is
    // called before the next answer is set, so that the second try is not held up.
    const hang = servers.steering.tell({ path: '/cloud/transcribe', delay: 30_000 })
    await press(page, 'Transcription failed', 'Regenerate transcript')
    await press(page, 'Processing…', 'Cancel processing')
    hang()
    servers.steering.tell({ path: '/cloud/transcribe', answer: { body: { text: 'Found again.' } } })
    await press(page, 'Cancelled before transcription', 'Regenerate transcript')
    await page.getByText('Transcript regenerated').waitFor()
    // Still two entries in the same order: the new text replaces the failed entry and does not add
    // a third.
    expect(main.histories.get(`user-${account.id}`)).toMatchObject([{ text: 'Lost' }, { text: 'Found again.' }])
    // The cancelled run must not be reported as a failure.
    expect(await page.getByText('Failed to regenerate').count()).toBe(0)
  },
)

pageTest('Ask entries are opened or retried in Ask, and a failed one says that Ask failed', async ({ open, main }) => {
  const history = [
    said('Prompt: Why?\n\nAnswer: Because.', { timestamp: 1000, kind: 'context_action' }),
    said('', { timestamp: 2000, kind: 'context_action', status: 'failed' }),
  ]
  const page = await open('/', { history })
  await press(page, 'Why?', 'Open in Ask Vudedir')
  expect(await row(page, 'Why?').innerText()).not.toContain('words')
  await press(page, 'Ask Vudedir failed', 'Retry in Ask Vudedir')
  // Opening and retrying send the same message with the entry's timestamp. flat() turns the
  // argument lists [[1000], [2000]] into [1000, 2000].
  await expect.poll(() => main.received('context-session:request-regenerate').flat()).toEqual([1000, 2000])
  // The retry is handed over to Ask, so this page reports no regeneration of its own.
  expect(await page.getByText('Transcript regenerated').count()).toBe(0)
})

pageTest('a question without an answer is shown and copied, here and in the history', async ({ open }) => {
  const asked = { kind: 'context_action', contextAction: { prompt: 'What is a monad?', selection: '' } } as const
  const page = await open('/', { history: [said('', { ...asked, status: 'failed', error: 'offline' })] })
  // The button is called 'Copy transcript' on Home and 'Copy text' in the history. The first round
  // ends by opening the history, where the second one runs.
  for (const copy of ['Copy transcript', 'Copy text']) {
    // Emptied each time, so that the second round cannot pass on the text copied in the first.
    await page.evaluate(() => navigator.clipboard.writeText(''))
    await press(page, 'What is a monad?', copy)
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe('What is a monad?')
    if (copy === 'Copy transcript') await page.getByRole('button', { name: 'Open history' }).click()
  }
})

pageTest('the labels of an Ask entry are in the interface language', async ({ open }) => {
  // The stored text carries English labels. Only 'Prompt' and 'Answer' are shown in German; the
  // question and the answer stay as they are.
  const history = [said('Prompt: Why?\n\nAnswer: Because.', { kind: 'context_action' })]
  const page = await open('/', { history, language: 'de' })
  await page.getByText('Frage: Why? Antwort: Because.').click()
  await page.getByRole('dialog').getByText('Antwort: Because.').waitFor()
  await screenshot(page, 'home-ask-entry')
})

const RETRY = 'Transcription failed. Click regenerate to retry.'

pageTest(
  'a failed dictation tells its reason as a past one and how to get the text, here and in the history',
  async ({ open, main }) => {
    // The first three quote a reason after the advice to retry, and some add a button. 'offline'
    // and 'INTERRUPTED' give the advice alone, and the last two replace it, because trying again
    // would not help.
    const failures = [
      ['signedOut', `${RETRY}\nReason at the time: “You're signed out of Vudedir Cloud.”`],
      ['API_KEY_MISSING', `${RETRY}\nReason at the time: “No API key configured.” Open settings`],
      ['cloud-feature-required', `${RETRY}\nReason at the time: “Vudedir Local cannot translate.” Change mode`],
      ['offline', RETRY],
      ['INTERRUPTED', RETRY],
      ['NO_SPEECH_DETECTED', 'No speech detected. Mic settings'],
      ['AUDIO_LOAD_FAILED', 'The recording is no longer available.'],
    ] as const
    // The index gives each entry its own timestamp, which also leads to its recording. Empty bytes
    // will do, as nothing is played.
    const history = failures.map(([error], index) => {
      main.recordings.set(index + 1, new Uint8Array())
      return said('', { timestamp: index + 1, audioTimestamp: index + 1, status: 'failed', error })
    })
    const page = await open('/', { history })
    const told = () => page.locator('main li .text-danger-text > span').allInnerTexts()
    // Timestamps rise from 1 to 7 and the list starts with the newest, so the expected texts are
    // reversed.
    const expected = failures.map(([, text]) => text).reverse()
    await expect.poll(told).toEqual(expected)
    await page.getByRole('button', { name: 'Open history' }).click()
    await page.getByRole('heading', { name: 'History', level: 1 }).waitFor()
    await expect.poll(told).toEqual(expected)
    await page.getByRole('button', { name: 'Open settings' }).click()
    // One call with one argument, hence the nested array.
    expect(main.received('open-settings-panel')).toEqual([['/settings?tab=advanced']])
  },
)

// The double tap is named on Windows only; on Linux the checklist must name a shortcut with Space.
for (const [platform, instruction] of [
  ['Win32', /^Double-tap Alt to start dictating/],
  ['Linux x86_64', /^Press .*Space to start dictating/],
] as const) {
  pageTest(`the own-key checklist names keys that work on ${platform}`, async ({ open }) => {
    const page = await open('/', { mode: 'bring-your-key', prepare: poseAs(platform) })
    await page.getByRole('button', { name: 'Toggle quick start guide' }).click()
    await expect.poll(() => page.getByText('to start dictating').textContent()).toMatch(instruction)
  })
}

pageTest('the own-key checklist tracks its completed steps, also for a Gemini key', async ({ open }) => {
  const page = await open('/', { mode: 'bring-your-key', settings: { byok_provider: 'gemini' } })
  await page.getByText('0 of 2 steps').waitFor()
  // Saved behind the page's back while it is open, so the step from 0 to 1 shows that the
  // checklist follows the storage without a reload.
  await page.evaluate(() => window.vudedirSecureStorage.saveGeminiApiKey('AQ.good'))
  await page.getByText('1 of 2 steps').waitFor()
  await page.getByRole('button', { name: 'Toggle quick start guide' }).click()
  await screenshot(page, 'home-checklist')
  await page.getByRole('button', { name: 'Configure hotkeys' }).click()
  await page.waitForURL(/settings\?tab=interface/)
})

pageTest('prompts are switched and chosen on Home, and the other windows follow', async ({ open, main }) => {
  const page = await open('/', { mode: 'bring-your-key' })
  // A second window, opened before the prompt changes, to show that it follows the choice made on
  // Home.
  const menu = await open('promptDropdown')
  await page.getByRole('switch', { name: 'Disabled' }).click()
  await page.getByRole('button', { name: 'Default', pressed: true }).waitFor()
  await page.getByRole('button', { name: 'Work Email' }).click()
  await page.getByRole('button', { name: 'Work Email', pressed: true }).waitFor()
  await menu.getByText('Work Email').waitFor()

  // Turned off from outside the page, after which the prompt controls have to disappear.
  await main.send('settings-update', 'enableGpt', false)
  await page.getByRole('button', { name: 'Manage prompts' }).waitFor({ state: 'detached' })
})

/**
 * The full stop keeps 'Entry 2.' from matching 'Entry 29.'. Entry 29 has the highest timestamp,
 * 30, and is therefore the newest.
 */
const longHistory = () => Array.from({ length: 30 }, (_, index) => said(`Entry ${index}.`, { timestamp: index + 1 }))
/**
 * The height in pixels by which the content exceeds its container; 0 means that nothing has to
 * scroll.
 */
const overflow = (page: Page) =>
  page
    .locator('main > div')
    .last()
    .evaluate((it) => it.scrollHeight - it.clientHeight)

pageTest('a long list also fits a small screen that shows the own-key checklist', async ({ open }) => {
  const size = { width: 1366, height: 768 }
  const page = await open('/', { size, mode: 'bring-your-key', history: longHistory() })
  // The checklist takes up height, so it must be on screen before the overflow is measured.
  await page.getByText('0 of 2 steps').waitFor()
  expect(await overflow(page)).toBe(0)
})

pageTest(
  'a long list fits the window, and marks the row that is transcribed again',
  async ({ open, main, servers }) => {
    const history = longHistory()
    // Only the newest entry gets audio. The fallback object is there for the type checker, as an
    // index may yield undefined; with 30 entries it is not used.
    Object.assign(history[29] ?? {}, { audioTimestamp: 30 })
    main.recordings.set(30, readFileSync(SPEECH.selfish.file))
    const page = await open('/', { size: { width: 1200, height: 800 }, history })
    await page.locator('dl[aria-busy="false"]').waitFor()
    expect(await overflow(page)).toBe(0)

    // Keeps the run unfinished while the busy row is located and counted.
    servers.steering.tell({ path: '/cloud/transcribe', delay: 30_000 })
    await press(page, 'Entry 29.', 'Regenerate transcript')
    await row(page, 'Entry 29.').locator('[aria-busy=true]').waitFor()
    expect(await page.locator('main li [aria-busy=true]').count()).toBe(1)
  },
)
