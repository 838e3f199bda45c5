import type { Page } from 'playwright-core'
import type { Servers } from '../../servers/start'

/** Redirects the page's vendor requests to the local server. */
export const redirectOpenAi = (page: Page, servers: Servers) =>
  page.route('https://api.openai.com/v1/**', async (route) => {
    const url = route.request().url().replace('https://api.openai.com/v1', servers.addresses.openai)
    try {
      await route.fulfill({ response: await route.fetch({ url }) })
    } catch {
      // The server is unreachable, which the page should see as such, or the test has ended and the page is gone.
      await route.abort().catch(() => {})
    }
  })
