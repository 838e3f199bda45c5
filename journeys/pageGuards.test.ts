/*
 * Tries to leave the main page from inside the page, then checks from outside where the attempt
 * ended up. The first journey compares the links the desk recorded with the page's own address.
 * The second starts its own application from the built copy, because the environment has to change
 * before the start.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { expect, inject } from 'vitest'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

journey('the main page can neither navigate to an external URL nor open a window', async ({ desk, vudedir }) => {
  const page = await vudedir.mainPage()
  // Routes live in the hash, so a change of route must not count as leaving the page.
  const addressWithoutRoute = () => page.url().replace(/#.*/, '')
  const address = addressWithoutRoute()

  await page.evaluate(() => {
    location.href = 'https://github.com/away'
  })
  // Waiting for the first link here means that the second entry can only come from window.open.
  await expect.poll(desk.openedLinks).toEqual(['https://github.com/away'])
  expect(await page.evaluate(() => window.open('https://github.com/window'))).toBeNull()
  await expect.poll(desk.openedLinks).toHaveLength(2)
  expect(addressWithoutRoute()).toBe(address)
  const shown = page
    .context()
    .pages()
    .map((other) => other.url())
  // The URLs of the application's own windows start with the main page's URL.
  expect(shown.filter((other) => other.startsWith('http') && !other.startsWith(address))).toEqual([])
})

journey(
  'an installed application loads its own files, and neither reads nor shows any other',
  async ({ desk, servers }) => {
    const file = join(desk.home, 'foreign.html')
    writeFileSync(file, '<p>Foreign</p>')
    const foreign = pathToFileURL(file).href
    Object.assign(desk.environment, { NODE_ENV: 'production' })
    const vudedir = await startVudedir(desk, servers, inject('built'))
    const page = await vudedir.mainPage()
    await page.getByRole('textbox').waitFor()
    const address = page.url()
    expect(address).toMatch(/^file:/)

    const canRead = (url: string) =>
      page.evaluate(
        (url) =>
          fetch(url).then(
            () => true,
            () => false,
          ),
        url,
      )
    // The first result shows that fetch can read file URLs here, so the second is a refusal and
    // not a general failure.
    expect([await canRead(address), await canRead(foreign)]).toEqual([true, false])
    await page.evaluate((url) => location.assign(url), foreign)
    // The log line shows that the attempt has been dealt with. Without this wait, the URL check
    // could pass too early.
    await expect.poll(vudedir.mainLog).toContain(`Blocked unauthorized navigation to: ${foreign}`)
    expect(page.url()).toBe(address)
    expect(await page.evaluate(() => window.desktopAPI.getAppVersion())).toMatch(/^\d/)
  },
)
