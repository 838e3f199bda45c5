/*
 * Opens the memory page in a real browser and checks two things: what becomes of typed facts, and
 * which keys the examples name. Hotkeys and refusals are set on `main` before `open`, so the page
 * starts with them.
 */
import { expect } from 'vitest'
import { LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { poseAs } from '../../../../testing/pages/poseAs'

pageTest('saves one fact for each line, and leaves the typed text alone', async ({ open }) => {
  const page = await open('/memory')
  const field = page.getByRole('textbox', { name: 'Ask Vudedir memory' })
  const typed = 'I  sail \n\ni sail\nI am Ada'
  await field.pressSequentially(typed)
  await page.getByText('One fact per line · 2 / 50').waitFor()
  expect(await field.inputValue()).toBe(typed)
  // A reload drops the draft, so the field now shows the stored facts.
  await page.reload()
  expect(await field.inputValue()).toBe('I sail\nI am Ada')

  // The lines run from "Fact 0" to "Fact 50". The last is one too many to be stored, but it must
  // stay in the field.
  await field.fill(Array.from({ length: 51 }, (_, index) => `Fact ${index}`).join('\n'))
  await page.getByText('Only the first 50 lines are kept.').waitFor()
  expect(await field.inputValue()).toContain('Fact 50')
})

/**
 * Labels in page order: three for the prompt hotkey, then two for the recording hotkey.
 */
const KEYS = {
  en: ['Ctrl', 'Shift', 'K', 'Ctrl', 'Space'],
  de: ['Strg', 'Umschalt', 'K', 'Strg', 'Leertaste'],
  fr: ['Ctrl', 'Maj', 'K', 'Ctrl', 'Espace'],
}

pageTest.for(LOOKS)('names the hotkeys that the user has chosen: $theme, $language', async (look, { open, main }) => {
  main.store.set('promptHotkey', 'Control+Shift+K')
  main.store.set('recordHotkey', 'Control+Space')
  const page = await open('/memory', look)
  await expect.poll(() => page.getByRole('main').locator('kbd').allTextContents()).toEqual(KEYS[look.language])
  await screenshot(page, 'memory')
})

pageTest('names only the double tap where the hotkey types a letter', async ({ open, main }) => {
  main.answer('get-hotkey-refusal', () => ({ character: 'ć' }))
  const page = await open('/memory', { prepare: poseAs('Win32') })
  await page.getByText('Double-tap Ctrl in any app and say').waitFor()
})

pageTest('names no key where none works', async ({ open, main }) => {
  // With both double taps off and the hotkeys refused, the hints must fall back to texts without a
  // key.
  main.store.set('enableDoubleTapDictation', false).set('enableDoubleTapContextAction', false)
  main.answer('get-hotkey-refusal', () => 'unavailable')
  const page = await open('/memory', { prepare: poseAs('Win32') })
  await page.getByText('Start Ask Vudedir in any app and say').waitFor()
  await page.getByText('Press the mic button to finish.').waitFor()
})
