/*
 * Runs whole dictations through the transcription processor, from a finished live result to the
 * pasted text, against local test servers in place of the cloud. The setup redirects the cloud
 * address, fakes the session and the desktop API, and records what is pasted and what is
 * requested. `dictate` then feeds in one transcript, and the tests compare both records. They
 * cover the repairs made without a model, the split of glossary work between model and app, and
 * the fallback when a cleanup fails or takes too long.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { type Servers, startServers } from '../../../../../servers/start'
import { openTestPage } from '../../../../testing/testPages'
import * as supabaseClient from '../../../services/account/supabaseClient'
import * as supabaseUser from '../../../services/account/supabaseUser'
import { cleanupTranscriptWithSupabase } from '../../../services/cloud/supabaseCloud'
import { saveCustomCommands } from '../../../services/settings/commandsSettings'
import { saveDictationStyleMode } from '../../../services/settings/formattingSettings'
import { saveCustomGlossary, saveSmartGlossary } from '../../../services/settings/glossarySettings'
import { saveLanguageHints } from '../../../services/settings/languageSettings'
import type { LiveResult } from '../../../shared/liveTranscription'
import { managedCloudAddresses } from '../../../shared/serviceAddresses'
import type { TranscriptionServices } from './dictationRun'
import { createTranscriptionProcessor } from './transcriptionProcessor'

let servers: Servers
// The servers are shared by all tests here, and the address must be redirected before the first
// dictation sends a request.
beforeAll(async () => {
  servers = await startServers()
  managedCloudAddresses.us = servers.addresses.cloud
})
afterAll(() => servers.stop())

/**
 * Both records are emptied before each test. `requests` holds the parsed body of every `fetch`
 * call, so an empty array proves that no model was asked.
 */
let pasted: string[]
let requests: { text: string; glossaryTerms?: string[] }[]

beforeEach(() => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  // Only these two timers are faked. Promises and the other clocks keep running, which the real
  // requests to the test server rely on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Fake timers do not control the native `AbortSignal.timeout`. This version is built on the
  // faked `setTimeout`, so a test can reach a deadline by advancing the time, and it aborts with a
  // `TimeoutError` as the native one does.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((milliseconds) => {
    const deadline = new AbortController()
    setTimeout(() => deadline.abort(new DOMException('Too late', 'TimeoutError')), milliseconds)
    return deadline.signal
  })

  pasted = []
  openTestPage({
    desktopAPI: {
      // `push` returns the new length, which is at least 1, so each paste reports success.
      insertTextAndWait: async (text: string) => Boolean(pasted.push(text)),
      sendTranscriptionStatus: () => {},
      logLiveTiming: () => {},
      audio: { saveAudio: async () => ({ success: true }) },
    },
  })
  // The two lists take different paths: the names are sent to the cleanup model as glossary terms,
  // while "btw" and the commands are replaced in the app.
  saveSmartGlossary(['Kubernetes', 'C++'])
  saveCustomGlossary({ btw: 'by the way' })
  saveCustomCommands({ 'mon adresse': '12 rue de Seine', 'моя подпись': 'С уважением,\nАда' })

  const session = { data: { session: { access_token: 'good' } }, error: null }
  vi.spyOn(supabaseClient, 'ensureSupabaseSessionHydrated').mockResolvedValue({
    auth: { getSession: async () => session },
  } as SupabaseClient)
  vi.spyOn(supabaseUser, 'getProfile').mockResolvedValue({ profile: null, error: null })
  // The real function must be taken before the stub is installed, or the stub would call itself
  // without end.
  const { fetch } = globalThis
  requests = []
  vi.stubGlobal('fetch', (address: string, options: RequestInit) => {
    requests.push(JSON.parse(String(options.body)))
    return fetch(address, options)
  })
})
afterEach(() => {
  servers.steering.forget()
  vi.useRealTimers()
  // Restoring the mocks does not undo `stubGlobal`, so the globals need their own call.
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

/** Processes a live transcript up to the paste. */
function dictate(text: string, languageCode: string) {
  const metrics = { sessionId: 'a' } as LiveResult['metrics']
  // `transcribeAudio` and `analyzeAudioContent` are left out, so a run that fell back to batch
  // transcription would fail on the call.
  const services: Partial<TranscriptionServices> = {
    awaitLiveTranscriptionResult: async () => ({ text, languageCode, metrics, liveMetadata: { provider: 'soniox' } }),
    cleanUpText: cleanupTranscriptWithSupabase,
    history: {
      getTranscriptionHistory: () => [],
      addTranscriptionToHistory: () => {},
      updateTranscriptionHistoryEntry: () => null,
      cancelTranscriptionHistoryEntry: () => null,
    },
    logAnalyticsEvent: () => {},
  }
  const processor = createTranscriptionProcessor(services as TranscriptionServices, {
    endTranscribing: () => {},
    showApiKeyDialog: () => {},
  })
  return processor.process({
    runId: 'a',
    mode: 'transcription',
    liveProvider: 'soniox',
    serviceMode: 'cloud',
    storageNamespace: 'anon',
    snapshot: {},
    audioBlob: new Blob(['sound']),
  })
}

it.each([
  ['en', 'I will be there. in five minutes. Thank you for watching.', 'I will be there in five minutes.'],
  ['en', 'You are. right btw, c++ is faster', "You're right by the way, C++ is faster"],
  ['de', 'Das läuft… auf Kubernetis .', 'Das läuft auf Kubernetes.'],
  ['fr', "J'habite. à mon-adresse. Merci d'avoir regardé", "J'habite à 12 rue de Seine"],
  ['ru', 'Жду. ответа, моя подпись. Продолжение следует...', 'Жду ответа, С уважением,\nАда'],
  ['it', 'Ci vediamo domani grazie per la visione', 'Ci vediamo domani'],
  ['ja', '明日会いましょう。ご視聴ありがとうございました。', '明日会いましょう。'],
])('pastes a short %s text at once: %j', async (language, heard, expected) => {
  await dictate(heard, language)
  expect(pasted).toEqual([`${expected} `])
  expect(requests).toEqual([])
})

// The recording is labelled "en", yet the text is Japanese. With "ja" among the language hints it
// must not be discarded as an artifact.
it('keeps text in the script of an expected language, although the recording counts as English', async () => {
  saveLanguageHints(['en', 'ja'])
  await dictate('明日の会議は三時からZoom。', 'en')
  expect(pasted).toEqual(['明日の会議は三時からZoom。 '])
})

// Once "Um." is removed nothing is left, so the run ends before the cleanup is planned, even with
// a style set.
it('pastes nothing and calls no model when the transcript is only a filler word', async () => {
  saveDictationStyleMode('formal')
  await dictate('Um.', 'en')
  expect(pasted).toEqual([])
  expect(requests).toEqual([])
})

/**
 * The spoken correction "Monday, no, Tuesday" makes this text go to the model. `uncleaned` is what
 * the app's own replacements make of it when the model's answer is not used.
 */
const corrected = 'Let us meet on Monday, no, Tuesday btw, for kubernetis.'
const uncleaned = 'Let us meet on Monday, no, Tuesday by the way, for Kubernetes.'

// The answer deliberately still contains "kubernetis". It stays, because the model was given the
// terms and its spelling is final, while "btw" is still expanded.
it('leaves glossary terms to the cleanup model, and applies the other replacements to its output', async () => {
  const text = 'Let us meet on Tuesday btw, for kubernetis.'
  servers.steering.tell({ path: '/cloud/process-text', answer: { body: { text } } })
  await dictate(corrected, 'en')
  expect(requests).toMatchObject([{ text: corrected, glossaryTerms: ['Kubernetes', 'C++'] }])
  expect(pasted).toEqual(['Let us meet on Tuesday by the way, for kubernetis. '])
})

// The two cases take different routes to the same paste: status 500 rejects the request, while " "
// arrives as a valid answer and is found to be blank.
it.each([
  ['fails', { status: 500, body: { error: 'Overloaded' } }],
  ['returns no text', { body: { text: ' ' } }],
])('pastes the original transcript when the cleanup %s', async (_name, answer) => {
  servers.steering.tell({ path: '/cloud/process-text', answer })
  await dictate(corrected, 'en')
  expect(pasted).toEqual([`${uncleaned} `])
})

it.each([
  ['3.5 seconds for a small repair', 3500, undefined],
  ['12 seconds for a rewrite in a style', 12_000, 'formal'],
] as const)('waits %s', async (_name, patience, style) => {
  saveDictationStyleMode(style)
  // The delay exceeds both limits, so the deadline always comes before the answer.
  servers.steering.tell({ path: '/cloud/process-text', delay: 60_000 })
  const done = dictate(corrected, 'en')
  // Advancing by zero lets the pending promises run until the request is sent, without using up
  // any of the deadline.
  await vi.advanceTimersByTimeAsync(0)
  expect(requests).toHaveLength(1)
  // For 3500 this advances to 3499 ms, when nothing may be pasted yet. The next millisecond
  // reaches the deadline and the original transcript is used.
  await vi.advanceTimersByTimeAsync(patience - 1)
  expect(pasted).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  await done
  expect(pasted).toEqual([`${uncleaned} `])
})
