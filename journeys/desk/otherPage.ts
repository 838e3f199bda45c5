import type { Page } from 'playwright-core'
import { until } from './until'

/** The page of a small window, by the end of its address. */
export const otherPage = (main: Page, address: string) =>
  until(`the page ${address}`, () =>
    main
      .context()
      .pages()
      .find((page) => page.url().endsWith(address)),
  )
