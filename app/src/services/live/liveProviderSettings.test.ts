/*
 * Checks which live provider and which provider settings apply, by writing overrides to a test
 * page's local storage and calling the real getters. A mocked config switches between production
 * and development builds, which decides whether most overrides count. The speech server addresses
 * are tested without that switch. The last test follows a gateway token through a failed and then
 * a successful move to the credential store.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import type * as config from '../config'
import { type ProviderMode, setProviderMode } from '../providers'
import * as assemblyAi from './assemblyAiLiveSettings'
import { getGladiaEndpointingConfig } from './gladia/gladiaLiveSettings'
import { resolveLiveTranscriptionProvider } from './liveProviderResolver'
import { getActiveLiveTranscriptionProvider } from './liveProviderSettings'
import { getWhisperLiveKitEndpoint, getWhisperLiveKitGatewayToken } from './whisperLiveKit/whisperLiveKitSettings'

/**
 * Vitest lifts `vi.mock` above the imports, so its factory can only rely on a variable that is
 * hoisted as well.
 */
const build = vi.hoisted(() => ({ isForDevelopment: false }))
vi.mock('../config', async (original) => ({
  ...(await original<typeof config>()),
  // A getter, so that each read sees the current flag. A plain property would keep the value from
  // when the module was mocked, and a test could not switch builds halfway.
  get IS_DEVELOPMENT_RUNTIME() {
    return build.isForDevelopment
  },
}))

let page: TestPage
beforeEach(() => {
  page = openTestPage()
})
afterEach(() => {
  // The flag is shared by all tests here, so a development build left on would change the results
  // of later ones.
  build.isForDevelopment = false
  vi.unstubAllGlobals()
})

// No override is stored, so 'soniox' is the default of the real cloud getter. The last row shows
// that prompt mode rules out only the cloud provider, not the local one.
it.each<[ProviderMode, 'transcription' | 'prompt' | undefined, string | null]>([
  ['cloud', 'transcription', 'soniox'],
  ['cloud', undefined, 'soniox'],
  ['cloud', 'prompt', null],
  ['bring-your-key', 'transcription', null],
  ['local', 'transcription', 'local'],
  ['local', 'prompt', 'local'],
])('%s and %s: the live provider is %s', (providerMode, recordingMode, provider) => {
  setProviderMode(providerMode)
  const getCloudLiveProvider = getActiveLiveTranscriptionProvider
  expect(resolveLiveTranscriptionProvider({ providerMode, recordingMode, getCloudLiveProvider })).toBe(provider)
})

describe('a developer override', () => {
  // Rows with the same result twice show values that are refused even in development: 'local' as a
  // cloud provider, a model name with a leading hyphen, and one of 65 characters.
  const cases: [key: string, value: string, read: () => unknown, inProduction: unknown, inDevelopment: unknown][] = [
    ['live_transcription_provider', 'Deepgram', getActiveLiveTranscriptionProvider, 'soniox', 'deepgram'],
    ['live_transcription_provider', 'local', getActiveLiveTranscriptionProvider, 'soniox', 'soniox'],
    ['assemblyai_live_enabled', '0', getActiveLiveTranscriptionProvider, 'soniox', null],
    [
      'assemblyai_speech_model',
      ' Universal-3-6-PRO ',
      assemblyAi.getAssemblyAiSpeechModelOverride,
      '',
      'universal-3-6-pro',
    ],
    ['assemblyai_speech_model', '-x', assemblyAi.getAssemblyAiSpeechModelOverride, '', ''],
    ['assemblyai_speech_model', 'x'.repeat(65), assemblyAi.getAssemblyAiSpeechModelOverride, '', ''],
    ['assemblyai_live_cleanup_enabled', '0', assemblyAi.getAssemblyAiLiveCleanupPolicy, 'auto', 'never'],
    ['assemblyai_live_cleanup_policy', 'ALWAYS', assemblyAi.getAssemblyAiLiveCleanupPolicy, 'auto', 'always'],
    ['gladia_endpointing_preset', 'patient', () => getGladiaEndpointingConfig().endpointingSeconds, 0.3, 0.5],
  ]
  it.each(cases)('%s "%s" applies only in development builds', (key, value, read, inProduction, inDevelopment) => {
    // Must come before the next line: in the row that sets the same key to '0', the later write
    // has to win.
    page.localStorage.setItem('vudedir_assemblyai_live_enabled', '1')
    page.localStorage.setItem(`vudedir_${key}`, value)
    expect(read()).toBe(inProduction)
    // The stored value stays the same and only the build changes, so this also shows that the
    // getters read the flag on each call.
    build.isForDevelopment = true
    expect(read()).toBe(inDevelopment)
  })
})

it.each([
  ['wss://own.test/asr', true],
  ['wss://own.test/ASR?x=1', true],
  ['wss://own.test/asr/more', false],
  ['ws://own.test/asr', false],
])('accepts the speech server %s: %s', (address, isTaken) => {
  page.localStorage.setItem('vudedir_whisperlivekit_live_endpoint', address)
  expect(getWhisperLiveKitEndpoint()).toBe(isTaken ? address : '')
})

// An accepted address comes back exactly as written, capitals and query included; a refused one
// gives the default. In the row with '@', the AssemblyAI name is only user information, and the
// host is what follows it.
it.each([
  ['wss://streaming.assemblyai.com/v3/ws', true],
  ['WSS://Streaming.eu.assemblyai.com/v3/ws?mode=x', true],
  ['wss://streaming.attacker.test/v3/ws', false],
  ['wss://streaming.assemblyai.com@attacker.test/v3/ws', false],
  ['wss://streaming.assemblyai.com:8443/v3/ws', false],
  ['ws://streaming.assemblyai.com/v3/ws', false],
  ['no address', false],
])('sends the AssemblyAI token to %s: %s', (address, isTaken) => {
  page.localStorage.setItem('vudedir_assemblyai_live_endpoint', address)
  expect(assemblyAi.getAssemblyAiLiveEndpoint()).toBe(isTaken ? address : 'wss://streaming.eu.assemblyai.com/v3/ws')
})

it('moves a plain-text gateway token to the credential store, and deletes it only after that succeeds', async () => {
  const KEY = 'vudedir_whisperlivekit_gateway_token'
  let stored = ''
  const saveGatewayToken = vi.fn(async (token: string) => {
    stored = token
  })
  // Replaces the page from `beforeEach` with one that has a credential store, so the token has to
  // be written afterwards, to the new page's storage.
  page = openTestPage({ vudedirSecureStorage: { saveGatewayToken, getGatewayToken: async () => stored } })
  page.localStorage.setItem(KEY, ' secret ')

  // Only the first save fails. The caller still gets the trimmed token, and the plain-text entry
  // stays for another try.
  saveGatewayToken.mockRejectedValueOnce(new Error('Locked'))
  expect(await getWhisperLiveKitGatewayToken()).toBe('secret')
  expect(page.localStorage.getItem(KEY)).not.toBeNull()

  expect(await getWhisperLiveKitGatewayToken()).toBe('secret')
  expect(page.localStorage.getItem(KEY)).toBeNull()
  // The local entry is gone by now, so this value can only come from the credential store.
  expect(await getWhisperLiveKitGatewayToken()).toBe('secret')
})
