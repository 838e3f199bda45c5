import type { Page } from 'playwright-core'
import { createAccount, TEST_EMAIL } from '../../app/testing/accounts'
import type { Servers } from '../../servers/start'

/** Signs a user in with the code that would be e-mailed. Onboarding is marked complete unless `isNew` is set. */
export async function signIn(page: Page, servers: Servers, { email = TEST_EMAIL, isNew = false } = {}) {
  if (!isNew) await createAccount(servers, email)
  await page.getByLabel('Email address').fill(email)
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: 'Send login code' }).click()
  const code = page.getByLabel('Login code')
  await code.waitFor()
  await code.fill(servers.backend.codeFor(email) ?? '')
  await page.getByRole('button', { name: 'Verify & continue' }).click()
  await code.waitFor({ state: 'detached' })
  if (!isNew) await isSignedIn(page, email)
}

/** The sidebar names the account whose session is in use. */
export const isSignedIn = (page: Page, email = TEST_EMAIL) => page.getByText(email).waitFor()
