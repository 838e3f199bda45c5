/** The sync section of the Account tab, as page tests and journeys use it. The interface must be in English. */
import type { Page } from 'playwright-core'
import { submitDialog } from './pages/forms'

export const SYNC_SETTINGS = '/settings?tab=account'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

export const goTo = (page: Page, route: string) => page.evaluate((hash) => location.assign(hash), `#${route}`)

export const isSynced = (page: Page) => page.getByText('Last synced:').waitFor()

/** Includes the history. Returns the recovery key after the first sync. */
export async function turnOnSyncInPage(page: Page): Promise<string> {
  await button(page, 'Turn on encrypted sync').click()
  await page.getByLabel('I understand').check()
  await button(page, 'Turn on').click()
  const recoveryKey = await page.locator('code').innerText()
  await page.getByLabel('I have saved').check()
  await submitDialog(page)
  await isSynced(page)
  return recoveryKey
}

export async function connectWithKey(page: Page, recoveryKey: string): Promise<void> {
  await button(page, 'Turn on encrypted sync').click()
  await submitDialog(page, recoveryKey)
  await isSynced(page)
}
