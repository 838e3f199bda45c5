/*
 * Drives the sync section of Settings in a browser page against test servers, and checks results
 * in the page, in the account's rows of `sync_records` and in the key store `main.syncKeys`. A
 * second device is imitated without a page: it runs the sync engine with stores in memory and
 * shares only the account with the page. Since sync goes on in the background after a click,
 * results that take time are polled. The tests go from consent and the recovery key through
 * failures, wiping and import to the layout of each step.
 */
import { describe, expect } from 'vitest'
import type { Servers } from '../../../../../servers/start'
import type { TestAccount } from '../../../../testing/accounts'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { storedSetting, submitDialog } from '../../../../testing/pages/forms'
import { connectSyncApi, createMemoryKeyStore, createMemoryStateStore } from '../../../../testing/syncApi'
import {
  button,
  connectWithKey,
  goTo,
  isSynced,
  SYNC_SETTINGS,
  turnOnSyncInPage,
} from '../../../../testing/syncSection'
import { runSync } from '../../../services/sync/syncEngine'
import { enableSync, loadSyncKeys } from '../../../services/sync/syncSetup'
import type { SyncKeys } from '../../../shared/sync/syncCrypto'
import { LIST_CATEGORIES, type SyncCategory, toEntries } from '../../../shared/sync/syncPayloads'

/**
 * Sorted by `seq`, so that tests can compare whole lists. A row marked as deleted is still
 * returned, which tells a deletion made known to other devices from a row that is gone.
 */
const readRows = async ({ backend }: Servers, { id }: TestAccount) =>
  (await backend.database.query('select category, deleted from sync_records where user_id = $1 order by seq', [id]))
    .rows

/** Another device, on which sync has just been turned on. */
async function openOtherDevice(servers: Servers, account: TestAccount) {
  const stateStore = createMemoryStateStore()
  const device = {
    ...(await connectSyncApi(servers, account)),
    userId: account.id,
    keyStore: createMemoryKeyStore(),
    stateStore,
  }
  const { recoveryKey } = await enableSync(device)
  // The cast relies on `enableSync` having just stored the keys in this key store.
  const keys = (await loadSyncKeys(device.keyStore)) as SyncKeys
  // Syncs the given lists as the whole local data of this device. A category left out reads as
  // empty, so a test that sends several times has to include what it sent before.
  function send(lists: Partial<Record<SyncCategory, object[]>>) {
    const read = (category: SyncCategory) => toEntries(category, lists[category] ?? [])
    // Nothing is reported as missing, and whatever the run pulls is dropped, because `apply` does
    // nothing.
    const local = { read, isMissing: () => false, apply() {}, async flush() {} }
    return runSync({ ...device, keys, local, categories: LIST_CATEGORIES })
  }
  return { api: device.api, recoveryKey, send }
}

pageTest(
  'turning sync on needs consent, and the key stays visible until it is saved',
  async ({ open, servers, account }) => {
    const page = await open(SYNC_SETTINGS, {
      settings: { smart_glossary: ['Kubernetes'] },
      history: [{ timestamp: 1, text: 'Hi.' }],
    })
    await button(page, 'Turn on encrypted sync').press('Enter')
    await page.getByLabel('Include dictation history').uncheck()
    // With history left out, consent is still required before the button works.
    expect(await button(page, 'Turn on').isDisabled()).toBe(true)
    await page.getByLabel('I understand').check()
    await button(page, 'Turn on').press('Enter')

    const key = await page.locator('code').innerText()
    // Neither Escape nor a click outside may close the dialog while the key is unsaved. The copy
    // button pressed next shows that it is still open.
    await page.keyboard.press('Escape')
    await page.mouse.click(5, 300)
    await button(page, 'Copy recovery key').press('Enter')
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(key)
    expect(await button(page, 'Done').isDisabled()).toBe(true)
    await page.getByLabel('I have saved').check()
    await submitDialog(page)
    await isSynced(page)
    // The history entry was left out of sync, so only the glossary word has a row.
    expect(await readRows(servers, account)).toEqual([{ category: 'glossary', deleted: false }])
    // Once the dialog is closed, the key may be neither in localStorage nor in the markup.
    expect(await page.evaluate(() => JSON.stringify(localStorage) + document.body.innerHTML)).not.toContain(key)

    await page.getByRole('switch', { name: 'Sync dictation history', checked: false }).press('Space')
    // The glossary row plus the one history entry make 2.
    await expect.poll(() => readRows(servers, account)).toHaveLength(2)

    await button(page, 'Turn off').click()
    await page.getByLabel('Also delete my synced data').check()
    await submitDialog(page)
    await button(page, 'Turn on encrypted sync').waitFor()
    // Deleting the synced data empties the server but leaves the local glossary as it was.
    expect([await readRows(servers, account), await storedSetting(page, 'smart_glossary')]).toEqual([
      [],
      ['Kubernetes'],
    ])
  },
)

pageTest('failures are explained where they happen', async ({ open, main, servers, account }) => {
  const page = await open(SYNC_SETTINGS)
  // Returns the function that ends the refusal, which is why each refusal below is followed by its
  // own `reconnect()`.
  const refuseSync = () => servers.steering.tell({ path: '/backend/rest/v1/sync_', refuse: true })
  let reconnect = refuseSync()
  await button(page, 'Turn on encrypted sync').click()
  await page.getByText('Could not reach the sync server.').waitFor()
  reconnect()

  // With sync already on elsewhere, the page asks for the existing recovery key instead of making
  // a new one.
  const other = await openOtherDevice(servers, account)
  await button(page, 'Turn on encrypted sync').click()
  // Has 5 characters instead of 16. The message must appear inside the dialog, which then still
  // takes the right key.
  await page.getByRole('textbox', { name: 'Recovery key' }).fill('short')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').getByText('A recovery key has 16 characters').waitFor()
  await submitDialog(page, other.recoveryKey)
  await isSynced(page)

  reconnect = refuseSync()
  await button(page, 'Sync now').click()
  await page.getByText('Sync failed: Could not reach the sync server.').waitFor()
  await screenshot(page, 'sync-failed')
  reconnect()

  // Imitates a device that has lost its key: the next sync must ask for it again and then recover.
  main.syncKeys.clear()
  await button(page, 'Sync now').click()
  await button(page, 'Enter recovery key').click()
  await submitDialog(page, other.recoveryKey)
  await isSynced(page)

  // Sync ends here when the other device deletes everything, so the page has to explain this and
  // offer to turn it on again.
  await other.api.deleteAll()
  await button(page, 'Sync now').click()
  await page.getByText('It may have been turned off on another device.').waitFor()
  await button(page, 'Turn on encrypted sync').waitFor()
})

pageTest('a user without the recovery key starts over with a new one', async ({ open, servers, account }) => {
  const other = await openOtherDevice(servers, account)
  // Gives the account a row under the old key, so that starting over has something to delete.
  await other.send({ glossary: [{ term: 'Unreadable' }] })
  const page = await open(SYNC_SETTINGS)
  await button(page, 'Turn on encrypted sync').click()
  await button(page, 'Lost your recovery key?').click()
  await button(page, 'Delete and start over').click()
  await page.getByLabel('I understand').check()
  await button(page, 'Turn on').click()
  expect(await page.locator('code').innerText()).not.toBe(other.recoveryKey)
  // The old row is gone by the time the new key is shown, before that dialog is confirmed.
  expect(await readRows(servers, account)).toEqual([])
})

pageTest('open pages show synced changes and keep them on the next save', async ({ open, servers, account }) => {
  const other = await openOtherDevice(servers, account)
  const page = await open(SYNC_SETTINGS)
  await connectWithKey(page, other.recoveryKey)
  // Grows with each call of `arrives`, so that entries sent earlier are still part of the device's
  // data.
  const lists: Parameters<typeof other.send>[0] = {}
  // Opens the route and waits for its heading before the other device sends, so the text has to
  // appear in a page that is already open.
  async function arrives(route: string, heading: RegExp, additions: typeof lists, text: string) {
    await goTo(page, route)
    await page.getByRole('heading', { level: 1, name: heading }).waitFor()
    await other.send(Object.assign(lists, additions))
    // Announces a local save without making one, which prompts the page to sync.
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('local-data-saved')))
    await page.getByText(text).waitFor()
  }
  await arrives('/glossary', /glossary/i, { glossary: [{ term: 'Kubernetes' }] }, 'Kubernetes')
  await arrives('/commands', /commands/i, { voice_command: [{ trigger: 'sign off', replacement: 'Bye' }] }, 'sign off')
  await arrives('/memory', /memory/i, { ask_memory: [{ fact: 'Lives in Zürich' }] }, 'Lives in Zürich')

  // Adds a second fact below the one that came by sync. If the save worked from outdated text, the
  // first fact would be lost.
  await page.getByRole('textbox').press('Control+End')
  await page.keyboard.type('\nLikes tea')
  // One glossary word, one command and two facts make 4 rows, none of them deleted.
  const categories = ['glossary', 'voice_command', 'ask_memory', 'ask_memory']
  await expect
    .poll(() => readRows(servers, account))
    .toEqual(categories.map((category) => ({ category, deleted: false })))
})

pageTest('History offers to clear the other devices, too', async ({ open, servers, account }) => {
  const page = await open(SYNC_SETTINGS, { history: [{ timestamp: 1, text: 'Hello.' }] })
  await turnOnSyncInPage(page)
  await goTo(page, '/history')
  await button(page, 'Clear history').click()
  await page.getByLabel('Also delete it on my other devices').check()
  await screenshot(page, 'clear-everywhere')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Clear history' }).click()
  // The row stays and is marked as deleted, which is how other devices learn that the entry is
  // gone.
  await expect.poll(() => readRows(servers, account)).toEqual([{ category: 'history', deleted: true }])
})

describe('local data, while sync is on', () => {
  const settings = { smart_glossary: ['Kubernetes'] }
  const KEPT = { category: 'glossary', deleted: false }

  pageTest('is wiped during a run without deleting anything elsewhere', async ({ open, main, servers, account }) => {
    const page = await open(SYNC_SETTINGS, { settings })
    await turnOnSyncInPage(page)
    // The pull is never answered.
    await page.route('**/sync_records?*', () => {})
    // Starts waiting together with the click, so the request cannot slip by. From here on the sync
    // run hangs.
    await Promise.all([page.waitForRequest('**/sync_records?*'), button(page, 'Sync now').click()])
    await button(page, 'Local data and backup').click()
    await button(page, 'Delete Local Data').click()
    await page.getByRole('textbox').fill('DELETE')
    await page.keyboard.press('Enter')

    await expect.poll(() => storedSetting(page, 'smart_glossary')).toBeNull()
    await expect.poll(() => button(page, 'Turn on encrypted sync').isEnabled()).toBe(true)
    // This is queued after the run.
    await button(page, 'Turn on encrypted sync').click()
    await page.getByRole('heading', { name: 'Connect this device' }).waitFor()
    // The server still has the glossary row undeleted while the local key is gone: a local wipe
    // must not pass for deletions by the user.
    expect([await readRows(servers, account), main.syncKeys.size]).toEqual([[KEPT], 0])
  })

  pageTest('is not overwritten by an older data file when Settings opens', async ({ open, main }) => {
    // Holds what the page writes, so that the values are still there when Settings opens again.
    const durableValues: Record<string, string> = {}
    main.answer('durable-values:read', () => durableValues)
    main.answer('durable-values:write', (changes) => Boolean(Object.assign(durableValues, changes)))
    const page = await open(SYNC_SETTINGS, { settings })
    await turnOnSyncInPage(page)
    await goTo(page, '/history')
    // The button disappears when Settings is left. Only then may the answer for the data file
    // change.
    await button(page, 'Sync now').waitFor({ state: 'detached' })
    const transcriptionHistory = [{ timestamp: 1, text: 'Deleted elsewhere.' }]
    main.answer('storage-read', () => {
      // Takes the data last written and makes it disagree with the page: an empty glossary, an
      // extra history entry and agent mode on.
      const written = main.received('storage-write').at(-1)?.[0].data
      return { ...written, smartGlossary: [], transcriptionHistory, agentMode: true }
    })
    await goTo(page, SYNC_SETTINGS)
    // Agent mode is set only in the data file, so its arrival shows that the file has been read.
    // Without this wait, the two checks below could pass too early.
    await expect.poll(() => storedSetting(page, 'dictation_agent_mode_v1')).toBeTruthy()
    expect(await storedSetting(page, 'smart_glossary')).toEqual(['Kubernetes'])
    expect([...main.histories.values()].flat()).toEqual([])
  })

  pageTest('is replaced on all devices by an import', async ({ open, main, servers, account }) => {
    const page = await open(SYNC_SETTINGS, { settings })
    await turnOnSyncInPage(page)
    const data = { smartGlossary: ['Postgres'] }
    main.answer('storage-import-from-file', () => ({ success: true, filePath: '/a.json', format: 'json', data }))
    await button(page, 'Local data and backup').click()
    await button(page, 'Import Backup').click()
    await button(page, 'Replace settings').click()
    // The import replaces "Kubernetes" with "Postgres", which leaves one live row and one marked
    // as deleted.
    await expect.poll(() => readRows(servers, account)).toEqual([KEPT, { ...KEPT, deleted: true }])
  })

  pageTest('loses its key with the account', async ({ open, main }) => {
    const page = await open(SYNC_SETTINGS, { settings })
    main.answer('set-auto-launch-enabled', (isOn) => isOn)
    await turnOnSyncInPage(page)
    // Makes sure that there is a key to lose, or the 0 at the end would prove nothing.
    expect(main.syncKeys.size).toBe(1)
    await button(page, 'Delete Account').click()
    await page.getByLabel('Type DELETE').fill('DELETE')
    await page.getByRole('dialog').getByRole('button', { name: 'Delete Account' }).click()
    await expect.poll(() => main.syncKeys.size).toBe(0)
  })
})

pageTest('Local mode has no sync section', async ({ open }) => {
  const page = await open(SYNC_SETTINGS, { mode: 'local' })
  // Waits for a section that Local mode does show, so that the count of 0 cannot come from a page
  // still loading.
  await button(page, 'Local data and backup').waitFor()
  expect(await page.getByText('Sync across devices').count()).toBe(0)
})

// Runs once for each look. The language varies, so buttons and boxes are found by role, position
// or type instead of by their text.
pageTest.for(LOOKS)('every step fits the dialog: $theme, $language', async (look, { open, servers, account }) => {
  const other = await openOtherDevice(servers, account)
  const page = await open(SYNC_SETTINGS, look)
  const dialog = page.getByRole('dialog')
  const section = page.getByRole('region', { name: /sync/i })
  async function looksRight(name: string) {
    // A difference of 0 means that nothing is wider than the dialog; content of 520 pixels in a
    // panel of 500 would give 20.
    expect(await dialog.evaluate((panel) => panel.scrollWidth - panel.clientWidth)).toBe(0)
    await screenshot(page, name)
  }
  await section.scrollIntoViewIfNeeded()
  await screenshot(page, 'sync-off')
  await section.getByRole('button').last().click()
  await dialog.getByRole('textbox').fill(other.recoveryKey)
  await looksRight('sync-connect')
  await dialog.getByRole('button').first().click()
  await looksRight('sync-reset')
  await dialog.locator('[type=submit]').click()
  // The second box is the consent, without which the submit button below stays disabled.
  await dialog.getByRole('checkbox').nth(1).check()
  await looksRight('sync-consent')
  await dialog.locator('[type=submit]').click()
  await dialog.locator('code').waitFor()
  await dialog.getByRole('checkbox').check()
  await looksRight('sync-key')
  await submitDialog(page)
  // A digit in the status marks a finished sync in whichever language is shown.
  await section.getByRole('status').getByText(/\d/).waitFor()
  await screenshot(page, 'sync-on')
  await section.getByRole('button').last().click()
  await looksRight('sync-turn-off')
})
