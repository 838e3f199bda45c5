/*
 * Starts a recording without a stored key, then follows the notice to the settings and checks that
 * the dialog has gone.
 */
import { expect } from 'vitest'
import { pageTest } from '../../../../testing/pages'

pageTest(
  'the dialog about a missing API key does not cover the settings that its notice opens',
  async ({ open, main }) => {
    const page = await open('/', { mode: 'bring-your-key' })
    const dialog = page.getByRole('alertdialog', { name: 'OpenAI API Key Required' })
    await main.send('toggle-recording', true, 'transcription', {})
    await dialog.waitFor()
    expect(main.received('send-transcription-status')).toContainEqual(['missing-api-key'])

    // This navigation message is what closes the dialog; nobody dismisses it by hand.
    await main.send('navigate-to', '/settings?tab=advanced')
    await dialog.waitFor({ state: 'detached' })
    await page.getByLabel('OpenAI API Key').click()
  },
)
