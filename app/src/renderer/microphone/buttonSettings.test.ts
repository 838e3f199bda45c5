/*
 * Runs `followButtonSettings` on a new store and a simulated page, then reads back the language,
 * the reminder and the hidden state. Settings saved before the call form the starting state, while
 * later changes must arrive through events. A `TestPage` plays another window that changes a
 * setting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openButtonPage } from '../../../testing/testBridge'
import { TestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'
import { saveLanguage, saveLocalSpeechLanguage } from '../../services/settings/languageSettings'
import { followButtonSettings } from './buttonSettings'
import { createMicrophoneStore, type MicrophoneStore } from './microphoneState'

let page: ReturnType<typeof openButtonPage>
let store: MicrophoneStore
const reminder = () => store.get().languageReminder?.message

beforeEach(() => {
  // Answering true makes the reply distinguishable from the initial undefined and from the false
  // that the tests send.
  page = openButtonPage({ getMicrophoneHiddenState: true })
  store = createMicrophoneStore()
})
afterEach(() => vi.unstubAllGlobals())

it('shows the language reminder until it is dismissed, and again for another language', () => {
  const otherWindow = new TestPage()
  const choose = (language: string) => otherWindow.run(() => saveLanguage(language))
  followButtonSettings(store)
  expect([store.get().language, reminder()]).toEqual([undefined, undefined])
  choose('fr')
  expect([store.get().language?.code, reminder()]).toEqual(['fr', 'Translating to French'])

  // Dismisses the reminder with the key and value from its own payload. Only the reminder goes;
  // the language stays.
  const { dismissStorageKey = '', dismissStorageValue = '' } = store.get().languageReminder ?? {}
  otherWindow.run(() => window.localStorage.setItem(dismissStorageKey, dismissStorageValue))
  expect([store.get().language?.code, reminder()]).toEqual(['fr', undefined])
  // Choosing "de" removes the stored "fr". Without that, the return to "fr" would still match the
  // dismissal and show nothing.
  choose('de')
  choose('fr')
  expect(reminder()).toBe('Translating to French')
})

it('does not show a reminder again when another setting changes', () => {
  saveLanguage('fr')
  followButtonSettings(store)
  const shown = store.get().languageReminder
  new TestPage().run(() => window.localStorage.setItem('any', 'thing'))
  // `toBe` compares identity: a rebuilt reminder with the same text would fail here, as it should.
  expect(store.get().languageReminder).toBe(shown)
})

it('shows no translation reminder for a question to Ask, which is not translated', () => {
  saveLanguage('fr')
  followButtonSettings(store)
  // No settings event is needed, because the recording mode is watched in the store.
  store.set({ recordingMode: 'prompt' })
  expect([store.get().language?.code, reminder()]).toEqual(['fr', undefined])
  store.set({ recordingMode: 'transcription' })
  expect(reminder()).toBe('Translating to French')
})

it('names the spoken language in Local mode, which does not translate', () => {
  window.localStorage.setItem('vudedir-device-provider-mode', 'local')
  saveLanguage('fr')
  // The two languages differ to prove which one is read: Local mode takes "de" and ignores "fr".
  saveLocalSpeechLanguage('de')
  followButtonSettings(store)
  expect(reminder()).toBe('Speaking German')
})

it('stays invisible until the hidden state is known, and then follows it', async () => {
  followButtonSettings(store)
  expect(store.get().isHidden).toBeUndefined()
  await vi.waitFor(() => expect(store.get().isHidden).toBe(true), patiently)
  page.send('onSettingsUpdate', {}, 'microphoneHidden', false)
  expect(store.get().isHidden).toBe(false)
})

it('ignores an answer about the hidden state that a change has overtaken', async () => {
  followButtonSettings(store)
  page.send('onSettingsUpdate', {}, 'microphoneHidden', false)
  // Gives the overtaken answer, true, time to arrive. Without this wait the check would pass
  // before it could overwrite the newer false.
  await new Promise(setImmediate)
  expect(store.get().isHidden).toBe(false)
})
