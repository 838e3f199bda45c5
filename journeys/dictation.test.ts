import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'
import type { HistoryEntry } from '../app/src/shared/historyEntry'
import type { Servers } from '../servers/start'
import { signIn } from './desk/signIn'
import { until } from './desk/until'
import { startVudedir } from './desk/vudedir'
import { journey } from './journey'

const recordings = '/usr/share/pocketsphinx/test/data/librivox/sense_and_sensibility_01_austen_64kb'
/** People reading aloud, and what they read. */
const SPEECH = {
  amiable: { file: `${recordings}-0930.wav`, words: 'he might even have been made amiable himself' },
  selfish: {
    file: `${recordings}-0890.wav`,
    words: 'unless to be rather cold hearted and rather selfish is to be ill disposed',
  },
}

/** On a busy machine the microphone may skip a beat, and a word in the middle is misheard. */
const bothInOrder = /made amiable himself unless .* is to be ill disposed$/

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .match(/[a-z]+/g)
    ?.join(' ') ?? ''
/** A speech service's answer on a busy machine. */
const soon = { timeout: 20_000 }

/** Somebody who is signed in, with a letter to dictate into. */
const dictation = journey.extend('writer', async ({ desk, servers }) => {
  Object.assign(desk.environment, { VUDEDIR_SUPABASE_ANON_KEY: servers.backend.anonKey })
  const vudedir = await startVudedir(desk, servers, inject('built'))
  const page = await vudedir.mainPage()
  await signIn(page, servers)
  await page.evaluate(async () => {
    // The default is a key combination that belongs to Linux's window managers.
    await window.desktopAPI.saveHotkey('recordHotkey', 'Control+Space')
    window.desktopAPI.reregisterShortcuts()
  })
  await expect.poll(vudedir.mainLog).toContain('Global shortcut registered successfully: Control+Space')
  const letter = await desk.openTextWindow()
  const countInLog = (event: string) => vudedir.mainLog().split(event).length - 1

  return {
    page,
    written: async () => wordsOf(await letter.text()),
    pressDictationKey: () => desk.press('ctrl+space'),
    /** Presses the key and waits until the microphone listens. */
    async startDictation() {
      const before = countInLog('] MIC_READY')
      await desk.press('ctrl+space')
      await until('the microphone to listen', () => countInLog('] MIC_READY') > before)
    },
    /** What the application has stored of the account's history, and whether each entry's recording can be played. */
    async history() {
      return page.evaluate(async () => {
        const account = window.localStorage.getItem('vudedir-active-namespace') ?? ''
        const entries: HistoryEntry[] = await window.desktopAPI.getTranscriptionHistory(account)
        return Promise.all(
          entries.map(async ({ text, status, error, audioTimestamp }) => {
            const audio = audioTimestamp ? await window.desktopAPI.audio.loadAudio(audioTimestamp) : undefined
            return { text, status, error, hasAudio: audio?.success === true }
          }),
        )
      })
    },
  }
})

dictation('a dictation arrives at the caret word for word, and is kept', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written, soon).toBe(SPEECH.amiable.words)
  await expect
    .poll(writer.history)
    .toEqual([
      { text: 'He might even have been made amiable himself.', status: 'completed', error: null, hasAudio: true },
    ])
})

dictation('a name is spelled as the user spells it, and a spoken phrase becomes its text', async ({ desk, writer }) => {
  await writer.page.evaluate(() => {
    const account = window.localStorage.getItem('vudedir-active-namespace')
    window.localStorage.setItem(`${account}::smart_glossary`, '["Amyable"]')
    window.localStorage.setItem(`${account}::custom_commands`, '{"himself": "in person"}')
  })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written, soon).toMatch(/made amyable in person$/)
  await expect.poll(writer.history).toMatchObject([{ text: expect.stringMatching(/made Amyable in person$/) }])
})

dictation(
  'a second dictation can be spoken while the first is still being written',
  async ({ desk, servers, writer }) => {
    const hurry = servers.steering.tell({ path: '/cloud/process-text', delay: 3000 })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.selfish.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written, soon).toMatch(bothInOrder)
    hurry()
  },
)

dictation('whoever stops and starts again at once loses no word', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await desk.press('ctrl+space', 'ctrl+space')
  await new Promise((resolve) => setTimeout(resolve, 500))
  await desk.microphone.hear(SPEECH.selfish.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written, soon).toMatch(bothInOrder)
})

dictation('without live speech the text comes from the recording', async ({ desk, servers, writer }) => {
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written, soon).toBe(SPEECH.amiable.words)
})

dictation('a cancelled dictation is not written, but can be recovered', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.page.evaluate(() => window.desktopAPI.cancelRecording({ source: 'microphone-ui' }))
  await expect
    .poll(writer.history, soon)
    .toEqual([{ text: '', status: 'cancelled', error: 'CANCELLED', hasAudio: true }])
  expect(await writer.written()).toBe('')
})

dictation('when the cloud is gone, the recording is still there', async ({ desk, servers, writer }) => {
  servers.steering.tell({ path: '/speech', socket: { isSilent: true } })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  servers.steering.tell({ path: '/cloud', refuse: true })
  servers.speech.stop()
  await expect
    .poll(writer.history, soon)
    .toEqual([{ text: '', status: 'failed', error: 'CLOUD_TRANSCRIPTION_FAILED', hasAudio: true }])
})

/** Sends what the page would send to the vendor to this repository's own server. */
async function dictateWithKey(key: string, { page }: { page: Page }, servers: Servers) {
  await page.route('https://api.openai.com/v1/**', async (route) => {
    const url = route.request().url().replace('https://api.openai.com/v1', servers.addresses.openai)
    await route.fulfill({ response: await route.fetch({ url }) })
  })
  await page.evaluate(async (key) => {
    window.localStorage.setItem('vudedir-device-provider-mode', 'bring-your-key')
    await window.vudedirSecureStorage.saveApiKey(key)
  }, key)
}

dictation("a dictation with the user's own key arrives", async ({ desk, servers, writer }) => {
  await dictateWithKey('sk-good', writer, servers)
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written, soon).toBe(SPEECH.amiable.words)
})

dictation('a key that the vendor refuses is no silence', async ({ desk, servers, writer }) => {
  await dictateWithKey('bad', writer, servers)
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect
    .poll(writer.history, soon)
    .toEqual([{ text: '', status: 'failed', error: 'TRANSCRIPTION_FAILED', hasAudio: true }])
})

dictation('what was said before the microphone disappeared is written', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await desk.microphone.unplug()
  await expect.poll(writer.written, soon).toBe(SPEECH.amiable.words)
})
