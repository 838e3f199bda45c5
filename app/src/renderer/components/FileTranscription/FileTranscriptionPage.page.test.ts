/*
 * Drives the file transcription page in a browser, with generated media files and steered answers
 * from the test servers. The tests follow files from being added through running, stopping,
 * failing and exporting to what ends up in History. Answers must be set up before the click that
 * triggers the request, and main process replies before the page asks for them. Waiting is done
 * through visible text or polling, since the queue works asynchronously.
 */
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { dropFiles, makeMedia, tone } from '../../../../testing/mediaFiles'
import { findOverflows, LOOKS, pageTest, screenshot } from '../../../../testing/pages'
import { choose } from '../../../../testing/pages/forms'
import type { HistoryEntry } from '../../../shared/historyEntry'

const ROUTE = '/file-transcription'
/**
 * Used both to steer the answers and to pick the uploads out of the watched requests.
 */
const UPLOAD = '/cloud/transcribe/file'

/**
 * Gives a test its own temporary folder and returns a function that turns a file name into a path
 * in it. The folder and its files are removed when the test ends. Vitest reads a fixture's
 * dependencies from the destructured parameter, so that has to stay a pattern.
 */
const test = pageTest.extend('inFolder', ({ task: _ }, { onCleanup }) => {
  const folder = mkdtempSync(join(tmpdir(), 'vudedir-media-'))
  onCleanup(() => rmSync(folder, { recursive: true }))
  return (name: string) => join(folder, name)
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * A row is found by its aria-label, which is the file name.
 */
const row = (page: Page, name: string) => page.getByRole('listitem', { name, exact: true })
const pick = (page: Page, ...files: string[]) => page.locator('input[type=file]').setInputFiles(files)
/**
 * Reads the text of the focused element, which for a button or heading is its label.
 */
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent)

test('each failed file shows its reason, and the queue continues', async ({ open, servers, inFolder }) => {
  for (const name of ['empty.wav', 'huge.mp4']) writeFileSync(inFolder(name), '')
  // Extends the file to one byte over 1 GB (2 to the power of 30) without writing that much
  // content.
  truncateSync(inFolder('huge.mp4'), 2 ** 30 + 1)
  for (const name of ['notes.mp3', 'notes.txt']) writeFileSync(inFolder(name), 'This is no sound.')
  // Both files are three seconds of silence. The second is deleted before the start, so it must
  // report the missing file and not the missing speech.
  for (const name of ['silent.wav', 'moved.wav']) makeMedia(inFolder(name), '-f', 'lavfi', '-i', 'anullsrc=d=3')
  // The tone is in the right channel only.
  makeMedia(inFolder('stereo.flac'), ...tone(2), '-af', 'pan=stereo|c1=c0')
  const unreadable =
    'This file cannot be read. It may be damaged or in an unsupported format. Try an MP3, WAV, M4A or MP4 file.'
  const messages = {
    'empty.wav': 'This file is empty.',
    'notes.mp3': unreadable,
    'notes.txt': unreadable,
    'huge.mp4': 'This file is larger than 1 GB. Export the audio track (MP3 or M4A) and try again.',
    'silent.wav': 'No speech was found in this file.',
    'moved.wav': 'This file was moved, renamed or deleted since you added it.',
    'stereo.flac': 'Saved to History',
  }
  servers.steering.tell({ path: UPLOAD, answer: { body: { text: 'Heard.' } } })
  const requests = servers.steering.watch()

  const page = await open(ROUTE)
  await dropFiles(page.getByRole('button', { name: 'Drop audio' }), Object.keys(messages).map(inFolder))
  // Seven files are dropped and the button counts six. Waiting for it to hold the focus also makes
  // sure that Enter below reaches it.
  await expect.poll(() => focused(page)).toBe('Transcribe 6 files')
  // Deleted after it was added and before the queue starts, so the loss is only noticed when its
  // turn comes.
  rmSync(inFolder('moved.wav'))
  await page.keyboard.press('Enter')
  // Each message is looked up in its own row, so the order in which the files end does not matter.
  for (const [name, message] of Object.entries(messages)) await row(page, name).getByText(message).waitFor()
  // Only the stereo file may reach the service; the other six have to fail without an upload.
  expect(requests.filter((request) => request.includes(UPLOAD))).toHaveLength(1)
  await screenshot(page, 'failed')

  await button(page, 'Clear finished').click()
  // Of the seven files one was transcribed, so clearing the finished ones leaves the six failed
  // ones.
  await page.getByRole('heading', { name: '6 files' }).waitFor()
  await button(page, 'Clear all').click()
  await page.getByText('or click to choose files').waitFor()
  await screenshot(page, 'empty')
})

test('transcripts can be edited, copied and exported', async ({ open, servers, main, account, inFolder }) => {
  servers.steering.tell({ path: UPLOAD, answer: { body: { text: 'Heard.' } } })
  const page = await open(ROUTE)
  await pick(page, makeMedia(inFolder('Grüße.wav'), ...tone(1)), makeMedia(inFolder('b.wav'), ...tone(2)))
  await button(page, 'Transcribe 2 files').click()
  await page.getByText('2 of 2 done').waitFor()

  const first = row(page, 'Grüße.wav')
  await first.getByRole('textbox').fill('Schön.')
  await first.getByRole('button', { name: 'Copy' }).click()
  await first.getByRole('button', { name: 'Copied' }).waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('Schön.')

  // The reply repeats the suggested name in its path, which lets the test check below that Show in
  // folder receives the saved path.
  main.answer('file-export:save', ({ name }) => ({ success: true, filePath: `C:\\Texts\\${name}` }))
  main.answer('file-export:show-in-folder', () => true)
  await button(page, 'Download all').click()
  await page.getByRole('group', { name: 'One combined file' }).getByText('Markdown (.md)').click()
  await page.getByText(/^Saved transcripts-[\d-]+\.md$/).waitFor()
  // Each received call is a list of arguments, and flat joins them, so the first element is the
  // argument of the first call. The default is evaluated only if there was no call, and then fails
  // the test.
  const [{ name, data } = expect.unreachable()] = main.received('file-export:save').flat()
  // The edited text of the first file must be in the export, next to the untouched text of the
  // second.
  expect(new TextDecoder().decode(data)).toBe('# Transcripts\n\n## Grüße.wav\n\nSchön.\n\n## b.wav\n\nHeard.\n')
  await button(page, 'Show in folder').click()
  await expect.poll(() => main.received('file-export:show-in-folder')).toEqual([[`C:\\Texts\\${name}`]])

  main.answer('file-export:save', () => ({ success: false, error: 'EACCES' }))
  await first.getByRole('button', { name: 'Download' }).click()
  await page.getByRole('menuitem', { name: 'Word (.docx)' }).click()
  await page.getByText("Couldn't save the file. Please try again.").waitFor()

  // The page is left with the focus still in the field, as from the tray menu.
  await row(page, 'b.wav').getByRole('textbox').fill('Second.')
  await page.evaluate(() => location.assign('#/history'))
  const stored = () => main.histories.get(`user-${account.id}`)?.map(({ text }) => text)
  // Polled because the commit runs while the page is changing; until an entry exists, the result
  // is undefined.
  await expect.poll(stored).toEqual(['Schön.', 'Second.'])
})

test('a running file shows its progress and can be stopped', async ({ open, servers, inFolder }) => {
  // Answers one upload only, so the second part of the lecture meets the stalled answer set up
  // next and the file stays running.
  servers.steering.tell({ path: UPLOAD, times: 1, answer: { body: { text: 'First.' } } })
  const hang = servers.steering.tell({ path: UPLOAD, stallsAfterBytes: 1, answer: { body: { text: 'Never.' } } })
  const page = await open(ROUTE)
  await pick(page, makeMedia(inFolder('lecture.wav'), ...tone(600)), makeMedia(inFolder('short.wav'), ...tone(1)))
  await page.getByRole('switch', { name: 'Verbatim' }).click()
  await button(page, 'Transcribe 2 files').click()

  await page.getByText('Transcribing… · Part 2 of 2').waitFor()
  await page.getByText(/about .* left/).waitFor()
  // With one of two parts done, plain counting would give 50. Reaching 70 therefore requires the
  // estimate, which takes more than the number of parts into account.
  expect(Number(await page.getByRole('progressbar').getAttribute('aria-valuenow'))).toBeGreaterThanOrEqual(70)
  // While the queue runs, neither the Verbatim switch nor Clear all may be on the page.
  expect(await page.getByRole('switch').or(button(page, 'Clear all')).count()).toBe(0)
  await screenshot(page, 'running')

  await button(page, 'Stop').click()
  await page.getByText('Stopped after part 1 of 2').waitFor()
  // The short file was still waiting when the queue stopped, so it is the one counted here.
  await button(page, 'Transcribe 1 file').waitFor()
  // Called before the new answer is set up, so that the continued part is not left stalling.
  hang()
  servers.steering.tell({ path: UPLOAD, answer: { body: { text: 'Second.' } } })
  await button(page, 'Continue').click()
  // The first part's text is kept from the stopped run. Had that part been sent again, both halves
  // would read Second.
  expect(await page.getByRole('textbox', { name: 'Transcript' }).inputValue()).toBe('First.\n\nSecond.')
})

test('a double click starts or stops the queue, and does nothing else', async ({ open, servers, inFolder }) => {
  servers.steering.tell({ path: UPLOAD, stallsAfterBytes: 1, answer: { body: { text: 'Never.' } } })
  const page = await open(ROUTE)
  await pick(page, makeMedia(inFolder('talk.wav'), ...tone(1)))
  // The second click of the pair lands after the start, where Stop may already be; the file must
  // keep running.
  await button(page, 'Transcribe 1 file').dblclick()
  await page.getByText('Transcribing…').waitFor()

  await button(page, 'Stop').click()
  await row(page, 'talk.wav').getByText('Stopped').waitFor()
  expect(await focused(page)).toBe('1 file')
  // Clear all has moved into Stop's place, under the pointer.
  await page.mouse.down()
  await page.mouse.up()
  // Retry can only be found if the late click did not clear the list.
  await button(page, 'Retry').click()
  await page.getByText('Transcribing…').waitFor()
})

test('own-key mode asks for a key, and then offers an output language', async ({ open, main, servers, inFolder }) => {
  const withoutKey = await open(ROUTE, { mode: 'bring-your-key' })
  await withoutKey.getByRole('link', { name: 'Open Settings' }).waitFor()
  await screenshot(withoutKey, 'no-key')

  // Set before the page is opened a second time, which then shows the file list instead of the
  // notice.
  main.secrets.openAiKey = 'sk-own'
  servers.steering.tell({ path: '/openai/v1/audio', answer: { body: { text: 'Good morning.' } } })
  servers.steering.tell({
    path: '/openai/v1/chat',
    answer: { body: { choices: [{ message: { content: 'Guten Morgen.' } }] } },
  })
  const page = await open(ROUTE, { mode: 'bring-your-key' })
  await pick(page, makeMedia(inFolder('talk.wav'), ...tone(1)))
  await choose(page, 'Output language', 'German')
  expect(await page.getByRole('switch').count()).toBe(0)
  await screenshot(page, 'own-key')
  // Waiting starts before the click, or a quick request could be missed.
  const translation = page.waitForRequest('**/chat/completions')
  await button(page, 'Transcribe 1 file').click()
  // The prompt must name the chosen language, and the field must then hold the translation, not
  // the first transcript.
  expect((await translation).postData()).toContain('into German')
  expect(await page.getByRole('textbox', { name: 'Transcript' }).inputValue()).toBe('Guten Morgen.')
})

test('a failure of the service shows what helps, and its own words as details', { timeout: 180_000 }, async ({
  open,
  main,
  servers,
  inFolder,
}) => {
  main.secrets.openAiKey = 'sk-own'
  const talks = ['talk.wav', 'interview.wav', 'lecture.wav'].map((name) => makeMedia(inFolder(name), ...tone(1)))
  const message = 'You exceeded your current quota, please check your plan and billing details.'
  // Each answer serves one request, in this order, so the first talk meets the quota error, the
  // second the rejected key and the third the blocked page.
  const answers = [
    { status: 429, body: { error: { code: 'insufficient_quota', message } } },
    { status: 401, body: { error: { code: 'invalid_api_key', message: 'Incorrect API key provided.' } } },
    { status: 403, body: '<!DOCTYPE html><title>Blocked</title>' },
  ]
  for (const look of LOOKS) {
    const page = await open(ROUTE, { ...look, mode: 'bring-your-key', size: { width: 800, height: 700 } })
    servers.steering.forget()
    // Set up anew for each look, as every pass uses up its three answers.
    for (const answer of answers) servers.steering.tell({ path: '/openai/v1/audio', times: 1, answer })
    await pick(page, ...talks)
    // Found by its class because the label changes with the language of the look.
    await page.locator('main button.bg-accent').click()
    const rows = page.locator('main li')
    await expect.poll(() => rows.locator('.text-danger-text p').count(), { timeout: 60_000 }).toBeGreaterThanOrEqual(3)
    await rows.first().locator('summary').click()
    expect(await findOverflows(page)).toEqual([])
    await screenshot(page, 'service-failures')
    // The wording is checked in English only; the other looks are there for the overflow check and
    // the screenshot.
    if (look.language !== 'en') continue
    await row(page, 'talk.wav').getByText(message).waitFor()
    await row(page, 'lecture.wav').getByText('The service could not be reached.').waitFor()
    // Only one of the three failures can simply be tried again. The other two offer a remedy, with
    // the new try as an icon under another name.
    expect(await page.getByRole('button', { name: 'Retry' }).count()).toBe(1)
    await button(page, 'Open settings').click()
    expect(main.received('open-settings-panel').at(-1)).toEqual(['/settings?tab=advanced'])
  }
})

test('queued files keep their output language when the page is opened again', async ({ open, main, inFolder }) => {
  main.secrets.openAiKey = 'sk-own'
  const page = await open(ROUTE, { mode: 'bring-your-key' })
  let release = () => {}
  // The executor runs at once, so release already points to the real resolve when the route
  // handler waits for it.
  const released = new Promise<void>((resolve) => {
    release = resolve
  })
  // Holds the transcription until the test has left the page and come back.
  await page.route('**/audio/transcriptions', async (route) => {
    await released
    await route.fulfill({ json: { text: 'Good morning.' } })
  })
  await page.route('**/chat/completions', (route) =>
    route.fulfill({ json: { choices: [{ message: { content: 'Guten Morgen.' } }] } }),
  )
  await pick(page, makeMedia(inFolder('a.wav'), ...tone(1)), makeMedia(inFolder('b.wav'), ...tone(2)))
  await choose(page, 'Output language', 'German')
  await button(page, 'Transcribe 2 files').click()

  // Changing only the hash unmounts the page without reloading the app, so the queue keeps
  // running.
  await page.evaluate(() => location.assign('#/history'))
  await button(page, 'Back to Home').waitFor()
  await page.goBack()
  await button(page, 'Stop').waitFor()
  release()
  await page.getByText('2 of 2 done').waitFor()
  const stored = () => [...main.histories.values()].flat().map(({ text }) => text)
  // Translation needs the transcribed text, so it can only begin after the return. Both files must
  // still use the language chosen before.
  await expect.poll(stored).toEqual(['Guten Morgen.', 'Guten Morgen.'])
})

test('a restored page fits in every language, also in a narrow window', { timeout: 180_000 }, async ({
  open,
  main,
}) => {
  const text = 'We looked at the budget and decided to wait until the spring.\n\nAfter lunch we met the new team.'
  // Months count from zero, so 9 is October and the two entries fall on its first and second day.
  const history: HistoryEntry[] = [1, 2].map((day) => ({ timestamp: Date.UTC(2026, 9, day), text, kind: 'file' }))
  // The fingerprint equals the name, which is why the saved run further down can be keyed by
  // Lecture.mp4. One of its three texts is present, so that file continues from part 2 of 3.
  const saved = (name: string, more = {}) => ({ name, size: 5, fingerprint: name, path: `/${name}`, ...more })
  const settings = {
    file_transcription_queue: [
      saved('Interview with the architect.mp3', { status: 'done', historyTimestamp: history[0]?.timestamp }),
      saved(`${'A very long name '.repeat(9)}.m4a`, {
        status: 'done',
        historyTimestamp: history[1]?.timestamp,
        fromHistory: true,
      }),
      saved('Lecture.mp4'),
      saved('moved.wav'),
    ],
    file_transcription_runs: { 'Lecture.mp4': { chunkTexts: ['One.', null, null], updatedAt: Date.now() } },
  }
  // Sizes agree with the saved 5 bytes, and only moved.wav is reported as gone.
  main.answer('file-source:stat', (path) =>
    path === '/moved.wav' ? { exists: false } : { exists: true, size: 5, lastModified: 0 },
  )

  for (const look of LOOKS) {
    const page = await open(ROUTE, { ...look, size: { width: 800, height: 700 }, history, settings })
    await row(page, 'moved.wav').locator('.text-danger-text').first().waitFor()
    // Opens a transcript first, so that the overflow check covers the text field as well.
    await page.locator('main li [aria-expanded]').first().click()
    expect(await findOverflows(page)).toEqual([])
    await screenshot(page, 'restored')
    if (look.language !== 'en') continue
    // Rows keep the order of the saved queue. Both of the first two are done, but only the second
    // is marked as coming from History and so shows a date.
    expect(await page.locator('main li').getByRole('status').allTextContents()).toEqual([
      'Saved to History',
      'Already transcribed on Oct 2, 2026 · from History',
      'Continues from part 2 of 3',
      'File not found',
    ])
  }
})
