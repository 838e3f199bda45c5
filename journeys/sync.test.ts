/*
 * Runs the application on two desks against the same servers and checks that both end up with the
 * same data. The laptop turns on sync and creates the recovery key, and the office connects with
 * it. Changes then travel from device to database to device, so the code waits for the row count
 * before it lets a device fetch. The contents helper reduces a device to one sorted list that can
 * be compared.
 */
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { storedSetting, submitDialog } from '../app/testing/pages/forms'
import { button, goTo, isSynced, SYNC_SETTINGS, turnOnSyncInPage } from '../app/testing/syncSection'
import type { Servers } from '../servers/start'
import { type Desk, openDesk } from './desk'
import { keepEvidence } from './desk/evidence'
import { provideTinyModels, switchMode, writeTones } from './desk/localMode'
import { restart } from './desk/restart'
import { SPEECH } from './desk/speech'
import { startWriting, type Writer } from './desk/writer'
import { journey } from './journey'

/**
 * Adds a second desk beside the fixture's own. It is opened here, so it must be closed here too.
 */
const twoDesks = journey.extend('otherDesk', async ({ task }, { onCleanup }) => {
  const desk = await openDesk()
  onCleanup(async () => {
    try {
      // Evidence has to be kept while the desk is still open. The finally block closes the desk
      // even if that fails.
      keepEvidence(desk, `${task.name} (other desk)`, task.result?.state === 'fail')
    } finally {
      await desk.close()
    }
  })
  return desk
})

async function add(page: Page, route: string, name: string, ...values: string[]) {
  await goTo(page, route)
  await button(page, name).press('Enter')
  await submitDialog(page, ...values)
}

async function dictate(desk: Desk, writer: Writer, soundFile: string, text: string) {
  await writer.startDictation()
  await desk.microphone.hear(soundFile)
  await writer.pressDictationKey()
  // The letter keeps earlier dictations, so the new text is looked for within the whole.
  await expect.poll(writer.letter.text).toContain(text)
}

/**
 * The writing device syncs automatically. The other is triggered manually, as it would be when its window gets the
 * focus.
 */
async function syncNow(page: Page) {
  await goTo(page, SYNC_SETTINGS)
  await button(page, 'Sync now').press('Enter')
  await isSynced(page)
}

/**
 * The condition goes into the SQL as it stands. By default the count includes rows marked as
 * deleted. The select names no columns, because just the number of rows matters.
 */
async function countRows({ backend }: Servers, condition = 'true') {
  return (await backend.database.query(`select from sync_records where ${condition}`)).rows.length
}

async function contents(page: Page) {
  const history = await page.evaluate(() =>
    window.desktopAPI.getTranscriptionHistory(localStorage.getItem('vudedir-active-namespace') ?? ''),
  )
  const terms: string[] = await storedSetting(page, 'smart_glossary')
  const commands = Object.keys(await storedSetting(page, 'custom_commands'))
  // The plain sort puts capitals before small letters, so "my email" comes after "Said on the
  // road.". The expected lists follow that order.
  return [...terms, ...commands, ...history.map(({ text }) => text)].sort()
}

twoDesks(
  'two computers sync their data, but not Local dictations',
  { timeout: 300_000 },
  async ({ desk, otherDesk, servers }) => {
    provideTinyModels(desk, servers)
    // The term is added while sync is still off, so it reaches the office only if existing data is
    // uploaded too.
    const laptop = await startWriting(desk, servers, inject('built'), (page) =>
      add(page, '/glossary', 'Add term', 'Kubernetes'),
    )
    const office = await startWriting(otherDesk, servers, inject('built'))

    await goTo(laptop.page, SYNC_SETTINGS)
    const recoveryKey = await turnOnSyncInPage(laptop.page)

    await goTo(office.page, SYNC_SETTINGS)
    await button(office.page, 'Turn on encrypted sync').press('Enter')
    // The last character must really change: a key ending in A gets a B, and one with another
    // ending gets an A.
    const mistyped = recoveryKey.replace(/.$/, (last) => (last === 'A' ? 'B' : 'A'))
    await office.page.getByRole('textbox', { name: 'Recovery key' }).fill(mistyped)
    await button(office.page, 'Connect').press('Enter')
    await office.page.getByText('This recovery key does not match.').waitFor()
    // The key is accepted in small letters too, in the dialog that stayed open after the refusal.
    await submitDialog(office.page, recoveryKey.toLowerCase())
    await isSynced(office.page)

    await add(laptop.page, '/commands', 'Add command', 'sign off', '', 'Kind regards')
    await add(office.page, '/commands', 'Add command', 'my email', '', 'ada@example.com')
    await add(office.page, '/glossary', 'Add term', 'Postgres')
    for (const [place, writer, hears] of [
      [desk, laptop, 'Said on the road.'],
      [otherDesk, office, 'Said at the office.'],
    ] as const) {
      // The rule serves one connection, so each dictation gets its own text although both play the
      // same sound file.
      servers.steering.tell({ path: '/speech', times: 1, socket: { hears } })
      await dictate(place, writer, SPEECH.amiable.file, hears)
    }
    // Two terms, two commands and two dictations make six rows. Once they are stored, a manual
    // sync can fetch everything.
    await expect.poll(() => countRows(servers)).toBe(6)
    const shared = ['Kubernetes', 'Postgres', 'Said at the office.', 'Said on the road.', 'my email', 'sign off']
    for (const { page } of [laptop, office]) {
      await syncNow(page)
      await expect.poll(() => contents(page)).toEqual(shared)
    }

    await switchMode(laptop.page, 'local')
    await dictate(desk, laptop, writeTones(desk, 'First report.'), 'First report.')
    await switchMode(laptop.page, 'cloud')
    await goTo(laptop.page, '/glossary')
    await button(laptop.page, 'Delete Postgres').press('Enter')
    await button(laptop.page, 'Delete').press('Enter')
    await goTo(laptop.page, '/history')
    await laptop.page
      .getByRole('listitem')
      .filter({ hasText: 'Said at the office.' })
      .getByRole('button', { name: /Delete/ })
      .press('Enter')
    // A deletion marks the row and keeps it, which is why the total below is still six.
    await expect.poll(() => countRows(servers, 'deleted')).toBe(2)

    // The key survived the restart, and the application synced on start-up.
    const restarted = await restart(office.vudedir)
    const rest = ['Kubernetes', 'Said on the road.', 'my email', 'sign off']
    await expect.poll(() => contents(restarted)).toEqual(rest)
    // The Local dictation exists on the laptop alone. "First report." sorts before "Kubernetes",
    // so it can simply go in front.
    expect(await contents(laptop.page)).toEqual(['First report.', ...rest])
    expect(await countRows(servers)).toBe(6)
    for (const { vudedir } of [laptop, office]) expect(vudedir.mainLog()).not.toContain(recoveryKey)
  },
)
