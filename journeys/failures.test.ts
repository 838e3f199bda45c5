/*
 * Follows one user through a question, a dictation and a file transcription with a key that has no
 * credit, and then through local mode without a model. The steps build on each other: the last
 * dictation's recording stays available, so the recovery hotkey can try it again under changed
 * settings.
 */
import { copyFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, inject } from 'vitest'
import { dropFiles } from '../app/testing/mediaFiles'
import { findAskWindow } from './desk/askWindow'
import { otherPage } from './desk/otherPage'
import { SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

/**
 * `getByText` matches part of a text, so this also finds longer messages that contain it.
 */
const REASON = 'Your OpenAI account has no API credit left'

journey(
  'an OpenAI account without credit and a missing speech model are named wherever they are met',
  { timeout: 240_000 },
  async ({ desk, servers }) => {
    const writer = await startWriting(desk, servers, inject('built'))
    const { page } = writer
    await writer.useOwnKey('sk-good')
    await writer.startDictation('ctrl+alt+c')
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    const ask = await findAskWindow(desk, page)
    await expect.poll(ask.isOnScreen).toBe(true)

    // The key changes only after a question has opened the ask window with a good one, so the
    // follow-up question is what meets the error.
    await writer.useOwnKey('sk-no-credit')
    const requests = servers.steering.watch()
    await ask.page.getByRole('textbox').fill('And at noon?')
    await ask.page.getByRole('textbox').press('Enter')
    await ask.page.getByText(REASON).waitFor()

    await writer.startDictation()
    await desk.microphone.hear(SPEECH.clubs.file)
    await writer.pressDictationKey()
    const notices = await otherPage(page, '/tooltip.html')
    // The notice about the question is still there, but it speaks of no recording.
    const notice = notices.getByText(/no API credit left.* The recording is in History/)
    await notice.waitFor()
    // One audio request since the key changed means that the failed dictation was not sent again
    // by itself.
    expect(requests.filter((request) => request.includes('/audio/'))).toHaveLength(1)
    await desk.press('ctrl+alt+r')
    // The old notice has to disappear first, or the next wait would be satisfied by it without any
    // new attempt.
    await notice.waitFor({ state: 'hidden' })
    await notice.waitFor()

    const file = join(desk.home, 'clubs.wav')
    copyFileSync(SPEECH.clubs.file, file)
    await page.locator('[data-sidebar="menu-button"]', { hasText: 'File Transcription' }).click()
    await dropFiles(page.getByRole('button', { name: 'Drop audio' }), [file])
    await page.getByRole('button', { name: 'Transcribe 1 file' }).click()
    await page.getByText(REASON).waitFor()
    expect(await page.getByRole('button', { name: 'Retry' }).count()).toBe(0)

    // The same recording is tried again, now on the device, where no model has been downloaded.
    await page.evaluate(() => window.localStorage.setItem('vudedir-device-provider-mode', 'local'))
    await desk.press('ctrl+alt+r')
    await notices.getByText('Download the speech model to dictate offline.').waitFor()
  },
)
