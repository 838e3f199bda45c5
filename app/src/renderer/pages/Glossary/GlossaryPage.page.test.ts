/*
 * Runs the glossary page in a browser, through its forms and lists, and compares the result with
 * the stored settings. The cases cover edits that meet changes from elsewhere, awkward keys,
 * drafts, full storage, Local mode and long text. Within a test the steps build on each other, so
 * their order matters.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { storedSetting, submitDialog } from '../../../../testing/pages/forms'

/**
 * `exact` is needed because names match by substring otherwise: "Delete" would also find "Delete
 * Ada".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

pageTest('terms are added, edited and deleted without losing ones added elsewhere', async ({ open }) => {
  const page = await open('/glossary')
  const terms = () => storedSetting(page, 'smart_glossary')
  await button(page, 'Add term').press('Enter')
  await submitDialog(page, ' Soniox ')
  expect(await page.getByRole('tab').count()).toBe(0)

  await button(page, 'Add term').press('Enter')
  // Written behind the page's back, as if it had missed the hotkey's update.
  await page.evaluate(() => {
    // A window gets no `storage` event for its own writes, so the page goes on showing the list
    // without "Ada".
    localStorage.setItem(`${localStorage.getItem('vudedir-active-namespace')}::smart_glossary`, '["Soniox","Ada"]')
  })
  // "Ada" must survive, which shows that saving starts from the stored list. "constructor" is also
  // the name of an inherited object property.
  await submitDialog(page, 'constructor')
  expect(await terms()).toEqual(['Soniox', 'Ada', 'constructor'])

  // "ADA" differs from a stored term only in case, so nothing is added. "SONIOX" does replace
  // "Soniox", as that is the entry being edited.
  await button(page, 'Add term').press('Enter')
  await submitDialog(page, 'ADA')
  await button(page, 'Edit Soniox').press('Enter')
  await submitDialog(page, 'SONIOX')
  expect(await terms()).toEqual(['SONIOX', 'Ada', 'constructor'])

  await button(page, 'Delete Ada').press('Enter')
  // The first button only opened the confirmation; this one deletes.
  await button(page, 'Delete').press('Enter')
  await button(page, 'Delete Ada').waitFor({ state: 'detached' })
  expect(await terms()).toEqual(['SONIOX', 'constructor'])
})

pageTest('replacements show while sharing is off, under their heard text in lower case', async ({ open }) => {
  const page = await open('/glossary', { settings: { custom_glossary: { one: '1', two: '2' } } })
  const replacements = async () => Object.entries(await storedSetting(page, 'custom_glossary'))
  await page.getByText('No terms yet').waitFor()
  expect(await page.getByRole('tab').count()).toBe(0)
  // Sharing is on at first and hides the tabs. Switching it off brings them back.
  await page.getByRole('switch').press('Space')
  await page.getByRole('tab', { name: 'Manual Replacements' }).click()

  await button(page, 'Add replacement').press('Enter')
  // Assigning to `__proto__` on an ordinary object would set its prototype and store no entry.
  await submitDialog(page, ' __PROTO__ ', ' First\nsecond ')
  await button(page, 'Edit replacement for two').press('Enter')
  const notice = page.getByRole('dialog').getByRole('status')
  // An entry does not count as a clash with itself.
  expect(await notice.textContent()).toBe('')
  await page.getByLabel('When Vudedir writes').fill('One')
  expect(await notice.textContent()).toBe('This replaces the existing entry for “one”.')
  await screenshot(page, 'replacement-replaces')
  // Saving `two` as "One" removes `two` and overwrites `one`, which keeps its place at the front.
  await submitDialog(page, ' One ', 'I')
  expect(await replacements()).toEqual([
    ['one', 'I'],
    ['__proto__', 'First\nsecond'],
  ])
  // The row that opened the form is gone, so focus has to land on the tab.
  await page.locator('[role=tab]:focus', { hasText: 'Manual Replacements' }).waitFor()

  await button(page, 'Delete replacement for __proto__').press('Enter')
  await button(page, 'Delete').press('Enter')
  expect(await replacements()).toEqual([['one', 'I']])

  // Sharing again also leads back to the smart list.
  await page.getByRole('switch').press('Space')
  await page.getByText('No terms yet').waitFor()
  expect(await storedSetting(page, 'live_stt_glossary_enabled')).toBe(1)
})

pageTest('what was typed survives Escape, but not Cancel or another target', async ({ open }) => {
  const page = await open('/glossary', { settings: { smart_glossary: ['Ada'] } })
  const field = page.getByRole('dialog').getByRole('textbox')
  // Closes the form with `how`, waits until it has left the page, then opens `next` and returns
  // what its field holds.
  async function reopen(how: () => Promise<void>, next: string) {
    await how()
    await field.waitFor({ state: 'detached' })
    await button(page, next).click()
    return field.inputValue()
  }
  await button(page, 'Add term').click()
  await field.fill('Sonio')
  expect(await reopen(() => page.keyboard.press('Escape'), 'Add term')).toBe('Sonio')
  expect(await reopen(() => page.mouse.click(5, 400), 'Add term')).toBe('Sonio')
  // Opening another target drops the "Sonio" draft.
  expect(await reopen(() => page.keyboard.press('Escape'), 'Edit Ada')).toBe('Ada')
  await field.fill('Ada L')
  expect(await reopen(() => button(page, 'Cancel').click(), 'Edit Ada')).toBe('Ada')
})

pageTest('a full window storage is named as the reason why a term is not saved', async ({ open }) => {
  const page = await open('/glossary')
  await button(page, 'Add term').click()
  await page.evaluate(() => {
    // Tries sizes from 4,194,304 characters down to 1, halving each time. Whatever fits stays,
    // until hardly any room is left.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`filler ${size}`, 'x'.repeat(size))
      } catch {
        // This much no longer fits.
      }
    }
  })
  await page.getByRole('dialog').getByRole('textbox').fill('A term that takes more than the space left')
  await button(page, 'Save').click()
  await page.getByText('the space for settings is full').waitFor()
  await screenshot(page, 'storage-full')
  // Frees the largest filler. The form is still open with its text, so saving again is enough.
  await page.evaluate(() => localStorage.removeItem(`filler ${2 ** 22}`))
  await button(page, 'Save').click()
  await button(page, 'Delete A term that takes more than the space left').waitFor()
})

pageTest('Local mode has both lists and nothing to share', async ({ open }) => {
  // Local mode shows the tabs without any sharing switch.
  const page = await open('/glossary', { deviceSettings: { 'vudedir-device-provider-mode': 'local' } })
  await page.getByRole('tab', { name: 'Manual Replacements' }).waitFor()
  expect(await page.getByRole('switch').count()).toBe(0)
  await button(page, 'About Custom Glossary').press('Enter')
  await page.getByText('No glossary hints are sent').waitFor()
  await screenshot(page, 'glossary-local')
})

pageTest.for(LOOKS)('a long replacement stays inside the list: $theme, $language', async (look, { open }) => {
  const custom_glossary = { 'super base': 'Supabase', 'sign off': 'Kind regards,\nAda', link: 'x'.repeat(400) }
  const page = await open('/glossary', { ...look, settings: { custom_glossary, live_stt_glossary_enabled: '0' } })
  // Picked by position, because the tab names change with the language.
  await page.getByRole('tab').last().click()
  await screenshot(page, 'glossary')
  // Zero means that the 400 characters without a break do not widen the list.
  expect(await page.locator('main ul').evaluate((list) => list.scrollWidth - list.clientWidth)).toBe(0)
})
