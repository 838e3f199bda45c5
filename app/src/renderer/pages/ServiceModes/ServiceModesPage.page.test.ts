/*
 * Checks the switches between the service modes from the click to their effects: the mode in local
 * storage, the messages to the main process and the page that follows. Much of it concerns the
 * claim that a switch takes before it changes anything, which has to be released after success and
 * failure but not after a refusal. The main process and the profile requests can be given answers,
 * so that refusals and failed writes can be played through.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'

const MODE_KEY = 'vudedir-device-provider-mode'
const LOCAL = { deviceSettings: { [MODE_KEY]: 'local' } }
/**
 * A missing entry counts as 'cloud', so the tests can compare a fresh page without storing a mode
 * first.
 */
const modeOf = (page: Page) => page.evaluate((key) => localStorage.getItem(key) ?? 'cloud', MODE_KEY)
/**
 * Matches the start of the name only, because a card's accessible name goes on with its
 * description and badge. The search is limited to `main`, since a button outside it can name the
 * service mode too.
 */
const card = (page: Page, name: string) => page.getByRole('main').getByRole('button', { name: new RegExp(`^${name}`) })

async function confirmOwnKey(page: Page) {
  await card(page, 'Bring Your Own Key').click()
  await page.getByRole('button', { name: 'Confirm switch' }).click()
}

pageTest('own-key mode is saved in the profile, and switching back needs no dialog', async ({ open, main }) => {
  const page = await open('/providers')
  await confirmOwnKey(page)
  // The hash route of the start page, where a completed switch leads.
  await page.waitForURL(/#\/$/)
  // At start-up the profile overrides the stored mode.
  await page.evaluate((key) => localStorage.setItem(key, 'cloud'), MODE_KEY)
  await page.reload()
  // Polled because the profile is applied some time after the reload, and until then the stored
  // 'cloud' is still there.
  await expect.poll(() => modeOf(page)).toBe('bring-your-key')

  await main.send('navigate-to', '/providers')
  await card(page, 'Vudedir Cloud').click()
  await page.waitForURL(/#\/$/)
  expect(await modeOf(page)).toBe('cloud')
  // One release for each of the two switches in this test, so neither left the claim held.
  await expect.poll(() => main.received('end-service-mode-switch')).toHaveLength(2)
})

pageTest('a refused mode switch changes nothing and releases no lock', async ({ open, main }) => {
  // The main process refuses the claim, as it may while a dictation is running.
  main.answer('begin-service-mode-switch', () => false)
  const page = await open('/providers')
  await confirmOwnKey(page)
  await page.getByText('Finish dictating and wait for the text').waitFor()
  expect(await modeOf(page)).toBe('cloud')
  // The refusal is thrown before the `try` whose `finally` releases the claim. A release here
  // would end a claim that this page never got.
  expect(main.received('end-service-mode-switch')).toEqual([])
})

pageTest('leaving Local mode needs both acceptances and a written profile', async ({ open, main }) => {
  const page = await open('/providers', LOCAL)
  await card(page, 'Vudedir Cloud').click()
  const submit = page.getByRole('button', { name: 'Switch to Vudedir Cloud' })
  await page.getByRole('radio', { name: 'Global routing' }).click()
  await page.getByRole('checkbox', { name: 'Terms of Service' }).click()
  // A region and one of two acceptances are not enough; the button stays disabled until the second
  // box is ticked.
  expect(await submit.isDisabled()).toBe(true)
  await page.getByRole('checkbox', { name: 'Privacy Policy' }).click()

  // Makes the profile request fail, to show that the mode is not changed before the profile has
  // been written.
  await page.route('**/rest/v1/profiles*', (route) => route.fulfill({ status: 400, json: { message: 'Read-only' } }))
  await submit.click()
  await page.getByRole('alert').getByText('Read-only').waitFor()
  expect(await modeOf(page)).toBe('local')
  // Here the claim was granted and the step failed, so it must be released once, or later attempts
  // and recordings would stay blocked.
  await expect.poll(() => main.received('end-service-mode-switch')).toHaveLength(1)

  await page.unroute('**/rest/v1/profiles*')
  // The dialog has stayed open with its choices, so a second click is enough to try again.
  await submit.click()
  await page.getByRole('button', { name: 'Service mode: Vudedir Cloud (Global)' }).waitFor()
})

pageTest('Local mode turns on at once with its speech model, and leads to the text models', async ({ open, main }) => {
  const page = await open('/providers')
  await card(page, 'Vudedir Local').click()
  await page.getByText('choose a text model here').waitFor()
  await page.waitForURL(/tab=advanced$/)
  expect(main.received('settings-update')).toContainEqual(['providerMode', 'local'])
})

pageTest('a Cloud feature is replaced by an explanation while Local mode is on', async ({ open, main }) => {
  const page = await open('/memory', LOCAL)
  await page.getByText('Memory is a Vudedir Cloud feature').waitFor()
  await screenshot(page, 'gate')
  // The change arrives from the main process and not from a click on this page; the feature has to
  // replace the explanation without a reload.
  await main.send('settings-update', 'providerMode', 'cloud')
  await page.getByRole('textbox').waitFor()
})

pageTest.for(LOOKS)('both dialogs fit the window: $theme, $language', async (look, { open }) => {
  const page = await open('/providers', { ...LOCAL, ...look })
  // With Local as the current mode, the two other cards remain: Cloud, which opens the routing
  // dialog, and the own-key mode, in the order of the names below.
  const cards = page.locator('button[aria-current=false]')
  await cards.first().waitFor()
  await screenshot(page, 'modes')
  for (const [index, name] of ['routing', 'own-key'].entries()) {
    await cards.nth(index).click()
    const dialog = page.getByRole('dialog')
    // Width and height are both compared, so [0, 0] means that the dialog needs no scrolling in
    // either direction.
    expect(await dialog.evaluate((it) => [it.scrollWidth - it.clientWidth, it.scrollHeight - it.clientHeight])).toEqual(
      [0, 0],
    )
    await screenshot(page, `modes-${name}`)
    await dialog.getByRole('button').nth(0).click()
    // Waits until the dialog is gone, as it would otherwise cover the card that the next round
    // clicks.
    await dialog.waitFor({ state: 'detached' })
  }
})
