/*
 * Follows a session through the main window: restored, absent, slow to restore, ended on request,
 * and not removable. Each test opens a page, acts through its controls or through messages sent as
 * the main process, and then checks the screen and the messages that the page sent back. The
 * backend's answers are steered per test, so a failure can be switched on and off while the page
 * is open.
 */
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../testing/pages'
import { click } from '../../testing/pages/onboarding'

pageTest('a saved session opens the pages and unlocks dictation', async ({ open, main, account }) => {
  const page = await open('/')
  await page.getByText(account.email).waitFor()
  // Each received message is its list of arguments, and at(-1) is the latest. The check polls
  // because the address can be on screen before the state is sent.
  await expect.poll(() => main.received('auth-state-update').at(-1)).toEqual(['authenticated'])

  await main.send('navigate-to', '/history')
  await page.waitForURL(/#\/history$/)
})

pageTest('without a session the sign-in screen shows and dictation stays locked', async ({ open, main }) => {
  const page = await open('/', { account: null })
  await page.getByLabel('Email address').waitFor()
  // This searches all messages and not just the last, so even a brief unlock fails the test.
  expect(main.received('auth-state-update')).not.toContainEqual(['authenticated'])
})

pageTest(
  'an account that cannot be read is reported on Home, and its data here is usable',
  async ({ open, servers }) => {
    // 42501 is PostgreSQL's code for insufficient privilege.
    const refusal = { status: 403, body: { code: '42501', message: 'permission denied for table profiles' } }
    // The refusal holds until the returned function is called.
    const mend = servers.steering.tell({ path: '/backend/rest/v1/profiles', answer: refusal })
    const page = await open('/', { history: [{ timestamp: 1, text: 'Kept here.', status: 'completed' }] })
    const problem = page.getByText('Something is wrong with the Vudedir service')
    await problem.waitFor()
    await page.getByText('Kept here.').waitFor()
    // count() does not wait, so it comes after the two waits that show Home has rendered.
    expect(await page.getByText('to dictate').count()).toBe(0)
    await screenshot(page, 'account-problem')

    await page.getByRole('button', { name: 'History', exact: true }).click()
    await page.getByText('Kept here.').waitFor()
    await page.getByRole('button', { name: 'Settings', exact: true }).click()
    await page.getByRole('tab', { name: 'Account' }).click()
    await click(page, 'Local data and backup')
    await click(page, 'Download Data')
    await click(page, 'Cancel')

    await page.getByRole('button', { name: 'Home', exact: true }).click()
    // The first retry still meets the refusal, so the problem must remain. Only the retry after
    // mend() can succeed.
    await click(page, 'Try again')
    await problem.waitFor()
    mend()
    await click(page, 'Try again')
    await page.getByText('to dictate').waitFor()
  },
)

pageTest(
  'the window can be closed while the session is restored, and is still while hidden',
  async ({ open, main, servers }) => {
    const page = await open('/')
    // The delay is set after the first load, so it holds up only the reload and keeps the window
    // in its restoring state.
    servers.steering.tell({ path: '/backend/auth/v1/user', delay: 30_000 })
    await page.reload()
    await click(page, 'Close')
    expect(main.received('close-main-window')).toHaveLength(1)
    await page.locator('.animate-hop').first().waitFor()
    await screenshot(page, 'restoring-session')

    const running = () => page.evaluate(() => document.getAnimations().some(({ playState }) => playState === 'running'))
    // Something must be running first, or the stillness checked below would prove nothing.
    expect(await running()).toBe(true)
    await main.send('main-window-hidden', true)
    await expect.poll(running).toBe(false)
    await main.send('main-window-hidden', false)
    await expect.poll(running).toBe(true)
  },
)

pageTest(
  'signing out on request removes the saved session, and the next user starts on Home',
  async ({ open, main }) => {
    // Starting on Settings makes the later wait for the root path meaningful: the page has to
    // navigate to get there.
    const page = await open('/settings?tab=interface')
    await page.getByText('Remember position').first().waitFor()
    await main.send('sign-out-request')
    await page.getByLabel('Email address').waitFor()
    await page.waitForURL(/#\/$/)
    await expect.poll(() => main.secrets.session).toBeNull()
  },
)

pageTest('a sign-out that the credential store refuses is reported', async ({ open, main }) => {
  const page = await open('/')
  // The refusal is an answer of false, not an exception.
  main.answer('secure-store:clear-session', () => false)
  await page.getByRole('button', { name: 'Logout' }).click()
  await page.getByText('Your sign-in could not be removed').waitFor()
  await screenshot(page, 'sign-out-refused')
})

pageTest('the window follows the system theme and the saved language', async ({ open }) => {
  for (const look of LOOKS) {
    const page = await open('/', look)
    const root = page.locator('html')
    // The same object is the option and the expected result, so each look may hold only a theme
    // and a language.
    expect({ theme: await root.getAttribute('data-theme'), language: await root.getAttribute('lang') }).toEqual(look)
    await screenshot(page, 'main-window')
  }
})
