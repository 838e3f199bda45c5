/*
 * Runs dictations in Local mode, where separate worker processes do the speech recognition and the
 * rewriting. The tests find these processes on the desk and stop, resume or kill them with
 * signals, which creates busy and broken states at a known moment. They then check the letter, the
 * history and the notices, and that a new dictation works without any repair by the test.
 */
import { expect, inject } from 'vitest'
import { submitDialog } from '../app/testing/pages/forms'
import { isRunning } from '../scripts/isRunning'
import { USUAL_ANSWER } from '../servers/models/mirror'
import type { Desk } from './desk'
import { findWorker, startWritingLocally, switchMode, turnOnRewriting } from './desk/localMode'
import { otherPage } from './desk/otherPage'
import { restart } from './desk/restart'
import { until } from './desk/until'
import { journey } from './journey'

/**
 * Waits until the worker has started, so that its process number can be used for signals.
 */
const workerOf = (desk: Desk, kind: 'speech' | 'text') => until(`the ${kind} worker`, () => findWorker(desk, kind))

journey('a Local dictation applies the glossary and writes numbers as digits', async ({ desk, servers }) => {
  const { page, letter, vudedir, dictate } = await startWritingLocally(desk, servers, inject('built'), {
    async beforeWriting(page) {
      await page.evaluate(() => window.desktopAPI.openSettingsPanel('/glossary'))
      await page.getByRole('button', { name: 'Add term' }).press('Enter')
      await submitDialog(page, 'Katrin')
    },
  })
  await dictate('Please send Catrin the three hundred twenty five today.')
  await expect.poll(letter.text).toBe('Please send Katrin the 325 today. ')
  // The log may tell how many terms there are, but not the word itself, in either spelling.
  expect(vudedir.mainLog()).toContain('glossaryTermCount: 1')
  expect(vudedir.mainLog()).not.toMatch(/[CK]atrin/)

  await switchMode(page, 'cloud')
  // Leaving Local mode must also end the speech worker.
  await expect.poll(() => findWorker(desk, 'speech')).toBeUndefined()
})

journey(
  'a second Local dictation starts while the first is still being decoded, and both are pasted',
  async ({ desk, servers }) => {
    const writer = await startWritingLocally(desk, servers, inject('built'))
    await writer.startDictation()
    // The worker has to open the session before it is frozen, or the first dictation would have
    // nothing to feed.
    await until('the session', () => writer.vudedir.mainLog().includes('native stream ready'))
    const worker = await workerOf(desk, 'speech')
    // SIGSTOP freezes the worker without ending it, so the first dictation remains undecoded until
    // SIGCONT.
    process.kill(worker, 'SIGSTOP')
    await writer.speak('First report.')
    await writer.pressDictationKey()
    // The entry appears while the worker is still frozen, which shows that it does not wait for
    // the decoding.
    await expect.poll(writer.history).toHaveLength(1)

    await writer.dictate('Second letter.')
    process.kill(worker, 'SIGCONT')
    await expect.poll(writer.letter.text).toBe('First report. Second letter. ')
  },
)

journey(
  'when the speech worker dies, the user is told, the audio is kept and the next dictation works',
  async ({ desk, servers }) => {
    const writer = await startWritingLocally(desk, servers, inject('built'))
    await writer.startDictation()
    await writer.speak('First report.')
    await until('the session', () => writer.vudedir.mainLog().includes('native stream ready'))
    // Killed in the middle of a session, before the dictation is ended, so no transcript can come
    // back.
    process.kill(await workerOf(desk, 'speech'), 'SIGKILL')
    await writer.pressDictationKey()

    const notices = await otherPage(writer.page, '/tooltip.html')
    await notices.getByText('Transcript not generated.').waitFor()
    await expect.poll(writer.history).toMatchObject([{ status: 'failed', hasAudio: true }])

    // Needs a new worker, which the application has to start by itself.
    await writer.dictate('Second letter.')
    await expect.poll(writer.letter.text).toBe('Second letter. ')
  },
)

journey(
  'when the text worker dies, the user is told, the text is kept and the next rewrite works',
  async ({ desk, servers }) => {
    const writer = await startWritingLocally(desk, servers, inject('built'))
    await turnOnRewriting(writer.page)
    await writer.startDictation()
    const worker = await workerOf(desk, 'text')
    // Freezing the text worker keeps the rewrite pending, so that the kill below hits it halfway.
    // Otherwise the rewrite could finish first. SIGKILL also ends a frozen process.
    process.kill(worker, 'SIGSTOP')
    await writer.speak('First report.')
    await writer.pressDictationKey()
    await until('the rewrite', () => writer.vudedir.mainLog().includes('prompt-applying'))
    process.kill(worker, 'SIGKILL')

    const notices = await otherPage(writer.page, '/tooltip.html')
    await notices.getByText("Couldn't rewrite the text. Your dictation is in History.").waitFor()
    await expect.poll(writer.history).toMatchObject([{ text: 'First report.', hasAudio: true }])

    await writer.dictate('Second letter.')
    // The model's answer stands in the letter instead of the spoken words, so the rewrite did take
    // place.
    await expect.poll(writer.letter.text).toBe(`${USUAL_ANSWER} `)

    // Noted before the restart, because a later search would find the new workers. None of the old
    // ones may outlive it.
    const workers = [await workerOf(desk, 'speech'), await workerOf(desk, 'text')]
    await restart(writer.vudedir)
    expect(workers.filter(isRunning)).toEqual([])
  },
)
