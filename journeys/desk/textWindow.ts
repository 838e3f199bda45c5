import { createWriteStream } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { press } from './keyboard'
import { until } from './until'

export type TextWindow = Awaited<ReturnType<typeof openTextWindow>>

/** An unrelated program to dictate into: a single focused text field. It logs the keys and pastes it receives. */
export async function openTextWindow(environment: NodeJS.ProcessEnv, folder: string, log: string) {
  const browser = await chromium.launchPersistentContext(join(folder, 'letter'), {
    executablePath: '/usr/bin/chromium',
    headless: false,
    viewport: null,
    env: environment,
    args: ['--test-type', `--app=${new URL('textWindow.html', import.meta.url)}`, '--window-size=600,300'],
  })
  const page = browser.pages()[0] ?? (await browser.waitForEvent('page'))
  // The last messages arrive after the desk was closed and its files removed: a stream that is already open does not mind.
  const lines = createWriteStream(log, { flags: 'a' })
  page.on('console', (message) => lines.write(`${message.text()}\n`))
  browser.on('close', () => lines.end())
  const field = page.getByRole('textbox')
  await field.focus()
  // The window has the focus once a harmless key press reaches it.
  const heard = page.evaluate(() => new Promise((resolve) => addEventListener('keydown', resolve, { once: true })))
  let listens = false
  void heard.then(() => {
    listens = true
  })
  await until('the text window to receive keys', async () => {
    // The application takes the focus once more when its page has loaded.
    await page.bringToFront()
    await press(environment, 'End')
    return listens
  })
  return { page, text: () => field.inputValue() }
}
