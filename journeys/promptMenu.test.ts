import { expect, inject } from 'vitest'
import { focusedWindow } from './desk/keyboard'
import { signIn } from './desk/signIn'
import { until } from './desk/until'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

const speech = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb-0930.wav'
journey('a language chosen beside the button is that of the next dictation', async ({ desk, servers }) => {
  Object.assign(desk.environment, { VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  const button = await page.evaluate(async () => {
    await window.desktopAPI.saveHotkey('recordHotkey', 'Control+Space')
    window.desktopAPI.reregisterShortcuts()
    window.desktopAPI.minimizeMainWindow()
    return (await window.desktopAPI.getMicrophoneWindowBounds()) ?? { x: 0, y: 0, width: 0, height: 0 }
  })
  await page.route('**/cloud/process-text', async (route) => {
    const { type, targetLanguage } = route.request().postDataJSON()
    await route.fulfill({ json: { text: `${type} to ${targetLanguage}` } })
  })
  const letter = await desk.openTextWindow()

  await desk.click({ x: button.x + button.width / 2, y: button.y + button.height / 2 }, 'right')
  const keyboardIsIn = (title: string) =>
    until(`${title} to have the keyboard`, async () => (await focusedWindow(desk.environment)) === title)
  await keyboardIsIn('Prompt menu')
  const menu = await page.evaluate(() => window.desktopAPI.getPromptDropdownWindowBounds())
  if (!menu) throw new Error('The menu has no window.')
  // The language is its last row. The list that opens has its caret in the search.
  await desk.click({ x: menu.x + 100, y: menu.y + menu.height - 28 })
  await keyboardIsIn('Prompt submenu')
  await desk.press('g', 'e', 'r', 'm', 'a', 'n', 'Tab', 'Tab', 'Return')
  await keyboardIsIn('Prompt menu')
  await desk.press('Escape')
  await keyboardIsIn('Letter')

  await desk.press('ctrl+space')
  await until('the microphone to listen', () => vudedir.mainLog().includes('] MIC_READY'))
  await desk.microphone.hear(speech)
  await desk.press('ctrl+space')
  await expect.poll(letter.text).toBe('live_translate to de ')
})
