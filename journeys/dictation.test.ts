/*
 * Runs dictations from the hotkey to their result in the built application, with local servers in
 * place of the cloud. A test typically starts recording, plays a clip into the microphone and
 * presses the hotkey again, then polls the letter or the stored history, because transcription and
 * pasting finish later. Rules given to `servers.steering` delay, refuse or script a service, so
 * they are set before the step that they should affect. After a restart or a crash, `writer.page`
 * and `writer.history` still point at the old page, so those tests fetch the main page again.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { expect, inject } from 'vitest'
import { copy, readClipboard } from './desk/clipboard'
import { otherPage } from './desk/otherPage'
import { resembles, SPEECH } from './desk/speech'
import { readHistory, startDictation, startWriting } from './desk/writer'
import { journey } from './journey'

/**
 * Amiable comes before selfish because the tests that use this play the clips in that order.
 */
const bothInOrder = resembles(SPEECH.amiable, SPEECH.selfish)

/**
 * Vitest prepares a fixture only for tests that name it in their parameters, so naming `writer` is
 * what starts the application, signs in and opens the letter.
 */
const dictation = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

dictation('a dictation is pasted at the caret word for word, and saved', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toBe(SPEECH.amiable.words)
  // `toEqual` on the whole array also fails on a second entry. It ignores only undefined
  // properties, so `kind`, which `readHistory` returns as well, has to be undefined here.
  await expect
    .poll(writer.history)
    .toEqual([
      { text: 'He might even have been made amiable himself.', status: 'completed', error: null, hasAudio: true },
    ])
})

dictation('dictates live with a key that only a request header can carry', async ({ desk, servers, writer }) => {
  servers.speech.sonioxKeyPrefix = 'temp:'
  // The text can only come from the live socket.
  servers.steering.tell({ path: '/cloud/transcribe', refuse: true })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation(
  'a dictation that finds Vudedir in front waits for the paste hotkey, or goes into its text field',
  async ({ desk, writer }) => {
    const { page } = writer
    // Gives the clipboard a known content, so that the check below can tell whether the dictation
    // left its own text there.
    await copy(desk, writer.letter, { 'text/plain': 'mine' })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    // The focus moves after the speech but before the stop, so Vudedir is in front when the text
    // is ready.
    await desk.switchToWindow('Vudedir')
    await writer.pressDictationKey()
    await (await otherPage(page, '/tooltip.html')).getByText('Press Win+Shift+V').waitFor()
    await expect.poll(() => readClipboard(desk)).toBe('mine')
    // One read is enough: the notice is already showing, so an empty letter means that the text
    // was held back, not that it is late.
    expect(await writer.written()).toBe('')
    await desk.switchToWindow('Letter')
    await desk.press('super+shift+v')
    await expect.poll(writer.written).toBe(SPEECH.amiable.words)
    await desk.switchToWindow('Vudedir')

    // The second half needs a text field inside Vudedir itself, and the feedback dialog has one.
    await page.getByRole('button', { name: 'Share feedback' }).click()
    const field = page.getByRole('dialog').getByRole('textbox').first()
    await field.focus()
    // Inserts a fixed text directly instead of dictating, so the field can be compared exactly,
    // including the trailing space.
    expect(await page.evaluate(() => window.desktopAPI.insertTextAndWait('Hello. ', {}))).toBe(true)
    await expect.poll(() => field.inputValue()).toBe('Hello. ')
  },
)

dictation('applies a glossary spelling and expands a voice command', async ({ desk, servers, writer }) => {
  // The scripted sentence replaces whatever the clip says, so the words to be replaced are known:
  // `amiable` becomes `Amyable`, and `himself` becomes `in person`.
  servers.steering.tell({ path: '/speech', socket: { hears: 'He was made amiable himself.' } })
  await writer.page.evaluate(() => {
    const account = window.localStorage.getItem('vudedir-active-namespace')
    window.localStorage.setItem(`${account}::smart_glossary`, '["Amyable"]')
    window.localStorage.setItem(`${account}::custom_commands`, '{"himself": "in person"}')
  })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The letter's words are compared in lower case, while the history keeps the capital of
  // `Amyable`. The history pattern ends right after `person`, so the full stop of the heard
  // sentence must be gone as well.
  await expect.poll(writer.written).toMatch(/made amyable in person$/)
  await expect.poll(writer.history).toMatchObject([{ text: expect.stringMatching(/made Amyable in person$/) }])
})

dictation(
  'a second dictation is pasted after the first, however long that takes',
  async ({ desk, servers, writer }) => {
    await writer.page.evaluate(() => {
      const account = window.localStorage.getItem('vudedir-active-namespace')
      // In this style every text goes through a language model.
      window.localStorage.setItem(`${account}::dictation_style_mode_v1`, 'formal')
    })
    // With `times: 1` only the first text is held up for ten seconds. The second can be ready long
    // before it, and would land first if texts were pasted as they finish.
    servers.steering.tell({ path: '/cloud/process-text', delay: 10_000, times: 1 })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.selfish.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(bothInOrder)
  },
)

dictation('stopping and immediately starting again loses no words', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The first recording is still capturing the last word.
  await wait(100)
  await writer.pressDictationKey()
  // The plain key press above does not wait for the recorder as `startDictation` does, so this
  // pause gives the second recording time to begin before the clip plays.
  await wait(500)
  await desk.microphone.hear(SPEECH.selfish.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(bothInOrder)
  // The first clip ends in `himself`, the word that is lost if its recording is cut off by the
  // second one.
  expect(await writer.written()).toContain('himself')
})

dictation(
  'falls back to transcribing the recording when live speech is unavailable',
  async ({ desk, servers, writer }) => {
    // The live service is slow rather than refused, so the fallback cannot depend on receiving an
    // error.
    servers.steering.tell({ path: '/speech', delay: 60_000 })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
  },
)

dictation(
  'transcribes the recording when live speech hangs in the middle of the dictation',
  async ({ desk, servers, writer }) => {
    // This text does not resemble the clip, so the clip's words in the letter must come from the
    // recording.
    servers.steering.tell({ path: '/speech', socket: { guesses: 'Half of it.' } })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
  },
)

dictation('a cancelled dictation is not pasted, but can be recovered', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.page.evaluate(() => window.desktopAPI.cancelRecording({ source: 'microphone-ui' }))
  // Waiting for the entry first gives the check of the letter its meaning: by then the
  // cancellation has been handled.
  await expect.poll(writer.history).toEqual([{ text: '', status: 'cancelled', error: 'CANCELLED', hasAudio: true }])
  expect(await writer.written()).toBe('')
})

dictation('a quit during a recording keeps it like a cancelled one', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.vudedir.quitAndStart()
  // The old page went away with the old process, so the history is read through the new main page.
  const page = await writer.vudedir.mainPage()
  await expect
    .poll(() => readHistory(page))
    .toEqual([{ text: '', status: 'cancelled', error: 'CANCELLED', hasAudio: true }])
})

dictation('recovers what was being processed when the application quit', async ({ desk, servers, writer }) => {
  // Holding up both the live service and the cloud keeps the dictation in processing until the
  // quit.
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  servers.steering.tell({ path: '/cloud', delay: 60_000 })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // Quitting before the entry is pending could still hit the recording itself, which ends as
  // `cancelled` and not as `INTERRUPTED`.
  await expect.poll(writer.history).toMatchObject([{ status: 'pending', hasAudio: true }])
  await writer.vudedir.quitAndStart()
  // Without this, the recovery would run into the same delays of one minute.
  servers.steering.forget()

  const page = await writer.vudedir.mainPage()
  const notice = await otherPage(page, '/tooltip.html')
  await notice.getByText('Your dictation was interrupted. Press Ctrl+Alt+R to recover it.').waitFor()
  expect(await readHistory(page)).toMatchObject([{ status: 'failed', error: 'INTERRUPTED' }])
  await desk.switchToWindow('Letter')
  await desk.press('ctrl+alt+r')
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation('recovers what was said before a crash', async ({ desk, writer }) => {
  const { page, vudedir } = writer
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  const session = await page.context().newCDPSession(page)
  // The crashing page may never answer this command, so it is not awaited. The empty handler keeps
  // a late rejection from failing the test run.
  session.send('Page.crash').catch(() => {})
  const notice = await otherPage(page, '/tooltip.html')
  await notice.getByText('Your dictation was interrupted. Press Ctrl+Alt+R to recover it.').waitFor()
  await desk.press('ctrl+alt+r')
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))

  // Uses the plain helper with a newly found page, because `writer.startDictation` stays bound to
  // the page from before the crash.
  await startDictation(desk, await vudedir.mainPage())
  await desk.microphone.hear(SPEECH.selfish.file)
  // This time the whole main process is killed during the recording, so only audio that was
  // already stored can survive.
  vudedir.killAndStart()
  const newPage = await vudedir.mainPage()
  // The oldest entry comes first: the recovered dictation is completed, and the one cut off by the
  // kill counts as cancelled with its audio kept.
  await expect
    .poll(() => readHistory(newPage))
    .toMatchObject([{ status: 'completed' }, { status: 'cancelled', hasAudio: true }])
})

dictation('keeps the recording when the cloud is unreachable', async ({ desk, servers, writer }) => {
  servers.steering.tell({ path: '/speech', socket: { isSilent: true } })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The connection is cut only after the stop, so the recording itself runs normally and just its
  // transcription fails.
  servers.steering.tell({ path: '/cloud', refuse: true })
  servers.speech.stop()
  await expect.poll(writer.history).toEqual([{ text: '', status: 'failed', error: 'unreachable', hasAudio: true }])
})

dictation("dictates with the user's own key", async ({ desk, writer }) => {
  await writer.useOwnKey('sk-good')
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation('a key that the vendor rejects is not reported as silence', async ({ desk, writer }) => {
  await writer.useOwnKey('bad')
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.history).toEqual([{ text: '', status: 'failed', error: 'keyRejected', hasAudio: true }])
})

dictation('pastes what was said before the microphone disconnected', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  // No key is pressed to stop: losing the microphone has to end the recording and still deliver
  // its text.
  await desk.microphone.unplug()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})
