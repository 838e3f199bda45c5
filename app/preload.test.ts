/*
 * Loads the preload script against a simulated Electron and uses the objects it exposes as a page
 * would. `startBridge` sets what the main process answers on given channels, runs the script
 * afresh and returns the exposed objects by name. From there a test calls a member and checks
 * `ipcRenderer.sent`, or plays the main process with `receive` and checks which callbacks ran.
 * Console, environment and `window` are replaced before a test and put back after it, because the
 * script reads them while it loads.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { DesktopAPI } from './src/preload/desktopAPI'
import { contextBridge, ipcRenderer } from './testing/electron'

/** Delivers a message from the main process. */
const receive = (channel: string, ...args: unknown[]) => ipcRenderer.emit(channel, {}, ...args)

/**
 * The order matters. The answers must be set before the import, because the script asks its
 * synchronous questions while it loads, and without the module reset a second import would return
 * the first test's bridge. Messages sent during start-up are dropped at the end, so a test sees
 * just the ones it causes itself.
 */
async function startBridge(answers: Record<string, unknown> = {}) {
  for (const [channel, answer] of Object.entries(answers)) ipcRenderer.answers.set(channel, answer)
  vi.resetModules()
  await import('./preload')
  await Promise.resolve()
  ipcRenderer.sent.length = 0
  return Object.fromEntries(contextBridge.exposed) as unknown as Window
}

/**
 * A timer fires only after the pending promise callbacks, so work deferred by either a microtask
 * or an earlier zero-delay timer has run by then.
 */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))

// A new event target for each test keeps listeners from one test out of the next. Verbose logging
// is on by default, so the script leaves the console alone unless a test asks otherwise.
beforeEach(() => {
  vi.stubGlobal('window', new EventTarget())
  vi.stubEnv('VUDEDIR_VERBOSE_LOGS', '1')
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
})

// Console, environment and globals are shared by the whole file, so a replacement left in place
// would change what the next test's import reads.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

describe('at start-up', () => {
  it('takes the configuration from the main process, then from the environment', async () => {
    for (const name of ['VUDEDIR_SUPABASE_URL', 'VUDEDIR_SUPABASE_ANON_KEY', 'SUPABASE_URL']) vi.stubEnv(name, '')
    vi.stubEnv('DIVEDIRUZ_SUPABASE_URL', 'https://earlier.example')
    vi.stubEnv('SUPABASE_ANON_KEY', 'from-environment')
    // Both sources offer a key, and the one from the main process wins. The URL shows the other
    // path, where the environment supplies the value under an alternative name.
    const { VudedirConfig } = await startBridge({
      'public-runtime-config:get': { VUDEDIR_SUPABASE_URL: '', VUDEDIR_SUPABASE_ANON_KEY: 'from-main' },
    })
    expect(VudedirConfig).toEqual({
      VUDEDIR_SUPABASE_URL: 'https://earlier.example',
      VUDEDIR_SUPABASE_ANON_KEY: 'from-main',
      VUDEDIR_APPLE_SIGN_IN_ENABLED: '',
    })
  })

  // The flag counts only when it is exactly the boolean true. The text "true" fails that
  // comparison, and an error is replaced by false, so neither switches Local mode on.
  it.each([
    [true, true],
    ['true', false],
    [new Error('no handler'), false],
  ])('reads the Local mode flag: %s means %s', async (answer, active) => {
    // The configuration request fails in all three cases as well, so this also checks that the
    // bridge is still exposed when neither question gets an answer.
    const { desktopAPI } = await startBridge({
      'local-mode:get-startup-active': answer,
      'public-runtime-config:get': new Error('no handler'),
    })
    expect(desktopAPI.localMode.startupActive).toBe(active)
  })

  it.each([
    ['1', false],
    ['true', true],
  ])('silences its console unless VUDEDIR_VERBOSE_LOGS is "1": "%s"', async (value, silenced) => {
    // Must come before `startBridge`, because the setting takes effect while the script loads. It
    // replaces the "1" from `beforeEach`.
    vi.stubEnv('VUDEDIR_VERBOSE_LOGS', value)
    // The spy is held from before the import, so the count covers start-up too: with "1", exactly
    // one line is logged in all, by the call below.
    const ownLog = vi.spyOn(console, 'log').mockReturnValue()
    const { desktopAPI } = await startBridge()
    desktopAPI.sendPromptDropdownHeight(20)
    expect(ownLog).toHaveBeenCalledTimes(silenced ? 0 : 1)
  })
})

describe('subscriptions', () => {
  it('keep one subscriber for recording toggles', async () => {
    const { desktopAPI } = await startBridge()
    const [first, second] = [vi.fn(), vi.fn()]
    const endFirst = desktopAPI.onToggleRecording(first)
    const endSecond = desktopAPI.onToggleRecording(second)
    // The second subscription has already replaced the first, so ending the first one late must
    // not take the second one with it.
    endFirst()
    receive('toggle-recording', true, 'prompt', { runId: 'run' })
    expect(first).not.toHaveBeenCalled()
    expect(second.mock.calls).toEqual([[{}, true, 'prompt', { runId: 'run' }]])
    endSecond()
    // Ending the current subscription removes the underlying listener as well, so none pile up on
    // the channel.
    expect(ipcRenderer.listenerCount('toggle-recording')).toBe(0)
  })

  // Each member has a fixed callback shape: settings updates pass the event first, size updates
  // drop it, and a sign-out request drops even an argument that was sent.
  it('pass the event and arguments, only the arguments, or nothing to the callback', async () => {
    const { desktopAPI } = await startBridge()
    const [withEvent, withArguments, bare] = [vi.fn(), vi.fn(), vi.fn()]
    desktopAPI.onSettingsUpdate(withEvent)
    desktopAPI.onPromptDropdownSizeUpdate(withArguments)
    desktopAPI.onSignOutRequest(bare)
    receive('settings-update', 'uiLanguage', 'de')
    receive('prompt-dropdown-size-update', { width: 1, height: 2 })
    receive('sign-out-request', 'unexpected')
    expect([withEvent, withArguments, bare].map(({ mock }) => mock.calls)).toEqual([
      [[{}, 'uiLanguage', 'de']],
      [[{ width: 1, height: 2 }]],
      [[]],
    ])
  })

  it('can be removed by callback, and a missing callback removes none', async () => {
    const { desktopAPI } = await startBridge()
    const [stays, goes] = [vi.fn(), vi.fn()]
    desktopAPI.onSettingsUpdate(stays)
    desktopAPI.onSettingsUpdate(goes)
    // Neither of these two calls may remove anything: the first names no callback, the second
    // names the wrong channel. Only the third fits, so `stays` hears one update and `goes` none.
    desktopAPI.removeListener('settings-update', undefined)
    desktopAPI.removeListener('navigate-to', stays)
    desktopAPI.removeSettingsUpdateListener(goes)
    receive('settings-update', 'key', 1)
    expect([stays.mock.calls.length, goes.mock.calls.length]).toEqual([1, 0])
  })
})

describe('sign-in links', () => {
  it('are held until the page subscribes, even if it unsubscribes and resubscribes at once', async () => {
    const { vudedirAuth } = await startBridge()
    receive('deep-link-auth', { accessToken: 'early' })
    const [first, second] = [vi.fn(), vi.fn()]
    // Subscribes and leaves in one step. The held link is not handed over during the subscribe
    // call, so it must survive this and wait for the next subscriber.
    vudedirAuth.onDeepLink(first)()
    await nextTurn()
    // Again the first callback leaves within the same turn, and the second takes its place before
    // delivery. The early link therefore reaches the second exactly once, and the late one follows
    // directly.
    const leave = vudedirAuth.onDeepLink(first)
    leave()
    vudedirAuth.onDeepLink(second)
    await nextTurn()
    receive('deep-link-auth', { accessToken: 'late' })
    expect(first).not.toHaveBeenCalled()
    expect(second.mock.calls).toEqual([[{ accessToken: 'early' }], [{ accessToken: 'late' }]])
  })
})

describe('the user’s own keys', () => {
  it('are read on request, and updated when this window saves them', async () => {
    const { vudedirSecureStorage: keys } = await startBridge({ 'secure-store:get-api-key': 'stored' })
    // Creating the bridge does not fill the cache; the first refresh does.
    expect(keys.getCachedApiKey()).toBe('')
    await keys.refreshApiKey()
    ipcRenderer.sent.length = 0
    const heard = vi.fn()
    const stop = keys.onSecureKeyUpdate(heard)
    expect([keys.getCachedApiKey(), keys.getCachedGeminiApiKey()]).toEqual(['stored', ''])
    await keys.saveApiKey('  new ')
    expect(keys.getCachedApiKey()).toBe('new')
    // Anything but a string is saved as an empty key, so 42 causes the second update. The later
    // clearing still sends its message, but goes unheard because `stop` came first.
    await keys.saveApiKey(42 as unknown as string)
    stop()
    await keys.clearApiKey()
    expect(heard.mock.calls).toEqual([['new'], ['']])
    expect(ipcRenderer.sent).toEqual([
      ['secure-store:set-api-key', 'new'],
      ['secure-store:set-api-key', ''],
      ['secure-store:clear-api-key'],
    ])
  })

  it('stay unchanged when saving fails, and are empty when reading is refused', async () => {
    const { vudedirSecureStorage: keys } = await startBridge({ 'secure-store:get-gemini-api-key': 'stored' })
    // One refresh reads both keys, which is why the Gemini key is cached after a call that names
    // only the other one.
    await keys.refreshApiKey()
    ipcRenderer.answers.set('secure-store:set-gemini-api-key', new Error('credential store is locked'))
    await expect(keys.saveGeminiApiKey('new')).rejects.toThrow('credential store is locked')
    expect(keys.getCachedGeminiApiKey()).toBe('stored')

    ipcRenderer.answers.set('secure-store:get-api-key', new Error('Unauthorized IPC sender window'))
    const heard = vi.fn()
    keys.onSecureGeminiKeyUpdate(heard)
    // The Gemini answer is still "stored", yet one refused read empties both cached keys. The call
    // resolves instead of rejecting, and subscribers are not told.
    expect(await keys.refreshApiKey()).toBe('')
    expect(keys.getCachedGeminiApiKey()).toBe('')
    expect(heard).not.toHaveBeenCalled()
  })
})

// Each row gives a call and the exact messages it may cause. Numeric strings are converted, while
// a position that is not finite sends nothing. The badge accepts only the boolean true, so the
// text "true" becomes false. `send` forwards only channels that pages may name.
describe('members that validate their arguments', () => {
  // biome-ignore lint/suspicious/noExplicitAny: pages can pass anything.
  it.each<[string, (api: any) => void, unknown[][]]>([
    [
      'a position given as strings',
      (api) => api.setMicrophoneWindowPosition('12', '40'),
      [['set-microphone-window-position', 12, 40]],
    ],
    ['a position that is not a number', (api) => api.setMicrophoneWindowPosition('left', 0), []],
    ['an infinite position', (api) => api.setMicrophoneWindowPosition(0, Infinity), []],
    ['a tray badge', (api) => api.appUpdater.setTrayBadge('true'), [['app-updater:set-tray-badge', false]]],
    ['a text without timing', (api) => api.insertText('Hello'), [['insert-text', 'Hello', {}]]],
    [
      'data and account',
      (api) => api.writePersistentData({ a: 1 }, 'anon'),
      [['storage-write', { data: { a: 1 }, accountId: 'anon' }]],
    ],
    [
      'a channel named by the page',
      (api) => api.send('set-dictation-blocked', true),
      [['set-dictation-blocked', true]],
    ],
    ['a channel that pages may not name', (api) => api.send('quit-app'), []],
  ])('%s', async (_case, call, sent) => {
    const { desktopAPI } = await startBridge()
    call(desktopAPI)
    expect(ipcRenderer.sent).toEqual(sent)
  })

  it.each([
    [
      { success: false, status: 401 },
      { message: 'ASSEMBLYAI_TOKEN_FAILED', status: 401 },
    ],
    [{ success: false, error: 'ASSEMBLYAI_API_KEY_MISSING' }, { message: 'ASSEMBLYAI_API_KEY_MISSING' }],
  ])('a failed token request rejects with the error from the response: %j', async (answer, error) => {
    // The request itself succeeds and the failure is inside the response, so the bridge has to
    // turn it into a rejection. A response without an error code gets a general one and keeps its
    // status.
    const { desktopAPI }: { desktopAPI: DesktopAPI } = await startBridge({
      'assemblyai:create-streaming-token': answer,
    })
    await expect(desktopAPI.assemblyAi.createStreamingToken()).rejects.toMatchObject(error)
  })
})
