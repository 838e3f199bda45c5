/*
 * Checks what happens to an account's data on the device when it is backed up, deleted, lost or
 * removed together with the account. leaveTraces gives an account one dictation, one term and one
 * prompt, and readTraces reads the three back in a form that can be compared. Each test takes such
 * a snapshot, does its damage, and compares again. Recordings and data files are checked on disk,
 * because the pages alone would not show leftovers.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { createAccount } from '../app/testing/accounts'
import { storedSetting, submitDialog } from '../app/testing/pages/forms'
import type { Servers } from '../servers/start'
import type { Desk } from './desk'
import { isDataFileWritten } from './desk/dataFile'
import { isSignedIn, signIn } from './desk/signIn'
import { SPEECH } from './desk/speech'
import { startWriting, type Writer } from './desk/writer'
import { journey } from './journey'

const writing = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const goTo = (page: Page, route: string) => page.evaluate((hash) => window.location.assign(`#${hash}`), route)
/**
 * The namespace also names the account's folder among the data files.
 */
const namespaceOf = (page: Page) => page.evaluate(() => localStorage.getItem('vudedir-active-namespace') ?? '')

/**
 * A folder that does not exist counts as empty.
 */
const folderContent = (folder: string) => (existsSync(folder) ? readdirSync(folder) : [])
const recordings = (desk: Desk) => folderContent(join(desk.home, '.config/Vudedir/audio'))

/** Dictates the text, and adds the word as a term and as the name of a prompt. */
async function leaveTraces(desk: Desk, servers: Servers, writer: Writer, word: string, text: string) {
  const { page } = writer
  await goTo(page, '/glossary')
  await button(page, 'Add term').press('Enter')
  await submitDialog(page, word)
  await goTo(page, '/prompts')
  await button(page, 'Add prompt').press('Enter')
  await submitDialog(page, word, 'Talk like a pirate.')

  // Drops the answers of an earlier call, since one test leaves traces for two accounts and each
  // must hear its own text.
  servers.steering.forget()
  servers.steering.tell({ path: '/speech', socket: { hears: text } })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The array must match in length as well, so this works only for an account whose history was
  // empty before.
  await expect.poll(writer.history).toMatchObject([{ status: 'completed' }])
  const traces = await readTraces(writer)
  expect(traces).toEqual({
    history: [expect.objectContaining({ text, hasAudio: true })],
    terms: [word],
    prompts: [word],
  })
  return traces
}

async function readTraces({ page, history }: Writer) {
  // Settings that were never stored count as empty. The added prompt is recognised by its content,
  // because the application has prompts of its own: the data file holds 4 where the user added 1.
  const prompts: { name: string; content: string }[] = (await storedSetting(page, 'prompts')) ?? []
  return {
    history: await history(),
    terms: (await storedSetting(page, 'smart_glossary')) ?? [],
    prompts: prompts.filter(({ content }) => content.includes('pirate')).map(({ name }) => name),
  }
}

writing('a backup restores what "Delete Local Data" removed', async ({ desk, servers, writer }) => {
  const { page } = writer
  const traces = await leaveTraces(desk, servers, writer, 'Katrin', 'He was made amiable himself.')
  const backup = join(desk.home, 'backup.zip')

  await goTo(page, '/settings?tab=account')
  await button(page, 'Local data and backup').press('Enter')
  await button(page, 'Download Data').press('Enter')
  // Space toggles a box, so this relies on the three being unticked at first.
  for (const name of ['Dictation History', 'Usage Stats', 'Include Audio']) {
    await page.getByRole('checkbox', { name }).press('Space')
  }
  // The answer to the file dialog is prepared before the button opens it.
  await desk.door.saveAs(backup)
  await button(page, 'Download Backup').press('Enter')
  await page.getByText('Saved: 1 audio clip + Prompts, Vocabulary, Settings, History.').waitFor()
  // unzip -t checks the content of each packed file, and execFileSync throws if it reports an
  // error.
  expect(String(execFileSync('unzip', ['-t', backup]))).toContain('No errors detected')

  await button(page, 'Delete Local Data').press('Enter')
  await page.getByRole('alertdialog').getByRole('textbox').fill('DELETE')
  await button(page, 'Delete local data').press('Enter')
  await page.getByText('Local Vudedir data deleted from this device.').waitFor()
  // After a reload the pages can show only what is still stored, not what they had in memory. The
  // address keeps its route, so the account settings open again.
  await page.reload()
  await button(page, 'Local data and backup').press('Enter')
  expect(await readTraces(writer)).toEqual({ history: [], terms: [], prompts: [] })
  expect(recordings(desk)).toEqual([])

  await desk.door.pickFiles(backup)
  await button(page, 'Import Backup').press('Enter')
  await button(page, 'Replace settings').press('Enter')
  const restored = 'Restored Prompts, Vocabulary, History, Settings, 1 audio clip, hotkeys & shortcuts.'
  await page.getByText(`Archive imported successfully. ${restored}`).waitFor()
  await expect.poll(() => readTraces(writer)).toEqual(traces)
  // Shows that the import was stored and not just displayed.
  await page.reload()
  await button(page, 'Local data and backup').waitFor()
  expect(await readTraces(writer)).toEqual(traces)
})

writing('the data file restores lost window storage', async ({ desk, servers, writer }) => {
  const { page } = writer
  const traces = await leaveTraces(desk, servers, writer, 'Katrin', 'He was made amiable himself.')
  // Read now, because clearing the storage below removes it.
  const namespace = await namespaceOf(page)
  // A dictation reaches the file at the next start.
  await page.reload()
  await expect.poll(() => isDataFileWritten(page)).toBe(true)

  await goTo(page, '/')
  // Clearing and reloading happen in one call, which leaves the page no time in between to write
  // its data back. The wait for the load starts alongside, so the reload cannot be missed.
  await Promise.all([
    page.waitForEvent('load'),
    page.evaluate(() => {
      localStorage.clear()
      window.location.reload()
    }),
  ])
  // Nobody signs in again here, so the session has to outlast the cleared storage.
  await isSignedIn(page)
  await expect.poll(() => isDataFileWritten(page)).toBe(true)
  expect(await readTraces(writer)).toEqual(traces)
  const file = await page.evaluate((id) => window.desktopAPI.readPersistentData(id), namespace)
  expect(file).toMatchObject({ smartGlossary: ['Katrin'], prompts: { length: 4 }, transcriptionHistory: { length: 1 } })
})

writing("deleting an account removes all its data and none of another account's", async ({ desk, servers, writer }) => {
  const { page, vudedir } = writer
  const adasTraces = await leaveTraces(desk, servers, writer, 'Katrin', 'He was made amiable himself.')
  // Noted before the second account records anything. The same list at the end means that its
  // recordings are gone and the first account's are still there.
  const adasRecordings = recordings(desk)
  const adasNamespace = await namespaceOf(page)
  await button(page, 'Logout').press('Enter')

  const bob = await createAccount(servers, 'bob@example.com')
  // Yields one more than the number of registrations, which does no harm as only growth matters.
  // The log already holds those from the first account, so the test waits for a new one before it
  // uses the key.
  const registrations = () => vudedir.mainLog().split('registered successfully: Control+Space').length
  const registeredBefore = registrations()
  await signIn(page, servers, bob)
  await expect.poll(registrations).toBeGreaterThan(registeredBefore)
  await leaveTraces(desk, servers, writer, 'Zebedee', 'This is a secret.')
  const dataFiles = join(desk.home, 'Documents/Vudedir/accounts')
  // Makes sure that the second account's folder exists; otherwise its absence later would prove
  // nothing.
  await expect.poll(() => folderContent(dataFiles)).toContain(`user-${bob.id}`)

  await goTo(page, '/settings?tab=account')
  await button(page, 'Delete Account').press('Enter')
  await page.getByLabel('Type DELETE').fill('DELETE')
  // A recording in progress at that moment ends after the sign-out.
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  // The wait begins before the key press and is awaited only after the message, because the reload
  // may come at any time in between.
  const reload = page.waitForEvent('load')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete Account' }).press('Enter')
  await page.getByText('Your account and all associated cloud data have been deleted.').waitFor()
  await reload
  await page.getByLabel('Email address').waitFor()

  // Collects the storage of the window, the data file used without an account, the settings file,
  // and the paths in the home folder. The recursive listing gives names, not contents.
  const remains = [
    await page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }])),
    await page.evaluate(async () => JSON.stringify(await window.desktopAPI.readPersistentData('anon'))),
    readFileSync(join(desk.home, '.config/Vudedir/settings.json'), 'utf8'),
    ...readdirSync(desk.home, { recursive: true }),
  ]
  for (const trace of [bob.id, bob.email, 'Zebedee', 'This is a secret'])
    expect(remains.join('\n')).not.toContain(trace)
  expect(recordings(desk)).toEqual(adasRecordings)
  expect(folderContent(dataFiles)).toContain(adasNamespace)
  const { rows } = await servers.backend.database.query('select email from auth.users')
  expect(rows).toEqual([{ email: 'ada@example.com' }])

  // Without a given account, signIn uses the first one, whose data must be unchanged.
  await signIn(page, servers)
  expect(await readTraces(writer)).toEqual(adasTraces)
})
