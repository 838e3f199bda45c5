/*
 * Follows the keyboard focus from the letter into the button's menu windows and back, by window
 * title. Both journeys get the page, the letter and the dictation helpers from startWriting and
 * open the menu with a right click. The text that reaches the letter then shows whether the focus
 * and the chosen language were right.
 */
import { expect, inject } from 'vitest'
import { findFloatingButton } from './desk/floatingButton'
import { SPEECH } from './desk/speech'
import { until } from './desk/until'
import { startWriting } from './desk/writer'
import { journey } from './journey'

journey("a language chosen in the button's menu applies to the next dictation", async ({ desk, servers }) => {
  const { page, letter, startDictation, pressDictationKey } = await startWriting(desk, servers, inject('built'))
  // The reply repeats two fields of the request, so the letter itself shows which prompt type and
  // language were sent.
  await page.route('**/cloud/process-text', async (route) => {
    const { type, targetLanguage } = route.request().postDataJSON()
    await route.fulfill({ json: { text: `${type} to ${targetLanguage}` } })
  })
  // Keys go to the window that has the focus at that moment, so a press must wait for the right
  // one.
  const keyboardIsIn = (title: string) =>
    until(`${title} to get the focus`, async () => (await desk.focusedWindow()) === title)

  const button = await findFloatingButton(desk, page)
  await button.click('right')
  await keyboardIsIn('Prompt menu')
  const menu = await page.evaluate(() => window.desktopAPI.getPromptDropdownWindowBounds())
  if (!menu) throw new Error('The menu has no window.')
  // The language is the last row. The submenu opens with its search field focused.
  await desk.click({ x: menu.x + 100, y: menu.y + menu.height - 28 })
  await keyboardIsIn('Prompt submenu')
  await desk.press('g', 'e', 'r', 'Return')
  await keyboardIsIn('Prompt menu')
  await desk.press('Escape')
  await keyboardIsIn('Letter')

  await startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await pressDictationKey()
  // The stubbed reply ends in "de". The space after it is added on the way to the letter.
  await expect.poll(letter.text).toBe('live_translate to de ')
})

journey('an open menu returns the focus for a dictation and for a paste', async ({ desk, servers }) => {
  const { page, letter, startDictation } = await startWriting(desk, servers, inject('built'))
  const button = await findFloatingButton(desk, page)
  const openMenu = async () => {
    await button.click('right')
    await expect.poll(desk.focusedWindow).toBe('Prompt menu')
  }

  await openMenu()
  await page.evaluate(() => window.desktopAPI.insertTextAndWait('Hello. ', {}))
  await expect.poll(letter.text).toBe('Hello. ')

  await openMenu()
  await startDictation()
  await expect.poll(desk.focusedWindow).toBe('Letter')
})
