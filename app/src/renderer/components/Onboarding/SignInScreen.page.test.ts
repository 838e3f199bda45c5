/*
 * Drives the sign-in screen in a real page against steerable servers. Each test opens the app,
 * brings the backend or the main process into the state it needs, clicks through the form and
 * checks what the user sees. Failures are set up before the click that meets them, and requests
 * are held back where a passing state has to be observed. Screenshots are taken once the awaited
 * state is on the page.
 */
import type { Page, Route } from 'playwright-core'
import { expect } from 'vitest'
import { looks, pageTest, screenshot } from '../../../../testing/pages'
import { click, title } from '../../../../testing/pages/onboarding'

/** The one error on the page, with the text of the button that precedes it. */
const errorUnderButton = (page: Page) =>
  page.getByRole('alert').evaluate((alert) => [alert.previousElementSibling?.textContent, alert.textContent])

pageTest('an error appears under the button that caused it', async ({ open, main, servers }) => {
  // Opening the browser is made to fail here, so the second Google click ends in an error instead
  // of a waiting step.
  main.answer('shell-open-external', () => ({ success: false, error: 'no browser' }))
  const page = await open('/', { account: null })
  // Polls because the same alert place shows one error after another. The locator must match a
  // single element, so a second alert on the page would fail the check as well.
  const expectError = (button: string, error: string) =>
    expect.poll(() => errorUnderButton(page)).toEqual([expect.stringContaining(button), expect.stringContaining(error)])

  // The checkbox is still empty, so this click has to stop at the consent error before the browser
  // is tried.
  await click(page, 'Continue with Google')
  await expectError('Continue with Google', 'Please accept')
  await page.getByRole('checkbox').check()
  await click(page, 'Continue with Google')
  await expectError('Continue with Google', 'Unable to start browser sign-in.')
  await screenshot(page, 'sign-in-error')

  // `times: 1` uses the 429 answer up on one request, so repeating the same click afterwards
  // reaches the normal backend.
  const failOnce = () =>
    servers.steering.tell({
      path: '/backend/auth/v1/otp',
      times: 1,
      answer: { status: 429, body: { msg: 'Too many codes.' } },
    })
  failOnce()
  await page.getByLabel('Email address').fill('new@example.com')
  await click(page, 'Send login code')
  await expectError('Send login code', 'code')

  // The prepared failure is spent, so the same button now gets through to the code step.
  await click(page, 'Send login code')
  await page.getByLabel('Login code').waitFor()
  failOnce()
  await click(page, 'Resend code')
  await expectError('Resend code', 'code')
  await page.getByLabel('Login code').fill('1')
  await click(page, 'Verify & continue')
  await expectError('Verify & continue', 'expired')
  // Editing the rejected code from 1 to 2 has to remove the error, without another submit.
  await page.getByLabel('Login code').fill('2')
  await expect.poll(() => page.getByRole('alert').count()).toBe(0)
})

pageTest('a resent code is announced, and the focus stays in the field to fill in', async ({ open }) => {
  const page = await open('/', { account: null })
  const focused = () => page.evaluate(() => document.activeElement?.id)
  await page.getByRole('checkbox').check()
  await page.getByLabel('Email address').fill('new@example.com')
  await click(page, 'Send login code')
  await page.getByLabel('Login code').waitFor()

  // Resolves with the route itself and does not answer it, so the request hangs until `continue`
  // is called. The route has to be set before the click, or the request could slip past.
  const request = new Promise<Route>((resolve) => void page.route('**/auth/v1/otp*', resolve, { times: 1 }))
  await click(page, 'Resend code')
  const held = await request
  // Can be checked without a race because the held request keeps the button in its sending state.
  expect(await page.getByRole('button', { name: 'Sending code…' }).isDisabled()).toBe(true)
  await held.continue()
  await page.getByText('We sent you a new code.').waitFor()
  expect(await focused()).toBe('sign-in-code')
  await screenshot(page, 'sign-in-code-resent')

  await click(page, 'Use a different email')
  await page.getByLabel('Email address').waitFor()
  expect(await focused()).toBe('sign-in-email')
})

pageTest('a new account goes from its code to the set-up, with no flash of the pages', async ({ open, servers }) => {
  const page = await open('/', { account: null })
  // Returns a handle to the object inside the page, not a copy, so what the observer records later
  // can still be read at the end. `||=` keeps the value true once the sidebar text has appeared,
  // even if it vanishes in the next change.
  const seen = await page.evaluateHandle(() => {
    const seen = { sidebar: false }
    new MutationObserver(() => {
      seen.sidebar ||= document.body.textContent.includes('Usage Insights')
    }).observe(document.body, { childList: true, subtree: true })
    return seen
  })
  await page.getByLabel('Email address').fill('new@example.com')
  await page.getByRole('checkbox').check()
  await click(page, 'Send login code')
  await page.getByLabel('Login code').waitFor()
  // A missing code becomes an empty string, which then fails the length check with a clear
  // message.
  const code = servers.backend.codeFor('new@example.com') ?? ''
  expect(code).toHaveLength(8)
  // Types the eight characters as two groups of four with spaces around them, as a pasted code
  // might look. The field has to drop the three spaces.
  await page.getByLabel('Login code').fill(` ${code.slice(0, 4)} ${code.slice(4)} `)
  expect(await page.getByLabel('Login code').inputValue()).toBe(code)
  await screenshot(page, 'sign-in-code')

  // Holds back the script of the set-up, so that the gap between signing in and the first set-up
  // screen lasts long enough to be looked at.
  const held = new Promise<Route>((resolve) => void page.route('**/OnboardingFlow-*.js', resolve))
  await click(page, 'Verify & continue')
  const script = await held
  await page.locator('.animate-hop').first().waitFor()
  await script.continue()
  await title(page, "Let's set you up")
  expect(await seen.jsonValue()).toEqual({ sidebar: false })
})

pageTest('a user who cannot reach the backend can leave the sign-in screen again', async ({ open, servers }) => {
  const page = await open('/')
  await page.getByText('to dictate').waitFor()
  // The backend is refused only after the app has loaded once, and the reload then starts it
  // without a reachable backend.
  servers.steering.tell({ path: '/backend', refuse: true })
  await page.reload()
  await click(page, 'Sign in')
  await page.getByLabel('Email address').waitFor()
  await screenshot(page, 'sign-in-from-device')
  await click(page, 'Continue without signing in')
  await page.getByText('Vudedir Local keeps working').waitFor()
})

pageTest('the sign-in screen follows the theme', async ({ open }) => {
  for (const look of looks({ theme: 'light', language: 'en' }, { theme: 'dark', language: 'en' })) {
    const page = await open('/', { ...look, account: null })
    expect(await page.evaluate(() => getComputedStyle(document.body).colorScheme)).toBe(look.theme)
    await screenshot(page, 'sign-in')
  }
})
