/*
 * Follows a sign-in through restarts, a foreign sign-in link, a sign-out and a missing credential
 * store. A restart ends the old page, so the checks continue on the page that restart returns.
 */
import { expect, inject } from 'vitest'
import { restart } from './desk/restart'
import { isSignedIn, signIn } from './desk/signIn'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

journey('a user stays signed in until they sign out', async ({ vudedir, servers }) => {
  await signIn(await vudedir.mainPage(), servers)
  let page = await restart(vudedir)
  await isSignedIn(page)

  // Listening starts before the link is sent, so the message cannot be missed. Waiting for it
  // ensures that the next check sees the state after the refusal.
  const refusal = page.waitForEvent('console', (message) => message.text().includes('magic link'))
  await vudedir.startAgain('vudedir://auth#access_token=made&refresh_token=up&state=anything')
  await refusal
  await isSignedIn(page)

  // The sign-out has to work while the backend refuses. The returned function ends the refusal
  // before the restart.
  const connect = servers.steering.tell({ path: '/backend', refuse: true })
  await page.getByTitle('Logout').click()
  await page.getByLabel('Email address').waitFor()
  connect()
  page = await restart(vudedir)
  await page.getByLabel('Email address').waitFor()
})

journey('without a credential store, a sign-in lasts until the application quits', async ({ desk, servers }) => {
  Object.assign(desk.environment, { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  expect(vudedir.mainLog()).toContain('secure storage unavailable')
  // Left without await so that the assertion below can receive the rejection.
  const saving = page.evaluate(() => window.vudedirSecureStorage.saveApiKey('sk-test'))
  await expect(saving).rejects.toThrow('Secure storage is unavailable.')

  const restarted = await restart(vudedir)
  await restarted.getByRole('button', { name: 'Sign in' }).click()
  await signIn(restarted, servers)
})
