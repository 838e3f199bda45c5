/*
 * Drives the local data section of Settings in a real page while the answers of the main process
 * are scripted per channel. A test usually sets an answer with `main.answer`, opens the section,
 * clicks through a dialog, and then compares the alert text and the requests that `main.received`
 * has collected. Answers have to be in place before the click that needs them, and a later
 * `main.answer` on the same channel replaces the earlier one. Several tests use a new
 * `get-auto-launch-enabled` request as the sign that the settings loader has finished restoring.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { looks, type Open, type OpenOptions, pageTest, screenshot } from '../../../../../testing/pages'
import { storedSetting } from '../../../../../testing/pages/forms'
import { type BackupManifest, IMPORT_ERRORS } from '../../../../shared/appData'

/**
 * One finished history entry, shared by the tests that need a history which is not empty.
 */
const ENTRY = { timestamp: 1, text: 'Hello.', status: 'completed' } as const

/**
 * The match is exact because button names overlap in meaning, such as "Download Data" in the
 * section and "Download Backup" in its dialog.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Looks inside the tab panel only, so a toast elsewhere in the window is not taken for the
 * section's own status.
 */
const status = (page: Page) => page.getByRole('tabpanel').getByRole('alert')

/**
 * The section starts collapsed, so its heading has to be clicked before any of its buttons can be
 * reached.
 */
async function openSection(open: Open, options?: OpenOptions) {
  const page = await open('/settings?tab=account', options)
  await page.locator('h2 button').click()
  return page
}

/**
 * Goes through the confirmation as well. The scripted `storage-import-from-file` answer then
 * stands in for the file dialog and the reading of the file.
 */
async function startImport(page: Page) {
  await button(page, 'Import Backup').click()
  await button(page, 'Replace settings').click()
}

/**
 * The typed word has a leading space, and Enter takes the place of the confirm button. The
 * deletion is expected to start all the same.
 */
async function startDeletion(page: Page) {
  await button(page, 'Delete Local Data').click()
  await page.getByRole('textbox').fill(' delete')
  await page.keyboard.press('Enter')
}

/**
 * A successful export answer. The manifest is cast because the status text reads nothing from it
 * but `audioCount`.
 */
const savedBackup = (audioCount: number) => ({
  success: true as const,
  filePath: '/backup.zip',
  isTooLargeToImport: false,
  manifest: { includes: { audioCount } } as BackupManifest,
})

// Covers two exports in a row: the first is cancelled in the file dialog and must leave no status,
// the second succeeds.
pageTest('a backup holds the chosen categories, and says what it saved', async ({ open, main, account }) => {
  main.answer('storage-export-archive', () => ({ canceled: true }))
  const page = await openSection(open, { settings: { smart_glossary: ['Katrin'] }, history: [ENTRY] })
  await button(page, 'Download Data').click()
  for (const name of ['AI Brain', 'Vocabulary', 'App Settings']) await page.getByText(name, { exact: true }).click()
  // The three clicks untick the categories that are chosen by default, and a backup of nothing
  // cannot be started.
  expect(await button(page, 'Download Backup').isDisabled()).toBe(true)
  const choice = (name: string) => page.getByRole('checkbox', { name })
  // Recordings are of no use without their entries.
  await choice('Include Audio').click()
  // The link works both ways: ticking the audio also ticks the history, and unticking the history
  // also unticks the audio.
  expect(await choice('Dictation History').isChecked()).toBe(true)
  await choice('Dictation History').click()
  expect(await choice('Include Audio').isChecked()).toBe(false)
  await choice('Include Audio').click()
  await choice('Vocabulary').click()
  await button(page, 'Download Backup').click()
  await expect.poll(() => main.received('storage-export-archive')).toHaveLength(1)
  await button(page, 'Download Data').click()
  // A cancelled export returns no status, so there must be no alert at all, not even an empty one.
  expect(await page.locator('[role=tabpanel] [role=alert]').count()).toBe(0)

  // The choices live in the hook and not in the dialog, so the reopened dialog still has history,
  // audio and vocabulary ticked.
  main.answer('storage-export-archive', () => savedBackup(1))
  await button(page, 'Download Backup').click()
  expect(await status(page).textContent()).toBe(
    'Backup created successfully. Saved: 1 audio clip + History, Vocabulary.',
  )
  // Index 0 is the cancelled request, so index 1 is the one that succeeded.
  const [request] = main.received('storage-export-archive')[1] ?? []
  expect(request).toMatchObject({
    accountId: `user-${account.id}`,
    data: { smartGlossary: ['Katrin'], transcriptionHistory: [ENTRY] },
    options: { categories: ['history', 'vocabulary'], includeAudio: true },
  })
  // A category that was not chosen must be missing from the data, not merely be empty.
  expect(request?.data).not.toHaveProperty('prompts')
})

// A null history answer means unreadable, which differs from an empty history. The export has to
// stop before it sends any request, as the last line checks.
pageTest('no backup is made of a history that cannot be read', async ({ open, main }) => {
  main.answer('get-transcription-history-sync', () => null)
  const page = await openSection(open)
  await button(page, 'Download Data').click()
  await page.getByRole('checkbox', { name: 'Dictation History' }).click()
  await button(page, 'Download Backup').click()
  expect(await status(page).textContent()).toBe('Backup failed: Your history cannot be read at the moment.')
  expect(main.received('storage-export-archive')).toEqual([])
})

// With the page gone there is no alert to show the result in, so a toast must carry both the
// message and the technical details.
pageTest('a backup that fails after the page was left still says so', async ({ open, main }) => {
  let fail = () => {}
  main.answer(
    'storage-export-archive',
    () =>
      new Promise((resolve) => {
        // Hands the resolver to the test, so the backup stays in progress until `fail` is called.
        fail = () => resolve({ success: false, error: 'No space left' })
      }),
  )
  const page = await openSection(open)
  await button(page, 'Download Data').click()
  await button(page, 'Download Backup').click()
  await button(page, 'Preparing…').waitFor()
  await main.send('navigate-to', '/glossary')
  // The tab has to be gone before the backup fails. Otherwise the section could still be mounted
  // and no toast would be due.
  await page.getByRole('tab', { name: 'Account' }).waitFor({ state: 'detached' })
  fail()
  await page.getByText('Backup failed.').waitFor()
  await page.getByText('No space left').waitFor()
})

// Imports the same data twice, first as plain JSON and then as an archive. Only the archive
// reports restored store keys, so only the second import may register the shortcuts again.
pageTest('an import restores the data, and applies the hotkeys that came with it', async ({ open, main, account }) => {
  const page = await openSection(open)
  const data = { smartGlossary: ['Katrin'], enablePersistentStorage: false, transcriptionHistory: [ENTRY] }
  main.answer('storage-import-from-file', () => ({ success: true, filePath: '/a.json', format: 'json', data }))
  await startImport(page)
  expect(await status(page).textContent()).toBe('Settings imported successfully.')
  await page.getByRole('switch', { checked: false }).waitFor()
  expect(await storedSetting(page, 'smart_glossary')).toEqual(['Katrin'])
  expect(main.histories.get(`user-${account.id}`)).toEqual([ENTRY])
  // The JSON answer has no `archiveSummary`, so the hotkey step is skipped.
  expect(main.received('reregister-shortcuts')).toEqual([])

  // Three restored keys are enough to trigger the hotkey step once. The number itself does not
  // appear in the message, unlike the two audio files.
  const archiveSummary = {
    manifest: null,
    accountId: null,
    persistentRestored: true,
    storeKeysRestored: 3,
    audioFilesRestored: 2,
    audioFilesUnnamed: 0,
  }
  main.answer('storage-import-from-file', () => ({
    success: true,
    filePath: '/a.zip',
    format: 'archive',
    data,
    archiveSummary,
  }))
  await startImport(page)
  await page
    .getByText(
      'Archive imported successfully. Restored Vocabulary, History, Settings, 2 audio clips, persistent storage, hotkeys & shortcuts.',
    )
    .waitFor()
  // The list counts requests since the start of the test, so one entry means that the archive
  // import alone caused it.
  expect(main.received('reregister-shortcuts')).toHaveLength(1)
})

// Nothing was restored, so the "Restored …" sentence drops out and only the sentence about the 3
// left-out clips follows the first one.
pageTest('an import says that it left out recordings without an entry', async ({ open, main }) => {
  const page = await openSection(open)
  const archiveSummary = {
    manifest: null,
    accountId: null,
    persistentRestored: false,
    storeKeysRestored: 0,
    audioFilesRestored: 0,
    audioFilesUnnamed: 3,
  }
  main.answer('storage-import-from-file', () => ({
    success: true,
    filePath: '/a.zip',
    format: 'archive',
    data: {},
    archiveSummary,
  }))
  await startImport(page)
  expect(await status(page).textContent()).toBe(
    'Archive imported successfully. 3 audio clips were left out, because no history entries belong to them.',
  )
  await screenshot(page, 'data-left-out')
})

pageTest('a failed import says what is wrong with the file', async ({ open, main }) => {
  const page = await openSection(open)
  // The last case adds " cut off" to a known error, which checks that a known beginning is
  // recognised and that the rest of the text is kept.
  for (const error of [IMPORT_ERRORS.invalidJson, IMPORT_ERRORS.noSettings, `${IMPORT_ERRORS.unreadable} cut off`]) {
    main.answer('storage-import-from-file', () => ({ success: false, error }))
    await startImport(page)
    expect(await status(page).textContent()).toBe(`Import failed: ${error}`)
  }
})

// Neither deleting nor overwriting the data file works here. The other steps must still run, and
// the file that remains must not fill the settings again after a reload.
pageTest('a failed step of a deletion is reported, and its file never comes back', async ({ open, main, account }) => {
  const namespace = `user-${account.id}`
  main.dataFiles.set(namespace, { smartGlossary: ['Katrin'], transcriptionHistory: [ENTRY] })
  Object.assign(main.secrets, { openAiKey: 'sk-1', geminiKey: 'AIza1' })
  // Both channels have to fail, so that the file can be neither removed nor replaced by an empty
  // one.
  for (const channel of ['storage-delete', 'storage-write'] as const) {
    main.answer(channel, () => ({ success: false, error: 'EPERM' }))
  }
  const page = await openSection(open)
  // Shows that the file was restored at first. Without this check, the null after the reload would
  // prove little.
  expect(await storedSetting(page, 'smart_glossary')).toEqual(['Katrin'])
  await startDeletion(page)
  expect(await status(page).textContent()).toBe('Some local data could not be deleted. Please try again.')
  // The keys are emptied and the shortcuts registered again although the file steps failed.
  expect(main.secrets).toMatchObject({ openAiKey: '', geminiKey: '' })
  expect(main.received('reregister-shortcuts')).toHaveLength(1)

  // The loader asks for the auto-launch state only after the restore from the file has ended. Once
  // the count has grown past `loads`, a returning value would already be visible.
  const loads = main.received('get-auto-launch-enabled').length
  await page.reload()
  await expect.poll(() => main.received('get-auto-launch-enabled').length).toBeGreaterThan(loads)
  expect(await storedSetting(page, 'smart_glossary')).toBeNull()
  // The history may be either absent or empty, and both count as deleted.
  expect(main.histories.get(namespace) ?? []).toEqual([])
})

// Sets up a file that is older than the window's settings, then opens Settings in two ways.
// Neither may let the file win.
pageTest(
  'opening Settings brings nothing older back when the file cannot be written',
  async ({ open, main, account }) => {
    // Read anew on each call, because the entry in `dataFiles` can be replaced by a later write.
    const file = () => main.dataFiles.get(`user-${account.id}`)
    const page = await open('/memory', { history: [ENTRY] })
    await page.getByRole('textbox').fill('I live in Paris')
    // Waits until the first text is in the file. From here on the file holds Paris.
    await expect.poll(() => file()?.askMemory, { timeout: 10_000 }).toEqual(['I live in Paris'])

    // Further writes fail, so Rome reaches the window's stored settings while the file keeps
    // Paris.
    main.answer('storage-write', () => ({ success: false, error: 'ENOSPC' }))
    await page.getByRole('textbox').fill('I live in Rome')
    await expect.poll(() => storedSetting(page, 'ask_memory')).toEqual(['I live in Rome'])
    // Another window changes a field, and tells nobody.
    const menu = await open('tooltip')
    // The key is the account's namespace and the setting's name, joined by `::`.
    await menu.evaluate((key) => localStorage.setItem(key, 'fr'), `user-${account.id}::whisper_language`)

    // Moving within the app mounts the page in a running window, while a reload starts the window
    // afresh. Each goes through the restore at a different point, so both are tried.
    for (const openSettings of [() => main.send('navigate-to', '/settings'), () => page.reload()]) {
      const loads = main.received('get-auto-launch-enabled').length
      await openSettings()
      await expect.poll(() => main.received('get-auto-launch-enabled').length).toBeGreaterThan(loads)
      expect(await storedSetting(page, 'ask_memory')).toEqual(['I live in Rome'])
      expect(await page.evaluate((key) => localStorage.getItem(key), `user-${account.id}::whisper_language`)).toBe('fr')
    }
  },
)

// Each look pairs a theme with a language, so two runs cover both themes and both languages.
for (const look of looks({ theme: 'light', language: 'en' }, { theme: 'dark', language: 'de' })) {
  pageTest(`the section and its dialogs open: ${look.theme}, ${look.language}`, async ({ open, main }) => {
    main.answer('storage-import-from-file', () => ({ success: false, error: `${IMPORT_ERRORS.unreadable} cut off` }))
    const page = await openSection(open, look)
    const dialog = page.locator('[role=dialog], [role=alertdialog]')
    // Buttons are found by icon, because their names change with the language. The import comes
    // last, since it is the one that is confirmed and its failure supplies the message read after
    // the loop.
    for (const [icon, name] of [
      ['download', 'backup'],
      ['trash-2', 'wipe'],
      ['upload', 'import'],
    ]) {
      await page.locator(`[role=tabpanel] .lucide-${icon}`).click()
      await dialog.waitFor()
      await screenshot(page, `data-${name}`)
      await dialog
        .getByRole('button')
        .nth(name === 'import' ? 1 : 0)
        .click()
      await dialog.waitFor({ state: 'detached' })
    }
    // The technical tail " cut off" stays as it came in both languages. The known beginning is
    // translated, so the English wording may appear only in the English run.
    const message = await status(page).textContent()
    expect(message).toContain('cut off')
    expect(message?.includes(IMPORT_ERRORS.unreadable)).toBe(look.language === 'en')
    await screenshot(page, 'data-section')
  })
}
