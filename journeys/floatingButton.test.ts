import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { restart } from './desk/restart'
import { SPEECH } from './desk/speech'
import { until } from './desk/until'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const dictation = journey.extend('writer', async ({ desk, servers }) => {
  const writer = await startWriting(desk, servers, inject('built'))
  const button = await smallPage(writer.page, 'microphone')
  const pill = button.getByRole('button', { name: /^(Dictate|Stop and paste)$/ }).first()

  /** At rest it is a dot. */
  const isAtRest = async () => (await pill.boundingBox())?.width === 10

  return {
    ...writer,
    isAtRest,
    async clickButton() {
      const place = await placeOfButton(writer.page)
      await desk.pointAt(place)
      // Until then a click would fall through to the window below.
      await until('the button to notice the pointer', async () => !(await isAtRest()))
      await desk.click(place)
    },
    /** The tallest bar of the level meter. */
    level: () =>
      pill.locator('[style*=height]').evaluateAll((bars) => Math.max(...bars.map((bar) => bar.clientHeight))),
    /** The page of the notices, with the one that says this. */
    async notice(text: string) {
      const page = await smallPage(writer.page, 'tooltip')
      await page.getByText(text).waitFor()
      return page
    },
  }
})

const smallPage = (main: Page, name: string) =>
  until(`the page ${name}`, () =>
    main
      .context()
      .pages()
      .find((page) => page.url().endsWith(`/${name}.html`)),
  )

/** The middle of the button's window. */
async function placeOfButton(page: Page) {
  const bounds = await page.evaluate(() => window.desktopAPI.getMicrophoneWindowBounds())
  if (!bounds) throw new Error('The floating button has no window.')
  return { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 }
}

dictation('clicks on the floating button dictate, and it shows that it listens', async ({ desk, writer }) => {
  expect(await writer.isAtRest()).toBe(true)
  await writer.clickButton()
  await until('the microphone to listen', () => writer.vudedir.mainLog().includes('] MIC_READY'))
  const heard = desk.microphone.hear(SPEECH.amiable.file)
  await expect.poll(writer.level).toBeGreaterThan(15)
  await heard
  await writer.clickButton()
  // The letter kept the keyboard. The start sound may cover the first word.
  await expect.poll(writer.written).toMatch(/might even have been made amiable himself$/)
  await desk.click({ x: 5, y: 5 })
  await expect.poll(writer.isAtRest).toBe(true)
})

dictation('a cancelled dictation comes back with the key that the notice names', async ({ desk, writer }) => {
  await writer.page.evaluate(async () => {
    await window.desktopAPI.saveHotkey('regenerateHotkey', 'Control+R')
    window.desktopAPI.reregisterShortcuts()
  })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.clubs.file)
  const pill = await placeOfButton(writer.page)
  await desk.pointAt(pill)
  await desk.click({ x: pill.x - 62, y: pill.y })
  await writer.notice('Cancelled. Press Ctrl+R to recover.')
  expect(await writer.written()).toBe('')
  await desk.press('ctrl+r')
  await expect.poll(writer.written).toBe(SPEECH.clubs.words)
})

dictation('a dictation without speech leads to the microphone settings', async ({ writer }) => {
  await writer.startDictation()
  await writer.pressDictationKey()
  const notice = await writer.notice('No speech detected.')
  await notice.getByRole('button', { name: 'Mic settings' }).click()
  await expect.poll(() => writer.page.url()).toContain('/settings?tab=audio')
})

dictation('whoever does not want to wait for a slow cloud cancels', async ({ desk, servers, writer }) => {
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  servers.steering.tell({ path: '/cloud', delay: 60_000 })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.clubs.file)
  await writer.pressDictationKey()
  const slow = await writer.notice('Taking longer than usual')
  expect(await writer.isAtRest()).toBe(false)
  await slow.getByRole('button', { name: 'Dismiss' }).click()
  await writer.notice('Cancelled.')
  await expect.poll(writer.isAtRest).toBe(true)
})

dictation('the floating button stays where it was left, also after a restart', async ({ desk, writer }) => {
  await writer.page.evaluate(() => {
    const account = window.localStorage.getItem('vudedir-active-namespace')
    window.localStorage.setItem(`${account}::microphoneRememberPosition`, 'true')
  })
  const left = { x: 400, y: 700 }
  await desk.drag(await placeOfButton(writer.page), left)
  await expect.poll(() => placeOfButton(writer.page)).toEqual(left)
  const page = await restart(writer.vudedir)
  await expect.poll(() => placeOfButton(page)).toEqual(left)
})
