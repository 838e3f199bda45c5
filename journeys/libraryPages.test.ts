/*
 * Works through the History, Glossary, Commands and Prompts pages as a user would, mostly by
 * keyboard. Each test gets a writer, which is the running application together with a letter that
 * receives the dictated text. The speech server is told what to hear, so the spoken recording only
 * has to be there, and the results are checked in the letter, on the pages, in the stored history
 * and in downloaded files.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { choose, submitDialog } from '../app/testing/pages/forms'
import { deleteRow, pauseClock } from '../app/testing/pages/undo'
import { readClipboard } from './desk/clipboard'
import { findFloatingButton } from './desk/floatingButton'
import { otherPage } from './desk/otherPage'
import { SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const SOCKET = '/speech'
const HEARD = 'He was made amiable himself.'

const writing = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/**
 * Returns the content of the file that the button downloads. Waiting for the download begins
 * before the key press, since a quick download would otherwise be missed.
 */
async function download(page: Page, buttonName: string) {
  const [file] = await Promise.all([page.waitForEvent('download'), button(page, buttonName).press('Enter')])
  return readFile(await file.path())
}

writing(
  'a dictation is played, copied, saved, translated and deleted in History',
  async ({ desk, servers, writer }) => {
    const { page } = writer
    servers.steering.tell({ path: SOCKET, socket: { hears: HEARD } })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(writer.letter.text).toBe(`${HEARD} `)

    await button(page, 'History').press('Enter')
    // Home shows the same text and a play button, and stays until History has loaded.
    await page.getByRole('heading', { name: 'Transcription History' }).waitFor()
    await page.getByText(HEARD).waitFor()
    // The button turns into 'Stop audio' and back without another press, so the recording really
    // plays to its end.
    await button(page, 'Play audio').press('Enter')
    await button(page, 'Stop audio').waitFor()
    await button(page, 'Play audio').waitFor()
    await button(page, 'Copy text').press('Enter')
    await expect.poll(() => readClipboard(desk)).toBe(HEARD)
    // A WebM file names its type in plain letters near the start, so the first 64 bytes are
    // enough.
    expect((await download(page, 'Download audio')).subarray(0, 64).toString()).toContain('webm')
    await page.getByRole('checkbox').press('Space')
    expect((await download(page, 'Export selected')).toString()).toContain(`\n${HEARD}\n---`)

    await button(page, 'Regenerate transcript').press('Enter')
    await button(page, 'Translate').press('Enter')
    await choose(page, 'Language', 'German')
    // Wraps the page's fetch to note the language field of a form upload on the body element,
    // where the test can read it later. The request itself is passed on unchanged. This has to be
    // in place before 'Regenerate' is pressed.
    await page.evaluate(() => {
      const send = window.fetch
      window.fetch = (address, request) => {
        if (request?.body instanceof FormData)
          document.body.dataset.uploadLanguage = String(request.body.get('language'))
        return send(address, request)
      }
    })
    await button(page, 'Regenerate').press('Enter')
    await page.getByText('Transcript regenerated and added to history.').waitFor()
    expect(await page.locator('body').getAttribute('data-upload-language')).toBe('de')
    // Regenerating adds a second entry and keeps the first, and both have audio.
    await expect.poll(writer.history).toMatchObject([{ hasAudio: true }, { hasAudio: true }])

    const rows = page.getByRole('main').getByRole('listitem')
    const deleteNewest = () => deleteRow(button(page, 'Delete entry').first())
    // With the page's clock paused, no time limit on taking back a deletion can run out between
    // the steps.
    await pauseClock(page)
    // Pressing what deleteRow returns takes the deletion back, so both rows are there again.
    await (await deleteNewest()).press('Enter')
    await expect.poll(() => rows.count()).toBe(2)
    // This deletion is not taken back. Leaving the page must complete it, although the clock
    // stands still.
    await deleteNewest()
    await button(page, 'Back to Home').press('Enter')
    await expect.poll(writer.history).toMatchObject([{ text: HEARD }])
  },
)

writing('a dictation cancelled in History is not pasted, and the next one is', async ({ desk, servers, writer }) => {
  const { page } = writer
  await button(page, 'History').press('Enter')
  await page.evaluate(() => {
    // In this style every text makes a second cloud request, where the first text is held up.
    localStorage.setItem(`${localStorage.getItem('vudedir-active-namespace')}::dictation_style_mode_v1`, 'formal')
  })
  servers.steering.tell({ path: SOCKET, socket: { hears: HEARD } })
  // Holds one function per intercepted request. A request stays open until the test calls its
  // function, so the test decides when each text arrives.
  const answers: ((text: string) => Promise<void>)[] = []
  await page.route('**/cloud/process-text', (route) => {
    // A cancelled request may already be gone, and fulfilling it then rejects, which is no failure
    // here.
    answers.push((text) => route.fulfill({ json: { text } }).catch(() => {}))
  })
  async function dictate() {
    // Returns when the request of this dictation is being held, not when its text has been
    // written. The count is taken first, because earlier requests stay in the list.
    const count = answers.length
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(() => answers.length).toBe(count + 1)
  }

  await dictate()
  await button(page, 'Cancel processing').press('Enter')
  // Answers the cancelled dictation late. Its text must not show up in the letter, which the exact
  // comparison below would reveal.
  await answers[0]?.('He was made amiable the first time.')
  await dictate()
  await answers[1]?.('He was made amiable the second time.')
  await expect.poll(writer.letter.text).toBe('He was made amiable the second time. ')
  // Sorted, so that the check does not depend on the order of the history.
  const outcomes = async () => (await writer.history()).map(({ status }) => status).sort()
  await expect.poll(outcomes).toEqual(['cancelled', 'completed'])
})

writing('a term, a command and a prompt added on their pages take effect', async ({ desk, servers, writer }) => {
  const { page } = writer
  await button(page, 'Glossary').press('Enter')
  await button(page, 'Add term').press('Enter')
  await submitDialog(page, 'Amyable')
  await button(page, 'Commands').press('Enter')
  await button(page, 'Add command').press('Enter')
  await submitDialog(page, 'Himself', '', 'in person')

  servers.steering.tell({ path: SOCKET, socket: { hears: HEARD } })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The term turns 'amiable' into 'Amyable', and the command replaces 'himself' together with the
  // full stop.
  await expect.poll(writer.letter.text).toBe('He was made Amyable in person ')

  await page.evaluate(() => {
    window.location.hash = '/prompts'
  })
  await button(page, 'Add prompt').press('Enter')
  await submitDialog(page, 'Pirate', 'Talk like a pirate.')
  await (await findFloatingButton(desk, page)).click('right')
  // The menu and its submenu are pages of their own, apart from the main page, so each is looked
  // up before the click.
  const menu = await otherPage(page, '/prompt-dropdown.html')
  await menu.getByRole('button', { name: /^Prompt/ }).click()
  await (await otherPage(page, '?view=submenu')).getByText('Pirate').click()
  // The choice was made in another window, and the main page has to follow it.
  await page.getByRole('radio', { name: 'Pirate', checked: true }).waitFor()
})
