/** The things that happen in a long day. Each turn makes one dictation, or two, and says what must have become of them. */
import { setTimeout as wait } from 'node:timers/promises'
import { goTo } from '../../app/testing/syncSection'
import type { Desk } from '../../journeys/desk'
import { findAskWindow } from '../../journeys/desk/askWindow'
import { findWorker, switchMode, transcribeLecture, turnOnRewriting, writeTones } from '../../journeys/desk/localMode'
import { SPEECH } from '../../journeys/desk/speech'
import { until } from '../../journeys/desk/until'
import type { Writer } from '../../journeys/desk/writer'
import type { Servers } from '../../servers/start'

/** `not pasted`: the text and the audio are in the history. `not transcribed`: only the audio is. */
export type Outcome = 'pasted' | 'not pasted' | 'not transcribed'
export type Turn = () => Promise<Outcome[]>

interface Setting {
  desk: Desk
  servers: Servers
  writer: Writer
  refusePaste: () => () => boolean
}

export const DICTATIONS_PER_ROUND = 20

/** A round starts and ends in Cloud mode. */
export function createRound({ desk, servers, writer, refusePaste }: Setting): Turn[] {
  const { page, vudedir } = writer
  const tones = writeTones(desk, 'First report.')
  let speech = SPEECH.clubs.file
  let questionCount = 0
  let fileCount = 0

  async function speakAndStop() {
    await desk.microphone.hear(speech)
    await writer.pressDictationKey()
  }

  /** Returns a function that waits until the text appears in the log once more than it does now. */
  function watchLog(text: string) {
    const count = () => vudedir.mainLog().split(text).length
    const before = count()
    return () => until(`"${text}" in the log`, () => count() > before)
  }

  const workerOf = (kind: 'speech' | 'text') => until(`the ${kind} worker`, () => findWorker(desk, kind))

  const plain: Turn = async () => {
    await writer.startDictation()
    await speakAndStop()
    return ['pasted']
  }

  const slowService: Turn = () => {
    servers.steering.tell({ path: '/speech', delay: 5000, times: 1 })
    return plain()
  }

  const lostConnection: Turn = () => {
    servers.steering.tell({ path: '/speech', socket: { closesAfter: 1000 }, times: 1 })
    return plain()
  }

  /** The second one starts while the first still records its last word. */
  const overlapping: Turn = async () => {
    await plain()
    await wait(100)
    await plain()
    return ['pasted', 'pasted']
  }

  const refusedPaste: Turn = async () => {
    const hasRefused = refusePaste()
    await plain()
    await until('the refusal of the paste', hasRefused)
    return ['not pasted']
  }

  const afterQuestion: Turn = async () => {
    const content = `Answer number ${++questionCount}.`
    const body = { action: 'show_answer', content }
    servers.steering.tell({ path: '/cloud/process-text', times: 1, answer: { body } })
    await writer.startDictation('ctrl+alt+c')
    await speakAndStop()
    const ask = await findAskWindow(desk, page)
    await until('the answer', async () => (await ask.isOnScreen()) && (await ask.text()).includes(content))
    await ask.page.getByRole('textbox').press('Escape')
    await until('the Ask window to close', async () => !(await ask.isOnScreen()))
    return plain()
  }

  const afterSwitchTo =
    (mode: 'local' | 'cloud'): Turn =>
    async () => {
      await switchMode(page, mode)
      speech = mode === 'local' ? tones : SPEECH.clubs.file
      return plain()
    }

  /** The file rests during the dictation, and is then finished. */
  const besideFile: Turn = async () => {
    // Each is longer than the one before, because a file that is already in the history is not transcribed again.
    await transcribeLecture(desk, page, 600 + ++fileCount)
    const outcomes = await plain()
    await page.getByText('Saved to History').waitFor({ timeout: 120_000 })
    await page.getByRole('button', { name: 'Clear all' }).click()
    await goTo(page, '/')
    return outcomes
  }

  const killedSpeechWorker: Turn = async () => {
    const session = watchLog('native stream ready')
    await writer.startDictation()
    await desk.microphone.hear(speech)
    await session()
    process.kill(await workerOf('speech'), 'SIGKILL')
    await writer.pressDictationKey()
    return ['not transcribed']
  }

  const rewritten: Turn = async () => {
    await turnOnRewriting(page)
    return plain()
  }

  const killedTextWorker: Turn = async () => {
    const rewrite = watchLog('prompt-applying')
    await writer.startDictation()
    const worker = await workerOf('text')
    // Paused first, so that it cannot answer before it is killed.
    process.kill(worker, 'SIGSTOP')
    await speakAndStop()
    await rewrite()
    process.kill(worker, 'SIGKILL')
    return ['not pasted']
  }

  const notRewritten: Turn = async () => {
    await page.evaluate(() => window.desktopAPI.sendSettingsUpdate('localEnableGpt', false))
    return plain()
  }

  return [
    ...[plain, slowService, afterQuestion, lostConnection, overlapping, refusedPaste, plain],
    ...[afterSwitchTo('local'), killedSpeechWorker, besideFile, overlapping, refusedPaste],
    ...[rewritten, killedTextWorker, plain, notRewritten],
    ...[afterSwitchTo('cloud'), plain],
  ]
}
