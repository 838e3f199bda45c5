import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'
import { PAGES } from '../../scripts/localServices'

/** The other windows load their own HTML files. */
function isMainPage(address: string) {
  const file = address.replace(/[?#].*/, '')
  return file === `http://${PAGES}/` || file.endsWith('/build/pages/index.html')
}

/** Looks for the main page of the application that uses this settings folder. */
export function createMainPageFinder(settingsFolder: string) {
  let browser: Browser | undefined

  return async () => {
    const [port, path] = readFileSync(join(settingsFolder, 'Chromium/DevToolsActivePort'), 'utf8').split('\n')
    // Waits for the page before connecting, so that the connection does not interfere with creating its window.
    const list = await fetch(`http://127.0.0.1:${port}/json/list`)
    const pages: { url: string }[] = await list.json()
    if (!pages.some(({ url }) => isMainPage(url))) return undefined

    // By default, each connection has a temporary folder, which stays if this process is stopped.
    const options = { artifactsDir: settingsFolder }
    if (!browser?.isConnected()) browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`, options)
    const [context] = browser.contexts()
    return context?.pages().find((page) => isMainPage(page.url()))
  }
}
