import { expect } from 'vitest'
import { journey } from './journey'

journey('the main page can neither leave for a foreign address nor open a window', async ({ desk, vudedir }) => {
  const page = await vudedir.mainPage()
  const address = page.url()

  await page.evaluate(() => {
    location.href = 'https://example.com/away'
  })
  await expect.poll(desk.openedLinks).toEqual(['https://example.com/away'])
  expect(await page.evaluate(() => window.open('https://example.com/window'))).toBeNull()
  await expect.poll(desk.openedLinks).toHaveLength(2)
  expect(page.url()).toBe(address)
  const shown = page
    .context()
    .pages()
    .map((other) => other.url())
  // The application's own windows have addresses that begin like the main page's.
  expect(shown.filter((other) => other.startsWith('http') && !other.startsWith(address))).toEqual([])
})
