/*
 * Cuts the power at a moment when recent changes could still be lost, and checks what the next
 * start shows. Both journeys go through signOutAda, which leaves the sign-in form open and Ada's
 * history on disk. A page belongs to one run of the application, so after a restart the code asks
 * for the main page again.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { storedSetting, submitDialog } from '../app/testing/pages/forms'
import type { Servers } from '../servers/start'
import { isDataFileWritten } from './desk/dataFile'
import { isSignedIn, signIn } from './desk/signIn'
import type { Vudedir } from './desk/vudedir'
import { journey } from './journey'

const PRIVATE = 'Private words of Ada.'
const goTo = (page: Page, route: string) => page.evaluate((hash) => window.location.assign(`#${hash}`), route)

/** Chromium writes its storage so late that a power cut now takes it back to the time before the sign-out. */
async function signOutAda(vudedir: Vudedir, servers: Servers) {
  let page = await vudedir.mainPage()
  await signIn(page, servers)
  await page.evaluate(async (text) => {
    const account = localStorage.getItem('vudedir-active-namespace') ?? ''
    await window.desktopAPI.setTranscriptionHistory(account, [{ timestamp: Date.now(), text }])
  }, PRIVATE)
  // A quit writes everything to disk.
  await vudedir.quitAndStart()
  page = await vudedir.mainPage()
  await isSignedIn(page)
  // Proves that the text was on disk before the sign-out. Otherwise its absence at the end would
  // prove nothing.
  await page.getByText(PRIVATE).waitFor()
  await page.getByTitle('Logout').click()
  await page.getByLabel('Email address').waitFor()
  return page
}

journey('a power cut does not undo a sign-out', async ({ vudedir, servers }) => {
  await signOutAda(vudedir, servers)
  await vudedir.cutPowerAndStart()
  const page = await vudedir.mainPage()
  await page.getByLabel('Email address').waitFor()
})

journey('a power cut undoes neither a change of account nor its last change', async ({ vudedir, servers }) => {
  let page = await signOutAda(vudedir, servers)
  await signIn(page, servers, { email: 'ben@example.com' })
  await goTo(page, '/glossary')
  await page.getByRole('button', { name: 'Add term', exact: true }).press('Enter')
  await submitDialog(page, 'Katrin')
  await page.getByText('Katrin').waitFor()
  // The power cut must not race with the write of the new term.
  await expect.poll(() => isDataFileWritten(page)).toBe(true)
  // With the backend refusing, the account and the term have to come from this computer.
  servers.steering.tell({ path: '/backend', refuse: true })
  await vudedir.cutPowerAndStart()

  page = await vudedir.mainPage()
  await page.getByText('Vudedir Local keeps working').waitFor()
  await expect.poll(() => storedSetting(page, 'smart_glossary')).toEqual(['Katrin'])
  await goTo(page, '/history')
  // Ada's account has an entry in its history, so an empty one shows that the application did not
  // fall back to her account.
  await page.getByText('No history yet.').waitFor()
})
