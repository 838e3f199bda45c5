import { expect } from 'vitest'
import { journey } from './journey'

journey('a second start hands over its sign-in link and ends', async ({ vudedir }) => {
  const page = await vudedir.mainPage()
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

journey('a second start with the restart task restarts the running application, once', async ({ vudedir }) => {
  const lives = () => vudedir.startupSteps().filter((step) => step === 'lifecycle:start').length
  const firstPage = await vudedir.mainPage()

  await vudedir.startAgain('--jump-task=restart-application')
  await expect.poll(() => firstPage.isClosed()).toBe(true)
  // A task that came along with the restart would run before the new page is there.
  const newPage = await vudedir.mainPage()
  await expect.poll(() => newPage.textContent('body')).toContain('Vudedir')
  expect(lives()).toBe(2)
})
