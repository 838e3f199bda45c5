/*
 * Drives the Local mode pages in a browser and checks what the user sees while models are
 * downloaded, chosen, tested and removed. Most tests replace the main process's answers through
 * answerLocalModels and use the object it returns to report progress, failure or completion at a
 * chosen moment. What the page asked of the main process is read back with `main.received`. Many
 * steps have no expect: waiting for a text or clicking a button fails the test by itself if the
 * element does not turn up.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { findOverflows, LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { answerLocalModels, COMPACT, LARGE, MEDIUM, SMALL, SPEECH } from '../../../../testing/pages/localModels'
import { MODELS_TAB } from './modelsTab'

/**
 * Binary megabytes, matching the sizes on the page: `512 * MB` is shown as half of 1.0 GB.
 */
const MB = 1024 ** 2
/**
 * The part before the colon tells the page what went wrong. This one means a lost connection,
 * which can be resumed; the other codes used below are handled differently.
 */
const BROKEN = 'download-network: net::ERR_CONNECTION_ABORTED'
/**
 * Marks the prompt tip as confirmed, since it would otherwise open by itself and cover the
 * controls.
 */
const TIP_SEEN = { mode: 'local', settings: { local_prompt_tip_done: true } } as const
/**
 * Exact matching matters, because "Cancel" would also match "Cancel download".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Takes the first mode that is not the current one, so it depends on the order in which the page
 * lists the modes.
 */
const chooseLocal = (page: Page) => page.locator('button[aria-current=false]').first().click()

pageTest('the setup survives a cancel and a broken connection, then turns Local mode on', async ({ open, main }) => {
  const models = answerLocalModels(main, { installed: [] })
  const page = await open('/providers')
  await chooseLocal(page)
  await page.getByText('One-time download: 453 MB').waitFor()

  await button(page, 'Download and turn on').click()
  await page.getByText('Downloading 0 MB of 453 MB').waitFor()
  // Escape must not close the dialog during a download. The next click proves it, as its button
  // sits in that dialog.
  await page.keyboard.press('Escape')
  await button(page, 'Cancel download').click()
  // This label returns only once the download has ended, so the check for alerts cannot run too
  // early. A cancel is no failure and must show none.
  await button(page, 'Cancel').waitFor()
  expect(await page.getByRole('alert').count()).toBe(0)

  // Nothing was saved before the cancel, so the button offers a fresh download, not a resume.
  await button(page, 'Download and turn on').click()
  await page.getByText('Downloading 0 MB of 453 MB').waitFor()
  await models.fail(SPEECH, BROKEN, 100 * MB)
  await page.getByText('dropped. 100 MB of 453 MB is saved. Press Resume').waitFor()

  await button(page, 'Resume download and turn on').click()
  // The resumed download starts at 0 MB on screen until its first progress report arrives.
  await page.getByText('Downloading 0 MB of 453 MB').waitFor()
  await models.progress(SPEECH, 453 * MB, 'extracting')
  await page.getByText('Unpacking the model…').waitFor()
  expect(await button(page, 'Cancel download').isDisabled()).toBe(true)
  // Unpacking still belongs to the download, so the mode switch must not have been requested yet.
  // It follows only after `finish`.
  expect(main.received('begin-service-mode-switch')).toEqual([])
  await models.finish(SPEECH)
  await page.getByText('Vudedir Local is on').waitFor()
  await page.waitForURL(/tab=advanced$/)
})

pageTest('a hardware blocker stops the setup', async ({ open, main }) => {
  answerLocalModels(main, { installed: [], blockers: ['insufficient-disk'] })
  const page = await open('/providers')
  await chooseLocal(page)
  await page.getByText('Free up 1.1 GB and try again.').waitFor()
  // Both ways to start are disabled, including the one that leads on to the text models.
  expect(await button(page, 'Download and turn on').isDisabled()).toBe(true)
  expect(await button(page, 'Choose model').isDisabled()).toBe(true)
  await screenshot(page, 'setup-blocked')
})

pageTest('a model that cannot be verified is not offered for another try', async ({ open, main }) => {
  const models = answerLocalModels(main, { installed: [] })
  const page = await open('/providers')
  await chooseLocal(page)
  await button(page, 'Download and turn on').click()
  // A missing digest cannot be cured by repeating the download, so the button keeps its first
  // label and stays disabled.
  await models.fail(SPEECH, 'download-unpinned: no digest')
  await page.getByText('cannot verify this model').waitFor()
  expect(await button(page, 'Download and turn on').isDisabled()).toBe(true)
})

pageTest('only downloads that lost the network start again when it returns', async ({ open, main }) => {
  const models = answerLocalModels(main, { installed: [] })
  const page = await open(MODELS_TAB, TIP_SEEN)
  // Starts the speech model and two text models, which then run side by side.
  for (const name of ['Download model', 'Download Compact (1.1 GB)', 'Download Small (1.3 GB)']) {
    await button(page, name).click()
  }
  await expect.poll(() => button(page, 'Cancel download').count()).toBe(3)
  // All three downloads fail while the browser is offline, but Small fails its integrity check,
  // which a returning network does not repair.
  await page.context().setOffline(true)
  await models.fail(SPEECH, BROKEN)
  await models.fail(COMPACT, BROKEN, 512 * MB)
  await models.fail(SMALL, 'download-mismatch: wrong digest')
  await page.getByText('paused. 512 MB of 1.0 GB is saved. It will continue on its own').waitFor()
  await page.getByText('did not pass the integrity check').waitFor()

  await page.context().setOffline(false)
  // The first two entries are the clicks and the third is the automatic restart of Compact. Small
  // must not appear a second time. The speech model is asked for twice: by the click and by the
  // restart.
  await expect.poll(() => main.received('local-llm:download-model')).toEqual([[COMPACT], [SMALL], [COMPACT]])
  await expect.poll(() => main.received('local-asr:download-model')).toHaveLength(2)
})

pageTest('Home links to the download, whose progress survives a visit to another tab', async ({ open, main }) => {
  const models = answerLocalModels(main, { installed: [] })
  const page = await open('/', TIP_SEEN)
  await page.getByRole('link', { name: 'Set up local model' }).click()
  await button(page, 'Download model').click()
  // The progress is reported while another tab is open, so it shows up later only if it is kept
  // outside the Models tab.
  await page.getByRole('tab').first().click()
  await models.progress(SPEECH, 100 * MB)
  await page.getByRole('tab', { name: 'Models' }).click()
  await page.getByText('Downloading 100 MB of 453 MB').waitFor()
  await models.fail(SPEECH, BROKEN, 120 * MB)
  await page.getByText('Paused · 120 MB of 453 MB downloaded').waitFor()
})

pageTest('text models are chosen, tested and removed', async ({ open, main }) => {
  answerLocalModels(main, { installed: [SPEECH, COMPACT, MEDIUM] })
  // The page rounds these 3140 ms to 3.1 s and words the rating `ok` as "usable".
  main.answer('local-llm:benchmark', (modelId) => ({
    modelId,
    loadMs: 9000,
    rewriteMs: 3140,
    tokensPerSecond: 9,
    rating: 'ok',
  }))
  const page = await open(MODELS_TAB, TIP_SEEN)
  const names = page.getByRole('radiogroup').locator('label')
  // The list holds all four models in a fixed order, although Small and Large are not installed.
  await expect.poll(() => names.allTextContents()).toEqual(['Compact', 'Small', 'Medium', 'Large'])

  await page.getByRole('radio', { name: 'Use Medium' }).click()
  await page.getByRole('radio', { name: 'Use Medium', checked: true }).waitFor()
  await button(page, 'Test the speed of Medium').click()
  await page.getByText('Sample rewrite: 3.1 s · usable on this computer').waitFor()

  await button(page, 'Remove Medium').click()
  await page.getByText('Remove Medium and free 2.5 GB? Choose another').waitFor()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove model' }).click()
  await button(page, 'Download Medium (2.5 GB)').waitFor()
  // The speed result has to go together with the model it was measured for.
  expect(await page.getByText('Sample rewrite').count()).toBe(0)

  await main.send('navigate-to', '/prompts')
  await page.getByRole('link', { name: 'Manage local models' }).click()
  // From here on the main process refuses the selection, so the click has to end in an error
  // message.
  main.answer('local-llm:select-model', () => Promise.reject(new Error('model-checksum')))
  await page.getByRole('radio', { name: 'Use Compact' }).click()
  await page.getByText('Could not update the text model.').waitFor()
})

pageTest(
  'the prompt tip returns after "Later" only with a new page, and never after "Got it"',
  async ({ open, main }) => {
    answerLocalModels(main, { installed: [SPEECH, COMPACT] })
    const page = await open(MODELS_TAB, { mode: 'local' })
    // The postponement lives in a module variable. It outlasts the change of tabs, and the reload
    // below clears it, so the tip opens again.
    await button(page, 'Later').click()
    await page.getByRole('tab').first().click()
    await page.getByRole('tab', { name: 'Models' }).click()
    await button(page, 'Show me how').click()
    // Escape counts as "Later" and not as "Got it", so the tip still returns after the reload.
    await page.keyboard.press('Escape')

    await page.reload()
    await button(page, 'Got it').click()
    await page.reload()
    // An open dialog would intercept the click.
    await button(page, 'Show me how').click()
  },
)

pageTest('with an own key the speech model shows only until it is removed', async ({ open }) => {
  const page = await open(MODELS_TAB, { mode: 'bring-your-key' })
  await button(page, 'Remove model').click()
  await page.getByText('This frees 651 MB on this computer. You can download it again').waitFor()
  await screenshot(page, 'speech-remove')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove model' }).click()
  await page.getByText('Speech model').waitFor({ state: 'detached' })
})

pageTest.for(LOOKS)('the Local controls fit the window: $theme, $language', async (look, { open, main }) => {
  const models = answerLocalModels(main, { installed: [COMPACT], ramGiB: look.language === 'fr' ? 7.5 : 16 })
  const page = await open('/providers', look)
  const dialog = page.getByRole('dialog')
  async function expectFit(name: string) {
    await screenshot(page, name)
    expect(await findOverflows(page)).toEqual([])
    // Looks for a dialog whose content is wider than its box, in addition to the check of the
    // page.
    expect(await dialog.evaluateAll((all) => all.some((it) => it.scrollWidth > it.clientWidth))).toBe(false)
  }
  await chooseLocal(page)
  // Buttons are found by position in this test, because their labels change with the language.
  await dialog.getByRole('button').last().click()
  await dialog.getByRole('progressbar').waitFor()
  await models.progress(SPEECH, 200 * MB)
  await expectFit('setup-downloading')
  await models.fail(SPEECH, BROKEN, 200 * MB)
  await dialog.getByRole('alert').waitFor()
  await expectFit('setup-failed')

  const settings = await open('/', { ...look, mode: 'local', size: { width: 1024, height: 1000 } })
  await settings.locator(`main a[href$="tab=advanced"]`).waitFor()
  await screenshot(settings, 'home')
  await main.send('navigate-to', MODELS_TAB)
  await settings.getByRole('dialog').waitFor()
  await screenshot(settings, 'prompt-tip')
  await settings.keyboard.press('Escape')
  await settings.getByRole('radiogroup').getByRole('button').last().click()
  await expect.poll(() => main.received('local-llm:download-model')).toHaveLength(1)
  // The three reports put three text models into different states, a full disk, a running download
  // and a lost connection, so that one screenshot covers them all.
  await models.fail(LARGE, 'download-disk: not enough disk space for the text model')
  await models.progress(SMALL, 500 * MB)
  await models.fail(MEDIUM, BROKEN, 900 * MB)
  await settings.getByRole('alert').waitFor()
  await screenshot(settings, 'models')
  expect(await findOverflows(settings)).toEqual([])
})
