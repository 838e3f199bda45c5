/*
 * Runs the app's pages against a test backend to check when release notes open by themselves, when
 * they hold back and how the history behaves. The installed version and the state saved on the
 * device decide whether an announcement is due, so the tests of the announcement arrange these
 * first. A fake clock skips the delay before the dialog, so its absence can be asserted without a
 * real wait.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Servers } from '../../../../../servers/start'
import { pageTest, screenshot } from '../../../../testing/pages'

const STATE = 'vudedir_whats_new_v1'
/**
 * Seen through 1.0.0, so the notes are due when 1.1.0 is installed.
 */
const AFTER_UPDATE = { [STATE]: { baselineVersion: '1.0.0', seenThroughVersion: '1.0.0' } }
const MARKUP = '<img src=x onerror="alert(1)"> stays text'

async function publishNotes({ backend }: Servers) {
  for (const version of ['1.0.0', '1.1.0', '1.2.0']) {
    await backend.database.query(
      `insert into changelog_entries (release_version, date, title, summary, details, is_published)
       values ($1, '2026-01-05', $2, $3, $4, true)`,
      [version, `Notes of ${version}`, `Summary of ${version}`, ['Dictation starts sooner.', MARKUP]],
    )
  }
}

const notes = (page: Page) => page.getByRole('dialog', { name: "What's new in Vudedir" })
const withClock = { prepare: (page: Page) => page.clock.install() }

/** Waits until Home has settled and the delay before the dialog is long past. */
async function expectNoAnnouncement(page: Page) {
  await page.getByText(/^Press .* to dictate$/).waitFor()
  await page.clock.runFor(5000)
  expect(await notes(page).count()).toBe(0)
}

pageTest(
  'after an update its notes open once, as plain text, and lead to the earlier ones',
  async ({ open, main, servers }) => {
    await publishNotes(servers)
    main.answer('get-app-version', () => '1.0.0')
    // Nothing is announced on a first start, although notes for 1.0.0 are published.
    await expectNoAnnouncement(await open('/', withClock))

    main.answer('get-app-version', () => '1.1.0')
    // West of UTC, the date 2026-01-05 would turn into Jan 4 if it were read as midnight UTC.
    const page = await open('/', { timeZone: 'America/Los_Angeles' })
    await notes(page).getByText(MARKUP).waitFor()
    expect(await notes(page).getByRole('article').allInnerTexts()).toEqual([
      expect.stringContaining('Version 1.1.0 · Jan 5, 2026'),
    ])
    await screenshot(page, 'whats-new')

    await page.getByRole('button', { name: 'Previous updates' }).click()
    await page.getByText('Notes of 1.0.0').waitFor()
    // Only the newest entry starts unfolded, so the title of 1.0.0 is visible but its summary is
    // not. 1.2.0 is published but not installed, so it must be absent.
    expect(await page.getByText('Summary of 1.0.0').isVisible()).toBe(false)
    expect(await page.getByText('Notes of 1.2.0').count()).toBe(0)
    await screenshot(page, 'whats-new-history')
    await page.keyboard.press('Escape')
    await notes(page).waitFor({ state: 'detached' })
    await expectNoAnnouncement(await open('/', withClock))
  },
)

pageTest('the notes wait for another dialog, and step aside for a dictation', async ({ open, main, servers }) => {
  await publishNotes(servers)
  main.answer('get-app-version', () => '1.1.0')
  const history = [{ timestamp: 1000, text: 'An old transcript' }]
  let answer = () => {}
  // Holds back the changelog response until the transcript has been clicked, so that the notes
  // arrive while another dialog is in the way.
  const answered = new Promise<void>((resolve) => {
    answer = resolve
  })
  const page = await open('/', {
    deviceSettings: AFTER_UPDATE,
    history,
    async prepare(page) {
      await page.clock.install()
      await page.route('**/changelog_entries*', (route) => answered.then(() => route.continue()))
    },
  })
  await page.getByText('An old transcript').click()
  answer()
  // The stored changelog shows that the notes have arrived, so their absence is due to the open
  // dialog and not to a slow response.
  await page.waitForFunction(() => localStorage.getItem('vudedir_changelog_exact_v1'))
  await expectNoAnnouncement(page)
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await notes(page).waitFor()

  // A recording only hides the notes. That is no dismissal, so they return once it is cancelled.
  await main.send('toggle-recording', true, 'transcription', {})
  await notes(page).waitFor({ state: 'detached' })
  await main.send('cancel-recording', { source: 'microphone-ui' })
  await main.send('toggle-recording', false, 'transcription', {})
  await notes(page).waitFor()
})

pageTest('the release history can be tried again after a failure', async ({ open, servers }) => {
  // Fails just one request, so the retry gets the regular answer, an empty changelog.
  servers.steering.tell({ path: '/backend/rest/v1/changelog', times: 1, answer: { status: 500, body: {} } })
  const page = await open('/')
  const entry = page.getByRole('button', { name: "What's new" })
  await expect.poll(() => entry.isEnabled()).toBe(true)
  await entry.press('Enter')
  await page.getByRole('alert').waitFor()
  await screenshot(page, 'whats-new-failed')
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByText('No release notes have been published').waitFor()
  await page.keyboard.press('Escape')
  // Closing the dialog must give the focus back to the button that opened it.
  await entry.and(page.locator(':focus')).waitFor()
})
