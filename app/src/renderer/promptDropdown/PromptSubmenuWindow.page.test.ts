/*
 * Sends the submenu page the states that the desktop side would send, and checks that closing
 * empties the panel before another list is opened.
 */
import { expect } from 'vitest'
import { pageTest } from '../../../testing/pages'

pageTest('the submenu is empty while closed, so that it never opens with the previous list', async ({ open, main }) => {
  const page = await open('promptSubmenu')
  const panel = page.locator('main')
  await panel.waitFor()
  expect(await panel.textContent()).toBe('')

  await main.send('prompt-submenu-state', { kind: 'prompts', visible: true })
  await panel.getByText('Work Email').waitFor()
  await main.send('prompt-submenu-state', { kind: null, visible: false })
  // React renders some time after the message arrives, so the check repeats until the text is
  // gone.
  await expect.poll(() => panel.textContent()).toBe('')
  await main.send('prompt-submenu-state', { kind: 'languages', visible: true })
  await panel.getByText('Afrikaans').waitFor()
})
