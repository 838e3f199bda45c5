import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { DEFAULT_LOCAL_MODEL_ID } from '../app/src/main/localAsr/localModelCatalog'
import { fileSize } from '../app/src/main/modelDownload/partialFile'
import { submitDialog } from '../app/testing/pages/forms'
import { USUAL_ANSWER } from '../servers/models/mirror'
import type { Desk } from './desk'
import { findAskWindow } from './desk/askWindow'
import { HARMLESS, MIRROR, provideTinyModels, startWritingLocally, writeTones } from './desk/localMode'
import { restart } from './desk/restart'
import { isSignedIn, signIn } from './desk/signIn'
import { serveOverTls } from './desk/tlsFront'
import { startVudedir, type Vudedir } from './desk/vudedir'
import { startDictation } from './desk/writer'
import { journey } from './journey'

/**
 * A regular expression ignores exact, so the patterns below fix their own beginning.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/** Does not move the keyboard focus. */
const goTo = (page: Page, route: string) => page.evaluate((route) => window.location.assign(`#${route}`), route)

async function chooseLocal(page: Page) {
  await button(page, /^Service mode:/).click()
  await button(page, /^Vudedir Local/).click()
}

/** Dictates into a new letter, once the application has registered its key for the second time. */
async function dictateAfterRestart(desk: Desk, vudedir: Vudedir, text: string) {
  // Splitting yields one part more than there are registrations, so more than 2 parts means at
  // least two. The log covers both starts, and the first registration alone would not show that
  // the key works again.
  await expect.poll(() => vudedir.mainLog().split('registered successfully: Control+Space').length).toBeGreaterThan(2)
  const letter = await desk.openTextWindow()
  await startDictation(desk, await vudedir.mainPage())
  await desk.microphone.hear(writeTones(desk, text))
  await desk.press('ctrl+space')
  return letter
}

journey('Local mode is set up on its page, despite a broken connection and a restart', async ({ desk, servers }) => {
  provideTinyModels(desk, servers, { installed: [] })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  let page = await vudedir.mainPage()
  await signIn(page, servers)
  await goTo(page, '/glossary')
  await button(page, 'Add term').click()
  await submitDialog(page, 'Katrin')

  // The unfinished download has a name of its own, and its size shows how far it got.
  const partial = join(desk.home, `.config/Vudedir/models/asr/.${DEFAULT_LOCAL_MODEL_ID}.tar.bz2.part`)
  // The first two requests each stall after 1,000 bytes, and a third runs through.
  servers.steering.tell({ path: MIRROR, times: 2, stallsAfterBytes: 1000 })
  await chooseLocal(page)
  await button(page, 'Download and turn on').click()
  await expect.poll(() => fileSize(partial)).toBe(1000)
  // Breaks the connection, upon which the application continues by itself. A size of 2,000 shows
  // that the second piece was added to the first; starting over would give 1,000 again.
  servers.steering.breakStalled()
  await expect.poll(() => fileSize(partial)).toBe(2000)

  page = await restart(vudedir)
  await isSignedIn(page)
  await chooseLocal(page)
  // The button says 'Resume', so the application has found the partial file after the restart.
  await button(page, 'Resume download and turn on').click()
  await page.getByRole('region', { name: 'Speech model' }).getByText('Installed', { exact: true }).waitFor()

  const letter = await dictateAfterRestart(desk, vudedir, 'Send Catrin the twenty five.')
  await expect.poll(letter.text).toBe('Send Katrin the 25. ')
})

journey('Local dictation works after a restart without the backend and the cloud', async ({ desk, servers }) => {
  provideTinyModels(desk, servers)
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const online = await vudedir.mainPage()
  await signIn(online, servers)
  await chooseLocal(online)
  await online.getByText('Vudedir Local is on').waitFor()
  // Refused before the restart, so that the start itself has to manage without the servers.
  for (const path of ['/backend', '/cloud']) servers.steering.tell({ path, refuse: true })

  const page = await restart(vudedir)
  await page.getByText('Vudedir Local keeps working').waitFor()
  const letter = await dictateAfterRestart(desk, vudedir, 'Hello world.')
  await expect.poll(letter.text).toBe('Hello world. ')
  await page.getByText('Hello world.').waitFor()
})

journey(
  'a downloaded text model serves a saved prompt and Ask, and no word leaves the device',
  async ({ desk, servers }) => {
    await serveOverTls(desk, servers)
    // A cue ties an answer to words the model must have received: 'pirate' comes from the saved
    // prompt and 'lighthouse' from the selected sentence. Neither is ever spoken.
    const answers = [
      { text: USUAL_ANSWER },
      { cue: 'pirate', text: 'Ahoy world.' },
      { cue: 'lighthouse', text: 'A keeper tends the lamp.' },
    ]
    // Only the speech model is installed, so the text model has to be downloaded on its page.
    const writer = await startWritingLocally(desk, servers, inject('built'), {
      answers,
      installed: [DEFAULT_LOCAL_MODEL_ID],
    })
    const { page, letter } = writer
    await goTo(page, '/prompts')
    await page.getByRole('link', { name: 'Manage local models' }).click()
    // Not the default model, so it must also become the active one.
    await button(page, /^Download Small/).click()
    await button(page, 'Got it').click()
    await goTo(page, '/prompts')
    await button(page, 'Add prompt').click()
    await submitDialog(page, 'At sea', 'Talk like a pirate.')
    await page.getByRole('radio', { name: 'At sea' }).click()

    const blocked = async () => (await page.evaluate(() => window.desktopAPI.localMode.getNetworkStats())).blocked
    // Taken after the download, which needs the network, and just before the first private text.
    // The requests are watched from here on for the same reason.
    const blockedBefore = await blocked()
    const requests = servers.steering.watch()
    await writer.dictate('Hello world.')
    await expect.poll(letter.text).toBe('Ahoy world. ')

    const sentence = 'The lighthouse keeper were late.'
    // The whole sentence is selected before the Ask key is pressed, and becomes the context of the
    // question.
    await letter.page.getByRole('textbox').fill(sentence)
    await desk.press('ctrl+a')
    await writer.startDictation('ctrl+alt+c')
    await writer.speak('What is this?')
    await writer.pressDictationKey()
    const ask = await findAskWindow(desk, page)
    const turns = () => ask.page.getByRole('article').allInnerTexts()
    await expect.poll(turns).toEqual([expect.stringMatching(/What is this\?\s+A keeper tends the lamp\./)])
    expect(await ask.isOnScreen()).toBe(true)

    // Repeat discards the question that is being spoken.
    await ask.click(button(ask.page, 'Ask by voice'))
    // The recording must have begun before 'Repeat' can discard it.
    await button(ask.page, 'Click to finish').waitFor()
    await ask.click(button(ask.page, 'Repeat'))
    // One turn from before and one from 'Repeat'; the discarded question would have made a third.
    await expect.poll(turns).toHaveLength(2)
    await ask.click(button(ask.page, 'Close and clear context'))
    await expect.poll(ask.isOnScreen).toBe(false)

    await goTo(page, '/history')
    await button(page, 'Open in Ask Vudedir').click()
    // Closing cleared the window, so these two turns come from the history.
    await expect.poll(turns).toHaveLength(2)
    // The selection comes only from the saved turns.
    await ask.page.getByRole('textbox').fill('Who?')
    await ask.page.getByRole('textbox').press('Enter')
    await expect.poll(async () => (await turns())[2]).toMatch(/Who\?\s+A keeper tends the lamp\./)
    // Counts the answers in each history entry. The plain dictation has 0 and the conversation 3,
    // so the follow-up question extended its entry instead of adding another.
    await expect
      .poll(async () => (await writer.history()).map(({ text }) => text.split('Answer: ').length - 1).sort())
      .toEqual([0, 3])

    // Ask shows its answers in its own window and must leave the letter alone.
    expect(await letter.text()).toBe(sentence)
    // Read at the end, because the list keeps growing while the application works.
    expect(requests.filter((request) => !HARMLESS.test(request))).toEqual([])
    expect(await blocked()).toBe(blockedBefore)
    expect(writer.vudedir.mainLog()).not.toMatch(/lighthouse|keeper|pirate/)
  },
)
