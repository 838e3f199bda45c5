import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { looks, pageTest, screenshot } from '../../../../../testing/pages'

const ACCOUNT_TAB = '/settings?tab=account'
/**
 * The mode is set both on the device and in the profile, so the two agree when the page opens.
 */
const OWN_KEY = {
  deviceSettings: { 'vudedir-device-provider-mode': 'bring-your-key' },
  profile: { service_mode: 'bring-your-key', provider_choice: 'bring-your-key' },
}
const ENTRY = { timestamp: 1, text: 'Hello.', status: 'completed' } as const

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * All of the window's local storage as one string, so a test can look for a value without knowing
 * its key. Quotes inside stored JSON would be escaped a second time here, hence loose matches on
 * parts of the text.
 */
const windowStorage = (page: Page) => page.evaluate(() => JSON.stringify({ ...localStorage }))

/**
 * The button that opens the dialog and the one that confirms have the same name, so the second is
 * looked up inside the dialog.
 */
async function confirmDeletion(page: Page) {
  await button(page, 'Delete Account').click()
  await page.getByLabel('Type DELETE').fill('DELETE')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete Account' }).click()
}

/** The local backend has no Apple sign-in, so the user's record is patched in the response. */
const withAppleIdentity = (fields: object) => (page: Page) =>
  page.route('**/auth/v1/user*', async (route) => {
    // `fields` is spread last and read anew for each request. It can therefore override the
    // defaults, and a test that keeps the object can change later answers by changing it.
    const identities = [{ provider: 'apple' }]
    await route.fulfill({ json: { created_at: '2026-01-05T09:00:00Z', identities, ...fields } })
  })

pageTest('changes the data region, and keeps the dialog open when that fails', async ({ open, main, servers }) => {
  const page = await open(ACCOUNT_TAB, { profile: { region_preference: 'eu' } })
  await page.getByText('EU Routing').waitFor()
  await button(page, 'Manage Routing').click()
  await page.getByRole('radio', { name: 'Global routing' }).click()

  // The first save gets a 500, whose message must appear in the dialog that stayed open. After
  // `forget`, the same button saves for real, without the region being chosen again.
  servers.steering.tell({ path: '/backend/rest/v1/profiles', answer: { status: 500, body: { message: 'Not now' } } })
  await button(page, 'Save Routing').click()
  await page.getByRole('dialog').getByText('Not now').waitFor()
  servers.steering.forget()
  await button(page, 'Save Routing').click()

  // A successful save leaves for the start page after a short delay, so arriving there shows that
  // the save is complete and the stores below can be checked.
  await page.waitForURL(/#\/$/)
  expect(main.received('settings-update')).toContainEqual(['data_routing_preference', 'global'])
  expect(await windowStorage(page)).toContain('::preferredRegion":"global"')
  const { rows } = await servers.backend.database.query('select region_preference from profiles')
  expect(rows).toEqual([{ region_preference: 'global' }])
})

pageTest('the data region shows in every mode, but can be changed only in Cloud mode', async ({ open }) => {
  // The inner spread is needed because the new `profile` replaces the one from `OWN_KEY` as a
  // whole, and `service_mode` would be lost with it.
  const page = await open(ACCOUNT_TAB, { ...OWN_KEY, profile: { ...OWN_KEY.profile, region_preference: 'eu' } })
  await page.getByText('EU Routing').waitFor()
  expect(await button(page, 'Manage Routing').isDisabled()).toBe(true)
})

pageTest('shows the account when its record cannot be fetched, and signs out', async ({ open, main, servers }) => {
  const page = await open('/settings')
  await page.getByText('ada@example.com').waitFor()
  // The refusal starts once the address is on the page, so the session is already in place and the
  // account tab has to manage without a fresh record.
  servers.steering.tell({ path: '/backend/auth/v1/user', refuse: true })
  await page.getByRole('tab', { name: 'Account' }).click()
  await page.getByText('Account created').waitFor()
  servers.steering.forget()

  // The wait for the load starts before the click, since a reload that came quickly would
  // otherwise be missed.
  await Promise.all([page.waitForEvent('load'), button(page, 'Sign Out').click()])
  await page.getByLabel('Email address').waitFor()
  expect(main.secrets.session).toBeNull()
})

pageTest('offers only the local data without a session', async ({ open, account }) => {
  const profile = { tos_accepted_at: 'x', privacy_accepted_at: 'x', onboarding_completed_at: 'x' }
  // There is no session here, but the device still holds a profile under the account's id.
  const deviceSettings = { 'vudedir-device-profile': { userId: account.id, profile } }
  const page = await open(ACCOUNT_TAB, { account: null, deviceSettings })
  await page.getByText('You are not signed in.').waitFor()
  await button(page, 'Local data and backup').waitFor()
  expect(await button(page, 'Delete Account').count()).toBe(0)
  await screenshot(page, 'account-signed-out')
})

pageTest('a refused deletion changes nothing on this computer', async ({ open, main, servers }) => {
  const page = await open(ACCOUNT_TAB, { settings: { smart_glossary: ['Katrin'] } })
  await button(page, 'Delete Account').click()
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Delete Account' })
  // The word must match exactly: neither lower case nor a trailing space is accepted. Enter is
  // pressed each time as well, because the key handler has its own check apart from the disabled
  // button.
  for (const typed of ['delete', 'DELETE ']) {
    await page.getByLabel('Type DELETE').fill(typed)
    expect(await confirm.isDisabled()).toBe(true)
    await page.keyboard.press('Enter')
  }
  await page.getByLabel('Type DELETE').fill('DELETE')
  // The paths are refused only after the wrong words were tried, so the one attempt that gets
  // through is the one that fails.
  for (const path of ['/backend/functions', '/backend/rest']) servers.steering.tell({ path, refuse: true })
  await page.keyboard.press('Enter')

  await page.getByRole('dialog').getByText('Failed to delete account.').waitFor()
  await screenshot(page, 'account-delete-failed')
  expect(await page.getByLabel('Type DELETE').inputValue()).toBe('DELETE')
  // The glossary word stands for the local data: it must still be there, and no deletion of stored
  // files may have been requested.
  expect(await windowStorage(page)).toContain('Katrin')
  expect(main.received('storage-delete')).toEqual([])
})

pageTest('a deletion wipes the deleted account, not the signed-out one', async ({ open, main, account }) => {
  // Keys and auto-launch belong to the computer rather than the account's namespace, so they are
  // filled in to show that the deletion clears them too.
  Object.assign(main.secrets, { openAiKey: 'sk-1', geminiKey: 'AIza1' })
  main.answer('set-auto-launch-enabled', (isOn) => isOn)
  const page = await open(ACCOUNT_TAB, { settings: { smart_glossary: ['Katrin'] }, history: [ENTRY] })
  await confirmDeletion(page)
  // Registered before the toast is awaited, so that the reload, which follows about two seconds
  // later, cannot slip by unnoticed.
  const reload = page.waitForEvent('load')
  await page.getByText('Your account and all associated cloud data have been deleted.').waitFor()
  await reload

  const namespace = `user-${account.id}`
  expect(await windowStorage(page)).not.toMatch(new RegExp(`${account.id}|${account.email}|Katrin`))
  // The namespace is read before the deletion signs out. Read afterwards, it would no longer be
  // this account's, and the wrong data would be wiped.
  expect(main.received('storage-delete')).toEqual([[{ accountId: namespace, keptRecordings: [] }]])
  expect([main.histories.has(namespace), main.dataFiles.has(namespace)]).toEqual([false, false])
  expect(main.secrets).toEqual({ openAiKey: '', geminiKey: '', session: null })
  expect(main.received('set-auto-launch-enabled')).toEqual([[false]])
})

pageTest('an incomplete deletion leaves a warning that stays', async ({ open, main, servers }) => {
  // Both halves fail: the 404 leaves the account in place without rejecting the deletion, and
  // `storage-delete` reports an error. The single toast then carries both warnings.
  servers.steering.tell({ path: '/backend/functions', answer: { status: 404, body: {} } })
  main.answer('storage-delete', () => ({ success: false, error: 'EBUSY' }))
  const page = await open(ACCOUNT_TAB, { prepare: (page) => page.clock.install() })
  await confirmDeletion(page)
  await page.getByText('could not be removed from this computer').waitFor()
  // A minute of page time goes far past the two-second reload of a complete deletion, so a warning
  // still visible now has neither expired nor been reloaded away.
  await page.clock.runFor(60_000)
  await page.getByText('the account itself could not be removed').waitFor()
  await screenshot(page, 'account-delete-incomplete')
})

pageTest('an account made with Apple changes its sign-in address', async ({ open, account }) => {
  // A copy that the patched route reads on each request. Changing it below plays the part of the
  // backend's record changing.
  const user: Record<string, unknown> = { ...account }
  const page = await open(ACCOUNT_TAB, { prepare: withAppleIdentity(user) })
  await button(page, 'Change sign-in email').click()
  const field = page.getByLabel('New sign-in email')
  // This differs from the current address only by a leading space and letter case, so it counts as
  // the same and cannot be sent.
  await field.fill(' ADA@example.com')
  expect(await button(page, 'Send confirmation').isDisabled()).toBe(true)

  // The newer route wins over the patched one, but for a single request. The next attempt reaches
  // the patched route again.
  const refusal = { status: 422, json: { code: 422, error_code: 'email_exists', msg: 'Taken' } }
  await page.route('**/auth/v1/user*', (route) => route.fulfill(refusal), { times: 1 })
  await field.fill('grace@example.com')
  await field.press('Enter')
  await page.getByText('This email already belongs to another account.').waitFor()

  // Set before sending, so the answer to the update names the pending address. `email` is still
  // the old one, which makes the first check report that it is waiting.
  user.new_email = 'new@example.com'
  await field.fill('new@example.com')
  const [request] = await Promise.all([page.waitForRequest('**/auth/v1/user*'), field.press('Enter')])
  expect([request.method(), request.postDataJSON().email]).toEqual(['PUT', 'new@example.com'])
  await button(page, 'Check confirmation').click()
  await page.getByText('The email change is still pending.').waitFor()

  // The capital N shows that confirmation ignores letter case. An undefined `new_email` drops out
  // of the JSON, so nothing is pending and the check button goes away.
  Object.assign(user, { email: 'New@example.com', new_email: undefined })
  await button(page, 'Check confirmation').click()
  await page.getByText('Sign-in email updated.').waitFor()
  expect(await button(page, 'Check confirmation').count()).toBe(0)
})

for (const look of looks({ theme: 'light', language: 'en' })) {
  pageTest(`the tab and its dialogs open: ${look.theme}, ${look.language}`, async ({ open, account }) => {
    // Openers are found by class or position, because their texts change with the language. In
    // Cloud mode the second button of the panel manages the routing; with an own key the support
    // card comes first, so its first button opens the donation dialog.
    async function showDialog(page: Page, opener: Parameters<Page['locator']>[0], name: string) {
      await page.locator(opener).click()
      await page.getByRole('dialog').waitFor()
      await screenshot(page, name)
    }
    const cloud = await open(ACCOUNT_TAB, look)
    await cloud.locator('button.text-danger-text').waitFor()
    await screenshot(cloud, 'account')
    await showDialog(cloud, 'button.text-danger-text', 'account-delete')
    await cloud.keyboard.press('Escape')
    await showDialog(cloud, '[role=tabpanel] button >> nth=1', 'account-routing')

    const ownKey = await open(ACCOUNT_TAB, {
      ...look,
      ...OWN_KEY,
      // The donation address must exist before the page's own scripts run, or the support card
      // renders nothing. The pending address makes the confirmation instructions show without any
      // request being sent.
      async prepare(page) {
        await page.addInitScript('window.VUDEDIR_DONATION_URL = "https://example.com/donate"')
        await withAppleIdentity({ ...account, new_email: 'new@example.com' })(page)
      },
    })
    await ownKey.getByText('new@example.com').waitFor()
    await screenshot(ownKey, 'account-own-key')
    await showDialog(ownKey, '[role=tabpanel] button >> nth=0', 'account-donation')
  })
}
