import type { Page } from 'playwright-core'

/** Fills the open dialog's text fields from the top, submits it and waits until it has gone. */
export async function submitDialog(page: Page, ...values: string[]): Promise<void> {
  const dialog = page.getByRole('dialog')
  for (const [index, value] of values.entries()) await dialog.getByRole('textbox').nth(index).fill(value)
  await dialog.locator('[type=submit]:enabled').press('Enter')
  await dialog.waitFor({ state: 'detached' })
}

/** Uses the keyboard: a long list shifts when its scroll arrow appears, and a click at that moment chooses nothing. */
export async function choose(page: Page, select: string, option: string): Promise<void> {
  await page.getByRole('combobox', { name: select, disabled: false }).press('Enter')
  // The list takes the focus once it is in position.
  await page.locator('[role=option]:focus').waitFor()
  await page.getByRole('option', { name: option }).press('Enter')
  await page.getByRole('listbox').waitFor({ state: 'detached' })
}

/** A JSON setting of the signed-in account. It is parsed here, because a key "__proto__" would not survive the transfer. */
export async function storedSetting(page: Page, key: string) {
  const read = (name: string) => localStorage.getItem(`${localStorage.getItem('vudedir-active-namespace')}::${name}`)
  return JSON.parse((await page.evaluate(read, key)) ?? 'null')
}
