/*
 * Follows the figures on Home and Usage Insights through one run of the application. Two cloud
 * dictations, seeded cloud usage and a dictation on the user's own key add up for one account, and
 * then a second account signs in and must see none of it. The steps depend on their order, because
 * the expected totals include what earlier steps wrote.
 */
import { expect, inject } from 'vitest'
import { createAccount } from '../app/testing/accounts'
import { seedCloudUsage } from '../app/testing/cloudUsage'
import { readFigures } from '../app/testing/pages/figures'
import { signIn } from './desk/signIn'
import { SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

journey(
  'Home and Usage show what was dictated, to its own account only',
  { timeout: 180_000 },
  async ({ desk, servers }) => {
    const writer = await startWriting(desk, servers, inject('built'))
    const { page } = writer
    const account = await createAccount(servers)
    const figures = () => readFigures(page)
    const goTo = (name: string) => page.locator('[data-sidebar="menu-button"]', { hasText: name }).click()
    async function switchToOwnKey() {
      await page.evaluate(() => window.desktopAPI.sendSettingsUpdate('providerMode', 'bring-your-key'))
      // The setting travels through the desktop API, so its arrival in the page's storage is
      // awaited before anything relies on the new mode.
      await page.waitForFunction(() => localStorage.getItem('vudedir-device-provider-mode') === 'bring-your-key')
    }
    async function dictate() {
      await writer.startDictation()
      await desk.microphone.hear(SPEECH.clubs.file)
      await writer.pressDictationKey()
    }

    for (const hears of ['The first letter.', 'And here is another.']) {
      // Each text is given for one use, so the second dictation hears the second one.
      servers.steering.tell({ path: '/speech', socket: { hears }, times: 1 })
      await dictate()
      await page.getByRole('listitem').getByText(hears).waitFor()
    }
    // The texts have 3 and 4 words, which makes 7.
    await expect.poll(figures).toMatchObject({ 'Total words dictated': '7', 'Words today': '7' })

    await goTo('Usage Insights')
    await page.getByRole('tab').getByText('0 min').waitFor()
    await seedCloudUsage(servers, account, { minutes: 30, words: 4200 })
    // The usage was seeded behind the page's back, so the page has to ask for it again.
    await page.getByRole('button', { name: 'Refresh' }).click()
    await page.getByRole('tab').getByText('30 min').waitFor()
    await goTo('Home')
    // 4,207 is the 4,200 seeded words plus the 7 dictated ones.
    await expect.poll(figures).toMatchObject({ 'Total words dictated': '4,207', 'Time saved': '1h 10m' })

    await page.evaluate(() => window.vudedirSecureStorage.saveApiKey('sk-good-1234'))
    await switchToOwnKey()
    const transcript = { text: 'Paid by myself.', usage: { input_tokens: 40, output_tokens: 2 } }
    servers.steering.tell({ path: '/openai/v1/audio', answer: { body: transcript } })
    await dictate()
    await goTo('Usage Insights')
    // 40 input and 2 output tokens make 42, and the key is shown by its first and last four
    // characters.
    await page.getByRole('region', { name: 'Your API Key (sk-g…1234)' }).getByText('42 tokens · 3 words').waitFor()

    await page.getByTitle('Logout').click()
    await signIn(page, servers, { email: 'grace@example.com' })
    await goTo('Usage Insights')
    // Exact, because '30 min' from the first account also contains '0 min'.
    await page.getByRole('tab').getByText('0 min', { exact: true }).waitFor()
    await switchToOwnKey()
    await page.getByText('No usage recorded yet').waitFor()
    await goTo('Home')
    await page.getByText('Start a dictation session').waitFor()
    expect(await figures()).toMatchObject({ 'Total words dictated': '0' })
  },
)
