/*
 * Drives the voice commands page in a browser and checks both what it shows and what ends up in
 * the settings. The tests cover adding, renaming and deleting, the notices about phrases that are
 * already taken, the switch for periods, and layouts with very long content. Tests that need
 * existing commands pass them to `open` as settings, and the others start without any.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { storedSetting, submitDialog } from '../../../../testing/pages/forms'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

pageTest('a command is added, renamed and deleted together with its other phrases', async ({ open }) => {
  const page = await open('/commands')
  // Both settings are compared as lists of entries, because `__proto__` written as a key in an
  // object literal would set the prototype instead of adding a property.
  const stored = async () => [
    Object.entries(await storedSetting(page, 'custom_commands')),
    Object.entries(await storedSetting(page, 'custom_command_aliases')),
  ]
  await page.getByText('No commands added yet.').waitFor()
  await button(page, 'Add command').press('Enter')
  await page.getByLabel('Command phrase').fill('phrase')
  await page.getByLabel('Replacement text').fill('  ')
  // A replacement made only of spaces counts as empty, so the command can't be saved.
  expect(await button(page, 'Save').isDisabled()).toBe(true)
  // The phrase is stored trimmed and in lower case. Of the five other phrases, the blank one,
  // `work  MAIL` as a repeat of `Work mail`, and `constructor` as the main phrase itself drop out,
  // which leaves two.
  await submitDialog(page, ' Constructor ', 'Work mail, , work  MAIL, constructor, meine E-Mail', ' Ada@example.com ')
  expect(await stored()).toEqual([
    [['constructor', 'Ada@example.com']],
    [['constructor', ['Work mail', 'meine E-Mail']]],
  ])

  await button(page, 'Edit “constructor”').press('Enter')
  // Only the phrase changes here, so the replacement and the other phrases must move to the new
  // key. Plain objects inherit both `constructor` and `__proto__`, so these names reveal code that
  // mistakes inherited members for stored commands.
  await submitDialog(page, '__proto__')
  expect(await stored()).toEqual([[['__proto__', 'Ada@example.com']], [['__proto__', ['Work mail', 'meine E-Mail']]]])

  await button(page, 'Add command').press('Enter')
  await submitDialog(page, 'constructor', '', 'new')
  await button(page, 'Delete “__proto__”').press('Enter')
  await button(page, 'Delete').press('Enter')
  // The second list is empty because the new command has no other phrases and the deletion also
  // removed those of `__proto__`.
  expect(await stored()).toEqual([[['constructor', 'new']], []])
})

pageTest('the form says which command it replaces, and which phrase another command has', async ({ open }) => {
  const settings = {
    custom_commands: { 'my address': '1 High Street\nLeeds', 'sign off': 'Kind regards' },
    custom_command_aliases: { 'my address': ['my flat'] },
  }
  const page = await open('/commands', { settings })
  const [phrase, others] = [page.getByLabel('Command phrase'), page.getByLabel('Other phrases')]
  const notices = () => page.getByRole('dialog').getByRole('status').allTextContents()

  await button(page, 'Add command').press('Enter')
  expect(await notices()).toEqual(['', ''])
  await phrase.fill(' My  Address')
  // The command that this phrase belonged to is replaced.
  await others.fill('my flat, Sign-Off')
  // ` My  Address` matches `my address` despite its case and spaces, and `Sign-Off` matches `sign
  // off` despite the hyphen. The notice quotes the phrase as typed but the command as stored.
  expect(await notices()).toEqual([
    'This replaces the existing command “my address”.',
    '“Sign-Off” already belongs to the command “sign off”.',
  ])
  await screenshot(page, 'command-replaces')
  await phrase.fill('my flat')
  expect((await notices())[0]).toBe('“my flat” already belongs to the command “my address”.')
  await button(page, 'Cancel').press('Enter')

  await button(page, 'Edit “my address”').press('Enter')
  // A command doesn't conflict with itself, so editing it under its own phrase gives no notice.
  expect(await notices()).toEqual(['', ''])
  await phrase.fill('sign off')
  expect((await notices())[0]).toBe('This replaces the existing command “sign off”.')
})

pageTest('the period removal switch is saved', async ({ open }) => {
  const page = await open('/commands')
  await page.getByRole('switch', { checked: true }).press('Space')
  await page.getByRole('switch', { checked: false }).waitFor()
  expect(await storedSetting(page, 'voice_command_period_removal')).toBe(false)
})

pageTest.for(LOOKS)('a long command stays inside the list: $theme, $language', async (look, { open }) => {
  const settings = {
    custom_commands: { 'my email': 'ada@example.com', 'sign off': 'Kind regards,\nAda', 'the link': 'x'.repeat(400) },
    custom_command_aliases: { 'my email': ['my work email', 'meine E-Mail'] },
  }
  const page = await open('/commands', { ...look, settings })
  await page.getByText('meine E-Mail').waitFor()
  await screenshot(page, 'commands')
  // `scrollWidth` exceeds `clientWidth` as soon as something sticks out sideways, which the 400
  // letters without a break would do if they didn't wrap.
  expect(await page.locator('main ul').evaluate((list) => list.scrollWidth - list.clientWidth)).toBe(0)
})

pageTest('a pasted essay as a phrase is shown and quoted in part', async ({ open }) => {
  // The phrase is 50,000 characters long, so the limits on row height and dialog text hold only if
  // both places shorten it.
  const page = await open('/commands', { settings: { custom_commands: { ['word '.repeat(10_000)]: 'Essay' } } })
  const row = page.getByRole('listitem').filter({ hasText: 'Essay' })
  expect((await row.boundingBox())?.height).toBeLessThan(150)
  await row.getByRole('button', { name: /^Delete/ }).click()
  expect((await page.getByRole('alertdialog').innerText()).length).toBeLessThan(300)
})
