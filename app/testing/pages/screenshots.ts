import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { UI_LANGUAGES, type UiLanguage } from '../../src/shared/uiLanguage'

interface Look {
  theme: 'light' | 'dark'
  language: UiLanguage
}

/** Options for `open`: the looks that a test's assertions need, or all six when screenshots are being taken. */
export function looks(...needed: Look[]): Look[] {
  if (!process.env.SHOTS) return needed
  return (['light', 'dark'] as const).flatMap((theme) => UI_LANGUAGES.map((language) => ({ theme, language })))
}

/** For layout checks: every language once, since the theme changes only colours. */
export const LOOKS = looks(
  { theme: 'light', language: 'en' },
  { theme: 'light', language: 'fr' },
  { theme: 'dark', language: 'de' },
)

/**
 * Saves NAME-THEME-LANGUAGE.png in the folder named by the environment variable `SHOTS`. Does nothing if that is unset.
 */
export async function screenshot(page: Page, name: string): Promise<void> {
  if (!process.env.SHOTS) return
  const look = await page.evaluate(() => [document.documentElement.dataset.theme, document.documentElement.lang])
  const file = `${[name, ...look].filter(Boolean).join('-')}.png`
  await page.screenshot({ path: join(process.env.SHOTS, file), animations: 'disabled' })
}

/** The texts of everything on the page that is wider than its box. Text shortened with an ellipsis does not count. */
export const findOverflows = (page: Page): Promise<string[]> =>
  page.locator('main *').evaluateAll((elements) =>
    elements
      .filter((element) => element instanceof HTMLElement && element.clientWidth > 1)
      // A borderless button may reach a little into the padding, so that its content lines up with the text above it.
      .filter((element) => element.scrollWidth > element.clientWidth + 8)
      .filter((element) => getComputedStyle(element).textOverflow !== 'ellipsis')
      .map((element) => element.textContent.slice(0, 80)),
  )
