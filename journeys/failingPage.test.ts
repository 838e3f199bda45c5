/*
 * Replaces the settings page's script with one that throws, and checks that a dictation already in
 * progress still reaches the letter and that the error screen leads back to Home.
 */
import { expect, inject } from 'vitest'
import { resembles, SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

journey('a page that throws leaves dictation working, and offers a way back', async ({ desk, servers }) => {
  const writer = await startWriting(desk, servers, inject('built'))
  const { page } = writer
  // Pages are fetched on first use, so a broken one can be served in place of the real one.
  await page.route('**/SettingsPage-*.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: 'export function SettingsPage() { throw new Error("Broken on purpose") }',
    }),
  )

  await writer.startDictation()
  await page.evaluate(() => {
    window.location.hash = '/settings'
  })
  // The clip plays only once the error is showing, so all its speech is recorded after the page
  // has failed.
  await page.getByRole('alert').getByText('Something went wrong').waitFor()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))

  await page.getByRole('button', { name: 'Go to Home' }).click()
  await page.getByText('Something went wrong').waitFor({ state: 'detached' })
  // The error could also give way to a blank page, so a heading must appear too.
  await page.getByRole('heading', { level: 1 }).waitFor()
})
