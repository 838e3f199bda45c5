import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'

/** Finds the pages of the running application by the beginning of their address. */
export function createPageFinder(settingsFolder: string) {
  let browser: Browser | undefined

  return async (address: string) => {
    const [port, path] = readFileSync(join(settingsFolder, 'Chromium/DevToolsActivePort'), 'utf8').split('\n')
    // Connecting waits for the page, so that nobody meddles while its window is being made.
    const list = await fetch(`http://127.0.0.1:${port}/json/list`)
    const pages: { url: string }[] = await list.json()
    if (!pages.some(({ url }) => url.startsWith(address))) return undefined

    if (!browser?.isConnected()) browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`)
    const [context] = browser.contexts()
    return context?.pages().find((page) => page.url().startsWith(address))
  }
}
