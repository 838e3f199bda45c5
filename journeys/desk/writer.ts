import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { HistoryEntry } from '../../app/src/shared/historyEntry'
import type { Servers } from '../../servers/start'
import type { Desk } from '.'
import { signIn } from './signIn'
import { wordsOf } from './speech'
import { until } from './until'
import { startVudedir } from './vudedir'

/** The time from the first recorded audio to the end of the start cue. */
const START_SOUND_MS = 700

type Trigger = string | (() => Promise<void>)

/** Resolves when the page's recorder starts. */
export const nextRecording = (page: Page) =>
  page.waitForEvent('console', (message) => message.text().includes('MediaRecorder started'))

/** Presses the hotkey, or runs the given action instead, and waits for the start cue to finish. */
export async function startDictation(desk: Desk, page: Page, trigger: Trigger = 'ctrl+space') {
  const records = nextRecording(page)
  await (typeof trigger === 'string' ? desk.press(trigger) : trigger())
  await records
  // Echo cancellation removes the computer's own sounds from the recording, along with any speech that overlaps them.
  await wait(START_SOUND_MS)
}

export type Writer = Awaited<ReturnType<typeof startWriting>>

/** A signed-in user with a letter open, ready to dictate into it. */
export async function startWriting(
  desk: Desk,
  servers: Servers,
  built: string,
  beforeWriting?: (page: Page) => Promise<void>,
) {
  // On a busy machine, loading the model takes longer than a test waits for an uploaded clip's transcript.
  servers.recogniser.prepare()
  const vudedir = await startVudedir(desk, servers, built)
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  await until('the dictation key', () => vudedir.mainLog().includes('registered successfully: Control+Space'))
  await beforeWriting?.(page)
  const letter = await desk.openTextWindow()

  return {
    vudedir,
    page,
    letter,
    /** The words of the letter. */
    written: async () => wordsOf(await letter.text()),
    pressDictationKey: () => desk.press('ctrl+space'),
    startDictation: (trigger?: Trigger) => startDictation(desk, page, trigger),
    /** Switches to an OpenAI key. */
    async useOwnKey(key: string) {
      await page.evaluate(async (key) => {
        window.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
        await window.vudedirSecureStorage.saveApiKey(key)
      }, key)
    },
    history: () => readHistory(page),
  }
}

/** The account's stored history, and whether each entry's recording can be played. */
export const readHistory = (page: Page) =>
  page.evaluate(async () => {
    const account = window.localStorage.getItem('vudedir-active-namespace') ?? ''
    const entries: HistoryEntry[] = await window.desktopAPI.getTranscriptionHistory(account)
    return Promise.all(
      entries.map(async ({ text, kind, status, error, audioTimestamp }) => {
        const audio = audioTimestamp ? await window.desktopAPI.audio.loadAudio(audioTimestamp) : undefined
        return { text, kind, status, error, hasAudio: audio?.success === true }
      }),
    )
  })
