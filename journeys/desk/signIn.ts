import type { Page } from 'playwright-core'
import type { Servers } from '../../servers/start'

const EMAIL = 'ada@example.com'

/** Signs somebody in with the code that they would find in their mail. */
export async function signIn(page: Page, servers: Servers) {
  await page.getByLabel('Email address').fill(EMAIL)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Send login code' }).click()
  const code = page.getByLabel('6-digit code')
  await code.waitFor()
  await code.fill(servers.backend.codeFor(EMAIL) ?? '')
  await page.getByRole('button', { name: 'Verify & continue' }).click()
  await isSignedIn(page)
}

/** The sidebar names the account whose session is in use. */
export const isSignedIn = (page: Page) => page.getByText(EMAIL).waitFor()
