import type { Locator, Page } from 'playwright-core'

/** How long an undo toast stays. */
export const UNDO_TOAST_MS = 4000

/** From here on the page's timers run only when the test advances `page.clock`, so no toast expires on a slow machine. */
export async function pauseClock(page: Page): Promise<void> {
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
}

/** Presses a row's delete button on a page with a paused clock, and returns the toast's Undo button. */
export async function deleteRow(deleteButton: Locator): Promise<Locator> {
  const page = deleteButton.page()
  // An earlier toast may still be fading out.
  await page.clock.runFor(1000)
  await deleteButton.press('Enter')
  // The toast is added by a timer.
  await page.clock.runFor(1)
  const undo = page.getByRole('button', { name: 'Undo', exact: true })
  await undo.waitFor()
  return undo
}
