import type { Page } from 'playwright-core'

/** Replaces the account's history and reloads the main page on a page that does not show it. */
export async function reloadWithHistory(page: Page, length: number) {
  await page.evaluate(async (length) => {
    const account = localStorage.getItem('vudedir-active-namespace') ?? ''
    const text = 'The quarterly report shows that the team has met nearly all of its goals. '.repeat(3)
    const entries = Array.from({ length }, (_, index) => ({
      timestamp: 1.7e12 + index * 60_000,
      text,
      serviceMode: 'cloud' as const,
    }))
    await window.desktopAPI.setTranscriptionHistory(account, entries)
    // Without this, the account's data file would restore the entries of the last run.
    await window.desktopAPI.deletePersistentData(account).catch(() => {})
    window.location.hash = '/glossary'
  }, length)
  await page.reload()
  await page.getByRole('heading', { level: 1 }).waitFor()
}
