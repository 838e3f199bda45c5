/*
 * Transcribes files through the File Transcription page, in the cloud and on the device. The
 * helpers find a file's row by its name, so the names on disk are also the keys for reading
 * transcripts. Requests are counted from the moment `watch` is called, which is why it comes
 * before the uploads in question but after unrelated traffic such as signing in.
 */
import { execFileSync } from 'node:child_process'
import { copyFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { dropFiles, makeMedia } from '../app/testing/mediaFiles'
import { provideTinyModels, switchMode, writeTones } from './desk/localMode'
import { restart } from './desk/restart'
import { signIn } from './desk/signIn'
import { resembles, SPEECH } from './desk/speech'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

const UPLOAD = '/cloud/transcribe/file'
/**
 * Starting alone may take up to two minutes, and each transcript up to 90 seconds.
 */
const LONG = { timeout: 240_000 }

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const row = (page: Page, name: string) => page.getByRole('listitem', { name, exact: true })
/**
 * `inputValue` waits for the row's text box to appear, so reading a transcript also waits for it.
 */
const transcriptOf = (page: Page, name: string) => row(page, name).getByRole('textbox').inputValue({ timeout: 90_000 })
const goTo = (page: Page, name: string) => page.locator('[data-sidebar="menu-button"]', { hasText: name }).click()
/**
 * Compares the whole entry, so requests with another method or a longer path are not counted.
 */
const uploadsIn = (requests: string[]) => requests.filter((request) => request === `POST ${UPLOAD}`).length

/**
 * The name of the drop target depends on whether files are already listed, so both names are
 * accepted.
 */
async function drop(page: Page, ...files: string[]) {
  await goTo(page, 'File Transcription')
  await dropFiles(page.getByRole('button', { name: /Drop audio|Add more files/ }), files)
}

journey(
  'a WAV, an MP3 and a video are transcribed, exported and kept in History',
  LONG,
  async ({ desk, servers, vudedir }) => {
    const page = await vudedir.mainPage()
    await signIn(page, servers)
    const at = (name: string) => join(desk.home, name)
    copyFileSync(SPEECH.clubs.file, at('clubs.wav'))
    makeMedia(at('amiable.mp3'), '-i', SPEECH.amiable.file, '-ac', '2', '-ar', '44100')
    // The generated picture has no end of its own; `-shortest` stops the video when the speech
    // does.
    makeMedia(at('selfish.mp4'), '-f', 'lavfi', '-i', 'color=s=64x64:r=5', '-i', SPEECH.selfish.file, '-shortest')
    const clips = { 'clubs.wav': SPEECH.clubs, 'amiable.mp3': SPEECH.amiable, 'selfish.mp4': SPEECH.selfish }

    await drop(page, ...Object.keys(clips).map(at))
    await button(page, 'Transcribe 3 files').click()
    for (const [name, clip] of Object.entries(clips)) expect(await transcriptOf(page, name)).toSatisfy(resembles(clip))

    // The answer to the save dialog must be arranged before the click that leads to it.
    await desk.door.saveAs(at('all.zip'))
    await button(page, 'Download all').click()
    await page.getByRole('group', { name: 'Separate files (ZIP)' }).getByText('Plain text (.txt)').click()
    await page.getByText('Saved all.zip').waitFor()
    // `unzip -p` prints the entry without unpacking it. The entry takes the media file's name with
    // a new extension, so `selfish.mp4` becomes `selfish.txt`.
    const exported = execFileSync('unzip', ['-p', at('all.zip'), 'selfish.txt'], { encoding: 'utf8' })
    expect(exported).toBe(await transcriptOf(page, 'selfish.mp4'))

    await button(page, 'Open History').first().click()
    for (const name of Object.keys(clips)) await page.getByText(`File · ${name}`).waitFor()
    await page.getByText(exported).waitFor()
  },
)

journey(
  'a long file continues from its failed part, also after a restart',
  LONG,
  async ({ desk, servers, vudedir }) => {
    let page = await vudedir.mainPage()
    await signIn(page, servers)
    // The clip is repeated endlessly and cut at 600 seconds, which the application uploads in two
    // parts.
    const lecture = makeMedia(
      join(desk.home, 'lecture.mp3'),
      '-stream_loop',
      '-1',
      '-i',
      SPEECH.selfish.file,
      '-t',
      '600',
    )
    const moved = join(desk.home, 'moved.wav')
    copyFileSync(SPEECH.clubs.file, moved)
    // The recogniser would need minutes for this much speech.
    const answerOnce = (answer: object) => servers.steering.tell({ path: UPLOAD, method: 'POST', times: 1, answer })
    // Each answer serves one upload, in this order: part 1 succeeds, part 2 fails, part 2 fails
    // again after Continue, and part 2 succeeds after the restart.
    answerOnce({ body: { text: 'The first part ends and' } })
    for (const error of ['Out of order', 'Still out of order']) answerOnce({ status: 400, body: { error } })
    answerOnce({ body: { text: 'the second follows.' } })
    const requests = servers.steering.watch()

    await drop(page, lecture)
    await button(page, 'Transcribe 1 file').click()
    await page.getByText('Failed after part 1 of 2').waitFor({ timeout: 90_000 })
    await button(page, 'Continue').click()
    await page.getByText('Still out of order').waitFor({ state: 'attached' })
    // Part 1 once and part 2 twice make three. A fourth would mean that part 1 was sent again or
    // that a failure was retried unasked.
    expect(uploadsIn(requests)).toBe(3)

    await drop(page, moved)
    await row(page, 'moved.wav').waitFor()
    // The file is renamed while it is waiting in the list, so the restarted application finds its
    // stored path empty.
    renameSync(moved, join(desk.home, 'elsewhere.wav'))
    page = await restart(vudedir)
    await goTo(page, 'File Transcription')
    await page.getByText('Continues from part 2 of 2').waitFor()
    await row(page, 'moved.wav').getByText('This file was moved, renamed or deleted').waitFor()

    // Two files are listed, but the button counts one, because the moved file cannot be
    // transcribed.
    await button(page, 'Transcribe 1 file').click()
    expect(await transcriptOf(page, 'lecture.mp3')).toBe('The first part ends and the second follows.')
    // Only part 2 was uploaded after the restart; the text of part 1 was kept.
    expect(uploadsIn(requests)).toBe(4)
  },
)

// Starts the application itself instead of taking the `vudedir` fixture, because the models have
// to be provided before the start.
journey('in Local mode a file is transcribed on the device, with no upload', LONG, async ({ desk, servers }) => {
  provideTinyModels(desk, servers)
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  await switchMode(page, 'local')
  const requests = servers.steering.watch()

  await drop(page, writeTones(desk, 'hello world'))
  await button(page, 'Transcribe 1 file').click()
  expect(await transcriptOf(page, 'tones.wav')).toBe('Hello world.')
  expect(requests.filter((request) => request.includes('/cloud'))).toEqual([])
  // No request was attempted either.
  expect(await page.evaluate(() => window.desktopAPI.localMode.getNetworkStats())).toMatchObject({ blocked: 0 })
})
