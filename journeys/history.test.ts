/*
 * Plants a history entry in the page's local storage, reloads, and checks that it moves to the
 * settings file without its text being readable there.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import { journey } from './journey'

const COPY = 'anon::transcription_history'
const entry = { timestamp: Date.now(), text: 'Said when the keychain was locked.', status: 'completed' }

journey(
  'history that could not be saved is saved on the next start, and not as plain text',
  async ({ desk, vudedir }) => {
    const page = await vudedir.mainPage()
    await page.evaluate(([key, copy]) => localStorage.setItem(key, copy), [COPY, JSON.stringify([entry])] as const)
    await page.reload()

    // The copy goes away only in the new start, so waiting for this keeps the single reads below
    // from running too early.
    await expect.poll(() => page.evaluate((key) => localStorage.getItem(key), COPY)).toBeNull()
    const readHistory = () => page.evaluate(() => window.desktopAPI.getTranscriptionHistorySync('anon'))
    expect(await readHistory()).toEqual([entry])
    const settings = readFileSync(join(desk.home, '.config/Vudedir/settings.json'), 'utf8')
    // Without this check, the next one would also pass on a file that holds no history at all.
    expect(settings).toContain('transcriptionHistoryByAccount')
    expect(settings).not.toContain(entry.text)

    await page.evaluate(() => window.desktopAPI.clearTranscriptionHistory('anon'))
    expect(await readHistory()).toEqual([])
  },
)
