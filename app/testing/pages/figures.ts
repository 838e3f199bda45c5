import type { Page } from 'playwright-core'

/** The page's figure cards: each value by its title. */
export const readFigures = (page: Page): Promise<Record<string, string | undefined>> =>
  page
    .locator('dt')
    .evaluateAll((titles) =>
      Object.fromEntries(titles.map((title) => [title.textContent, title.nextElementSibling?.textContent])),
    )
