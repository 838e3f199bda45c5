import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { HistoryEntry } from '../../app/src/shared/historyEntry'
import type { Servers } from '../../servers/start'
import type { Desk } from '.'
import { redirectOpenAi } from './ownKey'
import { signIn } from './signIn'
import { wordsOf } from './speech'
import { until } from './until'
import { startVudedir } from './vudedir'

/** From the first sound that is recorded to the end of the start cue. */
const START_SOUND_MS = 700

type Trigger = string | (() => Promise<void>)

/** Presses the key, or does what is given in its place, and waits until the sound has told that the microphone listens. */
export async function startDictation(desk: Desk, page: Page, trigger: Trigger = 'ctrl+space') {
  const records = page.waitForEvent('console', (message) => message.text().includes('MediaRecorder started'))
  await (typeof trigger === 'string' ? desk.press(trigger) : trigger())
  await records
  // The browser takes sounds of the computer out of the recording, and with them what is said at the same time.
  await wait(START_SOUND_MS)
}

export type Writer = Awaited<ReturnType<typeof startWriting>>

/** Somebody who has signed in and has a letter open, ready to dictate into it. */
export async function startWriting(
  desk: Desk,
  servers: Servers,
  built: string,
  beforeWriting?: (page: Page) => Promise<void>,
) {
  // On a busy machine the model takes longer to load than a journey waits for the text of an uploaded clip.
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
      await redirectOpenAi(page, servers)
      await page.evaluate(async (key) => {
        window.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
        await window.vudedirSecureStorage.saveApiKey(key)
      }, key)
    },
    /** What the application has stored of the account's history, and whether each entry's recording can be played. */
    history: () =>
      page.evaluate(async () => {
        const account = window.localStorage.getItem('vudedir-active-namespace') ?? ''
        const entries: HistoryEntry[] = await window.desktopAPI.getTranscriptionHistory(account)
        return Promise.all(
          entries.map(async ({ text, status, error, audioTimestamp }) => {
            const audio = audioTimestamp ? await window.desktopAPI.audio.loadAudio(audioTimestamp) : undefined
            return { text, status, error, hasAudio: audio?.success === true }
          }),
        )
      }),
  }
}
