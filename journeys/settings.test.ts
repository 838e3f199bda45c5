/*
 * Changes settings in the main page and proves each change by dictating into a letter. The writer
 * fixture starts the application together with the letter, and the journeys move the page by its
 * hash. Text in the letter is compared by resemblance, since recognised speech need not match word
 * for word.
 */
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { resembles, SPEECH } from './desk/speech'
import { until } from './desk/until'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const settings = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

/**
 * Changing just the hash switches the route without reloading the page.
 */
const go = (page: Page, route: string) =>
  page.evaluate((route) => {
    window.location.hash = route
  }, route)

settings(
  'a hotkey field refuses keys that are in use, and a new hotkey starts a dictation',
  async ({ desk, writer }) => {
    const { page, vudedir } = writer
    await go(page, '/settings?tab=interface')
    await desk.switchToWindow('Vudedir')
    // Returns without waiting for an outcome, because the callers look in different places: a
    // refusal appears in the page, a success in the main log.
    async function record(keys: string) {
      await page.getByRole('button', { name: 'Start/Stop Recording' }).click()
      await page.getByText('Press keys').waitFor()
      // The main process handles messages in order, so by this reply it has suspended the hotkeys.
      await page.evaluate(() => window.desktopAPI.getPlatform())
      await desk.press(keys)
    }
    await record('ctrl+alt+c')
    await page.getByText('already used for “Rewrite or ask”').waitFor()
    await record('ctrl+shift+F9')
    // The main process registers the key some time after the press, and a dictation started
    // earlier would find no such hotkey.
    await until('the new key', () => vudedir.mainLog().includes('registered successfully: Control+Shift+F9'))

    await desk.switchToWindow('Letter')
    await writer.startDictation('ctrl+shift+F9')
    await desk.microphone.hear(SPEECH.amiable.file)
    await desk.press('ctrl+shift+F9')
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
  },
)

settings('another microphone shows its level and records the dictation', async ({ desk, writer }) => {
  const { page } = writer
  const headset = await desk.microphone.plugInHeadset()
  await go(page, '/settings?tab=audio')
  await page.getByRole('combobox', { name: 'Input Device' }).click()
  await page.getByRole('option', { name: 'Headset' }).click()
  await page.getByRole('button', { name: 'Check microphone' }).click()
  // The level rises only while there is sound, so the wait has to run alongside the playback. A
  // missing progress bar gives NaN, which is not above 2, and the wait goes on.
  await Promise.all([
    page.waitForFunction(() => Number(document.querySelector('[role=progressbar]')?.ariaValueNow) > 2),
    headset.hear(SPEECH.selfish.file),
  ])

  await writer.startDictation()
  await page.getByRole('button', { name: 'Check microphone' }).waitFor()
  // The sound goes to the headset alone, so the text also proves which microphone was recorded.
  await headset.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

settings(
  'switches to an own key, tests it, dictates, and switches back once the text is pasted',
  async ({ desk, writer }) => {
    const { page } = writer
    await go(page, '/providers')
    await page.getByRole('button', { name: /^Bring Your Own Key/ }).click()
    await page.getByRole('button', { name: 'Confirm switch' }).click()
    // The switch ends on the start route. Opening the settings earlier could be undone by that
    // navigation.
    await page.waitForURL(/#\/$/)
    await go(page, '/settings?tab=advanced')
    await page.getByLabel('OpenAI API Key').fill('sk-good')
    await page.getByRole('button', { name: 'Test Connection' }).click()
    await page.getByText('API key validated successfully.').waitFor()

    await go(page, '/providers')
    const cloud = page.getByRole('button', { name: /^Vudedir Cloud/ })
    await writer.startDictation()
    await page.getByText('Finish dictating and wait for the text').waitFor()
    expect(await cloud.isDisabled()).toBe(true)
    // Calls the bridge directly, past the disabled button, to check that the switch is also
    // refused there during a dictation.
    expect(await page.evaluate(() => window.desktopAPI.beginServiceModeSwitch())).toBe(false)
    await desk.microphone.hear(SPEECH.amiable.file)
    // The wait must exist before the key press, or a quick request could be missed. It proves that
    // the recording took the vendor's route.
    const sentToVendor = page.waitForRequest('**/openai/v1/audio/transcriptions')
    await writer.pressDictationKey()
    await sentToVendor
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))

    // The click waits until the button is enabled again, which is how the end of the dictation is
    // noticed.
    await cloud.click()
    await page.getByRole('button', { name: /^Service mode: Vudedir Cloud/ }).waitFor()
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.selfish.file)
    await writer.pressDictationKey()
    // The letter still holds the first dictation, so both texts are expected, in this order.
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable, SPEECH.selfish))
  },
)
