import type { Page } from 'playwright-core'
import { until } from './until'

/** Finds the page of a secondary window by the end of its URL (without the route), once it has loaded. */
export async function otherPage(main: Page, address: string) {
  const page = await until(`the page ${address}`, () =>
    main
      .context()
      .pages()
      .find((page) => page.url().replace(/#.*/, '').endsWith(address)),
  )
  await page.waitForLoadState()
  return page
}
