/*
 * Drives the prompt page in a browser and checks what a user sees along with the messages that
 * reach the main process. The tests cover adding, choosing and deleting a prompt, refused names,
 * the Local clean-up switch, the length limits and the layout. Each test opens its own page with
 * the settings it needs, and waits or polls where the page updates after an action.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { submitDialog } from '../../../../testing/pages/forms'

const LOCAL = { 'vudedir-device-provider-mode': 'local' }

/**
 * Exact, because Playwright otherwise matches part of a name: 'Delete' would also find 'Delete
 * Pirate', and 'Add' would find 'Add prompt'.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const chosen = (page: Page) => page.getByRole('radio', { checked: true }).getAttribute('aria-label')

pageTest('a new prompt is listed and selected in place of the style; deleting it selects Default', async ({ open }) => {
  const page = await open('/prompts', { settings: { dictation_style_mode_v1: 'casual' } })
  await page.getByText('Casual is on.').waitFor()
  expect(await chosen(page)).toBe('Off')

  await button(page, 'Add prompt').press('Enter')
  // The leading blank lines and the second line check that the list shows just the first line with
  // text, trimmed.
  await submitDialog(page, 'Pirate', '\n\n Talk like a pirate.\nAlways.')
  await page.getByText('Talk like a pirate.', { exact: true }).waitFor()
  // In a native radio group an arrow key checks the neighbouring radio, so one step down from the
  // row above selects the new prompt.
  await page.getByRole('radio', { name: 'Grammar Correction' }).press('ArrowDown')
  await expect.poll(() => chosen(page)).toBe('Pirate')
  // Counting does not wait, so this relies on the poll above having seen the new selection first.
  expect(await page.getByText('Casual is on.').count()).toBe(0)

  await button(page, 'Delete Pirate').press('Enter')
  // The first press opens the confirmation; this one confirms it.
  await button(page, 'Delete').press('Enter')
  await expect.poll(() => chosen(page)).toBe('Default')
})

pageTest('a reserved prompt name is refused, with the reason', async ({ open }) => {
  const page = await open('/prompts')
  await button(page, 'Add prompt').click()
  await page.getByLabel('Instruction').fill('Make a list.')
  // The second name differs in case and has a trailing space, yet is still refused. The last one
  // shows that the refusal goes away once the name is changed.
  for (const [name, isRefused] of [
    ['List Formatter', true],
    ['sales COPY ', true],
    ['My list', false],
  ] as const) {
    await page.getByLabel('Name').fill(name)
    expect(await button(page, 'Add').isDisabled()).toBe(isRefused)
    expect(await page.getByText('former built-in prompt').isVisible()).toBe(isRefused)
  }
})

pageTest(
  'in Local mode the clean-up filter is offered for the unedited Default prompt only',
  async ({ open, main }) => {
    const page = await open('/prompts', { deviceSettings: LOCAL })
    await page.getByRole('radio', { name: 'Default' }).click()
    await page.getByRole('switch', { checked: true }).click()
    // The switch starts out on, so one click has to send false.
    expect(main.received('settings-update')).toContainEqual(['localCleanupFilter', false])

    await button(page, 'Edit Default').click()
    // Far above the 2000 characters allowed outside Local mode, so saving it shows that the higher
    // Local limit applies. The single text is the instruction, since Default has no name field.
    await submitDialog(page, 'x'.repeat(5000))
    await page.getByText('Your edited version.').waitFor()
    expect(await page.getByRole('switch').count()).toBe(0)

    await button(page, 'Edit Default').click()
    await button(page, 'Restore original').click()
    await submitDialog(page)
    // The switch comes back unchecked: the choice made before the edit was kept while the switch
    // was hidden.
    await page.getByRole('switch', { checked: false }).waitFor()
  },
)

pageTest('an instruction that only Local mode allows cannot be saved elsewhere', async ({ open }) => {
  // One character above the limit of 2000. The Delete key further down removes exactly one, which
  // brings the text to the limit and lets it be saved.
  const page = await open('/prompts', { settings: { default_prompt: 'x'.repeat(2001) } })
  await button(page, 'Edit Default').click()
  await page.getByText('Too long').waitFor()
  expect(await button(page, 'Update').isDisabled()).toBe(true)
  await screenshot(page, 'prompt-too-long')
  await page.getByLabel('Instruction').press('Delete')
  await submitDialog(page)
})

pageTest.for(LOOKS)('long descriptions stay inside the list: $theme, $language', async (look, { open }) => {
  const page = await open('/prompts', { ...look, settings: { dictation_style_mode_v1: 'formal' } })
  await page.getByRole('radio', { name: 'Work Email' }).waitFor()
  await screenshot(page, 'prompts')
  // A scroll width beyond the client width would mean that a long description pushes the list
  // sideways; a difference of 0 means that it is cut off inside.
  expect(await page.locator('main ul').evaluate((list) => list.scrollWidth - list.clientWidth)).toBe(0)
})
