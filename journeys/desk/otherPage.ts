import type { Page } from 'playwright-core'
import { until } from './until'

/** Finds the page of a secondary window by the end of its URL. */
export const otherPage = (main: Page, address: string) =>
  until(`the page ${address}`, () =>
    main
      .context()
      .pages()
      .find((page) => page.url().endsWith(address)),
  )
