/*
 * Drives the application with key presses, clicks and taps on a desk, and checks which recording
 * state reaches its main window and its microphone window. Each test first calls
 * listenToRecordings and then signIn, because both wait for the email field of the signed-out
 * page. It then triggers a recording and polls the collected lists, which must match exactly, so
 * an extra event fails as well. Gesture tests call untilGesturesCount before the trigger. The two
 * tests that pose as another system start the application themselves, since its environment must
 * be complete before launch.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import { copy, readClipboard } from './desk/clipboard'
import { otherPage } from './desk/otherPage'
import { startProgram } from './desk/programs'
import { until } from './desk/until'
import { startVudedir, type Vudedir } from './desk/vudedir'
import { journey } from './journey'

/**
 * Collects the recording state that both windows receive: whether it is on, its kind, and a question's selected text.
 */
async function listenToRecordings(vudedir: Vudedir) {
  const mainPage = await vudedir.mainPage()
  // The channel keeps only its latest listener, so the pages must have registered theirs first.
  await mainPage.getByLabel('Email address').waitFor()
  const microphonePage = await otherPage(mainPage, '/microphone.html')
  const listen = (page: Page) =>
    page.evaluateHandle(() => {
      // The list lives in the page and keeps growing there. The handle only refers to it, so later
      // events are included when its value is read.
      const recordings: unknown[][] = []
      window.desktopAPI.onToggleRecording((_event, isRecording, mode, { clipboardText }) => {
        // The third item appears only if a text was sent. An empty text still counts, so a
        // question without a selection gives [true, 'prompt', ''], not two items.
        recordings.push(clipboardText === undefined ? [isRecording, mode] : [isRecording, mode, clipboardText])
      })
      return recordings
    })
  const heard = [await listen(mainPage), await listen(microphonePage)]
  // Each call copies both lists afresh, main window first, which lets expect.poll repeat it until
  // they match.
  return () => Promise.all(heard.map((recordings) => recordings.jsonValue()))
}

async function signIn(vudedir: Vudedir) {
  const page = await vudedir.mainPage()
  // By then the page has reported that nobody is signed in, so it will not overwrite this report.
  await page.getByLabel('Email address').waitFor()
  await page.evaluate(() => window.vudedirAuth.updateState('authenticated'))
  // A hotkey pressed before this log line could be missed.
  await expect.poll(vudedir.mainLog).toContain('Global shortcut registered successfully')
}

journey(
  'the dictation hotkey starts and stops a recording from any program, once somebody is signed in',
  async ({ desk, vudedir }) => {
    await desk.openTextWindow()
    const recordings = await listenToRecordings(vudedir)
    // Nobody is signed in yet, so this press must leave no trace. If it counted, the lists below
    // would hold more than the one start.
    await desk.press('ctrl+space')
    await signIn(vudedir)
    await desk.press('ctrl+space')
    const started = [true, 'transcription']
    await expect.poll(recordings).toEqual([[started], [started]])
    await desk.press('ctrl+space')
    const stopped = [false, 'transcription']
    await expect.poll(recordings).toEqual([
      [started, stopped],
      [started, stopped],
    ])
  },
)

journey('a question right after an insertion is about the selected text', async ({ desk, vudedir }) => {
  const letter = await desk.openTextWindow()
  const recordings = await listenToRecordings(vudedir)
  await signIn(vudedir)
  // This stands for the user's own clipboard content. The last check expects it back after both
  // the insertion and the question.
  await copy(desk, letter, { 'text/plain': 'mine' })
  await letter.page.getByRole('textbox').fill('Chosen words ')
  await desk.press('ctrl+End')

  const page = await vudedir.mainPage()
  await page.evaluate(() => window.desktopAPI.insertTextAndWait('and dictated ones', {}))
  // Select all must wait for the inserted words, or the question could miss them.
  await expect.poll(letter.text).toBe('Chosen words and dictated ones')
  await desk.press('ctrl+a', 'ctrl+alt+c')
  const question = [true, 'prompt', 'Chosen words and dictated ones']
  await expect.poll(recordings).toEqual([[question], [question]])
  expect(await readClipboard(desk)).toBe('mine')
})

journey('a question over a terminal does not interrupt the program that runs there', async ({ desk, vudedir }) => {
  const recordings = await listenToRecordings(vudedir)
  await signIn(vudedir)
  // If the question's keys interrupted sleep, the terminal would close with it, and its exit code
  // would no longer be null.
  const terminal = startProgram('xterm', ['-title', 'Terminal', '-e', 'sleep', '1000'], { env: desk.environment })
  await expect.poll(desk.focusedWindow).toBe('Terminal')
  await desk.press('ctrl+alt+c')
  const question = [true, 'prompt', '']
  await expect.poll(recordings).toEqual([[question], [question]])
  expect([await desk.focusedWindow(), terminal.exitCode]).toEqual(['Terminal', null])
})

/** The key and mouse listener ignores input during its first second. */
async function untilGesturesCount(vudedir: Vudedir, listener: string) {
  // This searches the whole log, so the text must be one that cannot have appeared before the
  // awaited step.
  await until('the listener', () => vudedir.mainLog().includes(listener))
  await wait(1100)
}

journey('a middle click starts a recording, once it is switched on', async ({ desk, vudedir }) => {
  const recordings = await listenToRecordings(vudedir)
  await signIn(vudedir)
  const page = await vudedir.mainPage()
  await page.evaluate(async () => {
    // The mode is saved before the switch, so it is already in place when middle clicks are turned
    // on.
    await window.desktopAPI.saveHotkey('middleClickDictationMode', 'single')
    await window.desktopAPI.saveHotkey('enableMiddleClickDictation', true)
  })
  await untilGesturesCount(vudedir, 'middle click: single')
  await desk.click({ x: 5, y: 5 }, 'middle')
  const started = [true, 'transcription']
  await expect.poll(recordings).toEqual([[started], [started]])
})

journey('two taps of Alt start a recording on Windows', async ({ desk, servers }) => {
  const pose = fileURLToPath(new URL('desk/poseAsWindows.cjs', import.meta.url))
  // Node reads this variable when a process starts, so it has to be set before startVudedir. The
  // quotes keep a path with spaces together.
  Object.assign(desk.environment, { NODE_OPTIONS: `--require "${pose}"` })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const recordings = await listenToRecordings(vudedir)
  await signIn(vudedir)
  await untilGesturesCount(vudedir, 'Starting double tap listener for win32')
  await desk.tapTwice('Alt_L')
  const started = [true, 'transcription']
  await expect.poll(recordings).toEqual([[started], [started]])
})

journey('on a Mac, gestures follow the Accessibility permission', async ({ desk, servers }) => {
  const pose = fileURLToPath(new URL('desk/poseAsMac.cjs', import.meta.url))
  Object.assign(desk.environment, { NODE_OPTIONS: `--require "${pose}"` })
  const trust = (value: boolean) => desk.door.send({ answer: 'systemPreferences.isTrustedAccessibilityClient', value })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const recordings = await listenToRecordings(vudedir)
  await signIn(vudedir)
  await untilGesturesCount(vudedir, 'Starting double tap listener for darwin')
  await trust(false)
  // Without this wait, the next taps could still reach the running hook.
  await expect.poll(vudedir.mainLog).toContain('The key hook has stopped.')
  // These taps come without the permission and must not record. The single start expected at the
  // end belongs to the second pair.
  await desk.tapTwice('Alt_L')
  await trust(true)
  await untilGesturesCount(vudedir, 'The macOS Accessibility permission was granted.')
  await desk.tapTwice('Alt_L')
  const started = [true, 'transcription']
  await expect.poll(recordings).toEqual([[started], [started]])
})
