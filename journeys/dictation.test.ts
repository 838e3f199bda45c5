import { setTimeout as wait } from 'node:timers/promises'
import { expect, inject } from 'vitest'
import { resembles, SPEECH } from './desk/speech'
import { startWriting } from './desk/writer'
import { journey } from './journey'

const bothInOrder = resembles(SPEECH.amiable, SPEECH.selfish)

const dictation = journey.extend('writer', ({ desk, servers }) => startWriting(desk, servers, inject('built')))

dictation('a dictation arrives at the caret word for word, and is kept', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toBe(SPEECH.amiable.words)
  await expect
    .poll(writer.history)
    .toEqual([
      { text: 'He might even have been made amiable himself.', status: 'completed', error: null, hasAudio: true },
    ])
})

dictation(
  'a name is spelled as the user spells it, and a spoken phrase becomes its text',
  async ({ desk, servers, writer }) => {
    servers.steering.tell({ path: '/speech', socket: { hears: 'He was made amiable himself.' } })
    await writer.page.evaluate(() => {
      const account = window.localStorage.getItem('vudedir-active-namespace')
      window.localStorage.setItem(`${account}::smart_glossary`, '["Amyable"]')
      window.localStorage.setItem(`${account}::custom_commands`, '{"himself": "in person"}')
    })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toMatch(/made amyable in person$/)
    await expect.poll(writer.history).toMatchObject([{ text: expect.stringMatching(/made Amyable in person$/) }])
  },
)

dictation(
  'a second dictation is pasted after the first, however long that takes',
  async ({ desk, servers, writer }) => {
    await writer.page.evaluate(() => {
      const account = window.localStorage.getItem('vudedir-active-namespace')
      // In this style a language model works on every text.
      window.localStorage.setItem(`${account}::dictation_style_mode_v1`, 'formal')
    })
    servers.steering.tell({ path: '/cloud/process-text', delay: 10_000, times: 1 })
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.amiable.file)
    await writer.pressDictationKey()
    await writer.startDictation()
    await desk.microphone.hear(SPEECH.selfish.file)
    await writer.pressDictationKey()
    await expect.poll(writer.written).toSatisfy(bothInOrder)
  },
)

dictation('whoever stops and starts again at once loses no word', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  // The first recording still takes in the last word.
  await wait(100)
  await writer.pressDictationKey()
  await wait(500)
  await desk.microphone.hear(SPEECH.selfish.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(bothInOrder)
  expect(await writer.written()).toContain('himself')
})

dictation('without live speech the text comes from the recording', async ({ desk, servers, writer }) => {
  servers.steering.tell({ path: '/speech', delay: 60_000 })
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation('a cancelled dictation is not written, but can be recovered', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.page.evaluate(() => window.desktopAPI.cancelRecording({ source: 'microphone-ui' }))
  await expect.poll(writer.history).toEqual([{ text: '', status: 'cancelled', error: 'CANCELLED', hasAudio: true }])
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
    .poll(writer.history)
    .toEqual([{ text: '', status: 'failed', error: 'CLOUD_TRANSCRIPTION_FAILED', hasAudio: true }])
})

dictation("a dictation with the user's own key arrives", async ({ desk, writer }) => {
  await writer.useOwnKey('sk-good')
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})

dictation('a key that the vendor refuses is no silence', async ({ desk, writer }) => {
  await writer.useOwnKey('bad')
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await writer.pressDictationKey()
  await expect
    .poll(writer.history)
    .toEqual([{ text: '', status: 'failed', error: 'TRANSCRIPTION_FAILED', hasAudio: true }])
})

dictation('what was said before the microphone disappeared is written', async ({ desk, writer }) => {
  await writer.startDictation()
  await desk.microphone.hear(SPEECH.amiable.file)
  await desk.microphone.unplug()
  await expect.poll(writer.written).toSatisfy(resembles(SPEECH.amiable))
})
