/*
 * Runs whole journeys of asking about selected text by voice, on a desk of its own with steered
 * servers. A test tells the cloud its one-time answer, selects a sentence in the letter, speaks
 * the question between two hotkey presses, and then checks the letter, the Ask window and the
 * history. The answer, and a hold on the request where one is used, must be in place before the
 * question is sent. Results arrive asynchronously, so checks that have to wait for them poll.
 */
import { fileURLToPath } from 'node:url'
import { expect, inject } from 'vitest'
import { ASK_ANSWER } from '../servers/askAnswer'
import type { Servers } from '../servers/start'
import type { Desk } from './desk'
import { findAskWindow } from './desk/askWindow'
import { copy, readClipboard } from './desk/clipboard'
import { findFloatingButton, placeOfFloatingButton } from './desk/floatingButton'
import { otherPage } from './desk/otherPage'
import { signIn } from './desk/signIn'
import { SPEECH } from './desk/speech'
import { startWriting, type Writer } from './desk/writer'
import { journey } from './journey'

const SENTENCE = 'The lighthouse keeper were late.'
const ANSWER = 'A keeper tends the lamp.'
/** Words of the spoken question. The recogniser may miss one. */
const QUESTION = /might|amiable|himself/

/**
 * The application starts with this fixture, so a test that must change the desk beforehand uses
 * `journey` and calls `startWriting` itself.
 */
const asking = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

const answerOnce = (servers: Servers, action: string, content: string) =>
  servers.steering.tell({ path: '/cloud/process-text', times: 1, answer: { body: { action, content } } })

/** Holds the next question to the cloud until `release` is called. */
async function holdQuestion({ page }: Writer) {
  // Set once the page sends its question, so it is both the way to let the request pass and the
  // sign that it is waiting.
  let letPass: (() => void) | undefined
  await page.route(
    '**/process-text',
    async (route) => {
      await new Promise<void>((resolve) => {
        letPass = resolve
      })
      await route.continue()
    },
    { times: 1 },
  )
  return {
    isWaiting: () => letPass !== undefined,
    /** Resolves once the page has the answer. */
    async release() {
      // Listens before letting the request go, as a quick response could otherwise be missed.
      // `finished` then waits for its body.
      const answered = page.waitForResponse('**/process-text')
      letPass?.()
      await (await answered).finished()
    },
  }
}

async function askAboutSentence(desk: Desk, writer: Writer) {
  await writer.letter.page.getByRole('textbox').fill(SENTENCE)
  await desk.press('ctrl+a')
  await writer.startDictation('ctrl+alt+c')
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  return findAskWindow(desk, writer.page)
}

async function typeFollowUp(ask: Awaited<ReturnType<typeof findAskWindow>>, { page }: Writer, question: string) {
  // Armed before the click for the same reason. The pattern fits both the cloud's path and the one
  // used with the user's own key. It resolves on sending, not on the answer, so a held follow-up
  // does not block here.
  const request = page.waitForRequest(/process-text|chat\/completions/)
  await ask.page.getByRole('textbox').fill(question)
  await ask.page.getByRole('button', { name: 'Send follow-up question' }).click()
  return (await request).postDataJSON()
}

async function clickInHistory({ page }: Writer, name: string) {
  await page.getByRole('button', { name: 'History', exact: true }).click()
  await page.getByRole('button', { name }).click()
}

asking('a rewrite replaces the selection and restores the clipboard', async ({ desk, servers, writer }) => {
  await copy(desk, writer.letter, { 'text/plain': 'mine' })
  answerOnce(servers, 'replace_selection', 'The lighthouse keeper was late.')
  const ask = await askAboutSentence(desk, writer)

  await expect.poll(writer.letter.text).toBe('The lighthouse keeper was late.')
  await expect.poll(() => readClipboard(desk)).toBe('mine')
  await expect
    .poll(writer.history)
    .toMatchObject([{ status: 'completed', text: expect.stringContaining('Result: The') }])
  expect(await ask.isOnScreen()).toBe(false)
  await expect.poll(ask.text).not.toContain('Transcribing')
  // The log may not hold the user's words, neither from the selection ('lighthouse') nor from the
  // speech ('amiable').
  expect(writer.vudedir.mainLog()).not.toMatch(/lighthouse|amiable/i)
})

asking(
  'an answer appears, is followed up by typing, and is reopened from History',
  async ({ desk, servers, writer }) => {
    await writer.page.getByRole('button', { name: 'Memory' }).click()
    await writer.page.getByRole('textbox').fill('I sail on weekends.')
    // Covers the first question only. The follow-up gets the server's standard answer, which is
    // why `ASK_ANSWER` is expected further down.
    answerOnce(servers, 'show_answer', ANSWER)
    const ask = await askAboutSentence(desk, writer)

    await expect.poll(ask.isOnScreen).toBe(true)
    await expect.poll(ask.text).toContain(ANSWER)
    expect(await desk.focusedWindow()).toBe('Letter')
    expect(await writer.letter.text()).toBe(SENTENCE)

    // The sentence now travels as context and not as the selection, and the first question and its
    // answer go along as two turns of conversation.
    expect(await typeFollowUp(ask, writer, 'And at noon?')).toMatchObject({
      prompt: 'And at noon?',
      currentSelection: '',
      contextItems: [{ text: SENTENCE }],
      conversation: [{ content: expect.stringMatching(QUESTION) }, { content: ANSWER }],
      memories: ['I sail on weekends.'],
    })
    await expect.poll(ask.text).toContain(ASK_ANSWER.content)
    // An array matches only at equal length, so this also proves that the follow-up joined the
    // existing entry. The `s` flag lets `.*` cross line breaks.
    await expect.poll(writer.history).toMatchObject([{ text: expect.stringMatching(/lighthouse.*lamp.*noon/s) }])

    await ask.click(ask.page.getByRole('textbox'))
    await expect.poll(desk.focusedWindow).toBe('Ask Vudedir')
    await desk.press('Escape')
    await expect.poll(ask.isOnScreen).toBe(false)
    await clickInHistory(writer, 'Open in Ask Vudedir')
    await expect.poll(ask.isOnScreen).toBe(true)
    await expect.poll(ask.text).toMatch(/lamp.*noon/s)
    expect(writer.vudedir.mainLog()).not.toMatch(/lighthouse|amiable|lamp|noon|weekends/i)
  },
)

journey('on Windows, Insert puts the answer at the caret of the source window', async ({ desk, servers }) => {
  const pose = fileURLToPath(new URL('desk/poseAsWindows.cjs', import.meta.url))
  // Node reads NODE_OPTIONS when a process starts, so this has to precede `startWriting`.
  Object.assign(desk.environment, { NODE_OPTIONS: `--require "${pose}"` })
  const writer = await startWriting(desk, servers, inject('built'))
  answerOnce(servers, 'show_answer', ANSWER)
  const ask = await askAboutSentence(desk, writer)
  await expect.poll(ask.isOnScreen).toBe(true)
  // The sentence is still selected from asking. Moving to its end leaves a bare caret, and the
  // typed space is the one between sentence and answer in the expected text.
  await desk.press('ctrl+End', 'space')

  const insert = ask.page.getByRole('button', { name: 'Insert' })
  await ask.click(insert)
  await expect.poll(writer.letter.text).toBe(`${SENTENCE} ${ANSWER}`)
  expect(await ask.isOnScreen()).toBe(false)
  await expect.poll(() => ask.page.getByTitle(/to set an insertion destination/).count()).toBe(1)
})

asking('a rewrite that is cancelled on the floating button is never pasted', async ({ desk, servers, writer }) => {
  const button = await findFloatingButton(desk, writer.page)
  const question = await holdQuestion(writer)
  answerOnce(servers, 'replace_selection', 'Too late.')
  const ask = await askAboutSentence(desk, writer)
  await expect.poll(question.isWaiting).toBe(true)
  // Until the cancel button is there, the same spot holds the language button, which the click
  // would hit instead.
  await (await otherPage(writer.page, '/microphone.html')).getByRole('button', { name: 'Cancel' }).waitFor()
  await button.clickCancel()
  await expect.poll(writer.history).toMatchObject([{ status: 'cancelled', hasAudio: true }])
  await expect.poll(ask.text).not.toContain('Transcribing')

  // Only now does the rewrite reach the application, after the cancellation, which is the case
  // under test.
  await question.release()
  // Texts are pasted in order, so the rewrite would have come before this one.
  await desk.press('ctrl+End')
  await writer.page.evaluate(() => window.desktopAPI.insertTextAndWait(' Next.', {}))
  await expect.poll(writer.letter.text).toBe(`${SENTENCE} Next.`)
})

asking(
  'when the cloud fails a notice shows, and a retry answers without pasting',
  async ({ desk, servers, writer }) => {
    servers.steering.tell({ path: '/cloud/process-text', times: 1, answer: { status: 500, body: { error: 'Down' } } })
    const ask = await askAboutSentence(desk, writer)
    await (await otherPage(writer.page, '/tooltip.html')).getByText('Clipboard prompt failed').waitFor()
    await expect.poll(writer.history).toMatchObject([{ status: 'failed', error: 'Down' }])

    // The same action replaces the selection in the first test. On a retry it must only show in
    // the Ask window, so the letter keeps its sentence.
    answerOnce(servers, 'replace_selection', ANSWER)
    await clickInHistory(writer, 'Retry in Ask Vudedir')
    await expect.poll(ask.text).toContain(ANSWER)
    await expect.poll(ask.isOnScreen).toBe(true)
    await expect.poll(writer.history).toMatchObject([{ status: 'completed' }])
    expect(await writer.letter.text()).toBe(SENTENCE)
  },
)

asking("a question and its follow-up are answered with the user's own key", async ({ desk, writer }) => {
  await writer.useOwnKey('sk-good')
  const ask = await askAboutSentence(desk, writer)
  await expect.poll(ask.isOnScreen).toBe(true)
  await expect.poll(ask.text).toContain(ASK_ANSWER.content)

  const { messages } = await typeFollowUp(ask, writer, 'And at noon?')
  // With the user's own key, the context, the earlier turns and the new request all stand in the
  // text of the second message, in this order.
  expect(messages[1].content).toMatch(/lighthouse.*User: .*Assistant: .*<request>\nAnd at noon\?/s)
  await expect.poll(() => ask.page.getByRole('article').count()).toBe(2)
})

asking('the next account neither sees nor sends the conversation', async ({ desk, servers, writer }) => {
  const { page } = writer
  answerOnce(servers, 'show_answer', ANSWER)
  const ask = await askAboutSentence(desk, writer)
  await expect.poll(ask.isOnScreen).toBe(true)
  // Told only after the first answer is on screen, so that the first question cannot use this one
  // up.
  answerOnce(servers, 'show_answer', 'A late answer.')
  const followUp = await holdQuestion(writer)
  await typeFollowUp(ask, writer, 'And at noon?')
  await expect.poll(followUp.isWaiting).toBe(true)

  await page.getByRole('button', { name: /log ?out/i }).click()
  await expect.poll(ask.isOnScreen).toBe(false)
  await signIn(page, servers, { email: 'next@example.com' })
  // Released only after the next account has signed in, so that the old account's answer arrives
  // during the new session.
  await followUp.release()
  expect(await ask.text()).not.toMatch(/amiable|lamp|noon|late|Context/)

  const microphone = await otherPage(page, '/microphone.html')
  await desk.pointAt(await placeOfFloatingButton(page))
  await microphone.getByRole('button', { name: 'Ask Vudedir' }).click()
  await expect.poll(ask.isOnScreen).toBe(true)
  await ask.page.getByText('No conversations yet.').waitFor()
  await ask.page.getByRole('button', { name: 'Back to conversation' }).click()
  expect(await typeFollowUp(ask, writer, 'Who am I?')).toMatchObject({ contextItems: [], conversation: [] })
})
