import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { pageTest, screenshot } from '../../../../testing/pages'

/** Pictures of a control inside its edge, and of it with what is below. */
async function picture(page: Page, control: Locator) {
  const box = await control.boundingBox()
  if (!box) throw new Error('The control is not visible')
  const take = async (clip: typeof box) => (await page.screenshot({ clip, animations: 'disabled' })).toString('base64')
  return {
    look: await take({ x: box.x + 4, y: box.y + 4, width: box.width - 8, height: box.height - 8 }),
    surroundings: await take({ ...box, height: box.height + 6 }),
  }
}

for (const theme of ['light', 'dark'] as const) {
  pageTest(`keyboard focus shows beside a control and leaves its look alone: ${theme}`, async ({ open }) => {
    const page = await open('/', { account: null, theme })
    const button = page.getByRole('button', { name: 'Send login code' })
    const checkbox = page.getByRole('checkbox')
    await button.waitFor()
    const before = [await picture(page, button), await picture(page, checkbox)]

    for (const [index, control] of [button, checkbox].entries()) {
      await page.keyboard.press('Tab')
      expect(await control.evaluate((it) => it === document.activeElement)).toBe(true)
      const focused = await picture(page, control)
      expect(focused.look === before[index]?.look).toBe(true)
      expect(focused.surroundings === before[index]?.surroundings).toBe(false)
      await screenshot(page, `focus-${index}`)
    }
  })
}

pageTest('a drop-down list is as wide as its field', async ({ open }) => {
  const page = await open('/settings?tab=audio')
  const field = page.locator('main [role=combobox]').last()
  await field.click()
  await screenshot(page, 'select')
  const list = page.getByRole('listbox')
  // While it opens, it has another size.
  await expect.poll(async () => (await list.boundingBox())?.width).toBe((await field.boundingBox())?.width)
})

pageTest('a tooltip opens for the keyboard, but not because a dialog has closed', async ({ open }) => {
  const page = await open('/commands', { settings: { custom_commands: { bye: 'Kind regards' } } })
  const edit = page.getByRole('button', { name: 'Edit “bye”' })
  const tooltip = page.getByRole('tooltip')
  await edit.click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await edit.and(page.locator(':focus')).waitFor()
  expect(await tooltip.count()).toBe(0)
  await page.keyboard.press('Tab')
  await tooltip.getByText('Delete').waitFor()
})
