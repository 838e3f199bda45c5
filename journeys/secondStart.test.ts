/*
 * Starts the application again while it runs or after a kill, and checks which instance carries
 * on. The recorded start-up steps cover more than one start, so the checks look at the end of the
 * list or count a step.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Vudedir } from './desk/vudedir'
import { journey } from './journey'

journey('a second instance forwards its sign-in link and exits', async ({ vudedir }) => {
  const page = await vudedir.mainPage()
  // The handle keeps pointing at the array in the page, so links that arrive later can still be
  // read. The listener has to exist before the second start.
  const received = await page.evaluateHandle(() => {
    const links: unknown[] = []
    window.vudedirAuth.onDeepLink((link) => links.push(link))
    return links
  })

  const code = await vudedir.startAgain('vudedir://auth#access_token=first&refresh_token=second&state=third')
  expect(code).toBe(0)
  const link = { accessToken: 'first', refreshToken: 'second', state: 'third' }
  await expect.poll(() => received.jsonValue()).toMatchObject([link])
  expect(vudedir.startupSteps().slice(-3)).toEqual([
    'bootstrap:start',
    'bootstrap:provenance',
    'bootstrap:second-instance',
  ])
})

journey('a second instance with the restart task restarts the running application, once', async ({ vudedir }) => {
  const firstPage = await vudedir.mainPage()
  await vudedir.startAgain('--jump-task=restart-application')
  // A task carried over by the restart would run before the new page exists.
  await expectNewPage(vudedir, firstPage)
})

journey('a killed application does not block the next start', async ({ vudedir }) => {
  const firstPage = await vudedir.mainPage()
  vudedir.killAndStart()
  await expectNewPage(vudedir, firstPage)
})

/**
 * Waits for the old page to close before asking for the main page, which could otherwise still be
 * the old one. Exactly two lifecycle starts are allowed: the first run and its replacement. A
 * third would mean that the restart repeated itself.
 */
async function expectNewPage(vudedir: Vudedir, firstPage: Page) {
  await expect.poll(() => firstPage.isClosed()).toBe(true)
  const newPage = await vudedir.mainPage()
  await expect.poll(() => newPage.textContent('body')).toContain('Vudedir')
  expect(vudedir.startupSteps().filter((step) => step === 'lifecycle:start')).toHaveLength(2)
}
