import { EventEmitter } from 'node:events'
import type { WebContents } from 'electron'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { app } from '../../testing/electron'
import { runOn } from '../../testing/platform'
import { normalizeFeedUrl } from './updater/feedUrl'

const { loadUpdateClient, restoreBeforeExit, updateDoubleTapListener, isInsertionQueueIdle } = vi.hoisted(() => ({
  loadUpdateClient: vi.fn(),
  restoreBeforeExit: vi.fn(),
  updateDoubleTapListener: vi.fn(),
  isInsertionQueueIdle: vi.fn(() => true),
}))
vi.mock('./updater/updateClient', () => ({ loadUpdateClient }))
vi.mock('./lifecycle/restoreBeforeExit', () => ({ restoreBeforeExit }))
vi.mock('./shortcutHandler', () => ({ updateDoubleTapListener }))
vi.mock('./insertion/insertionQueue', () => ({ isInsertionQueueIdle }))
vi.mock('./messaging/channels', () => import('../../testing/testChannels'))

const VERSIONS = 'https://backend.example/storage/v1/object/public/versions'

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  vi.stubEnv('VUDEDIR_SUPABASE_URL', 'https://backend.example/')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

async function start({ platform = 'darwin', isPackaged = true, offers = true } = {}) {
  runOn(platform)
  app.isPackaged = isPackaged
  const client = Object.assign(new EventEmitter(), {
    setFeedURL: vi.fn(),
    checkForUpdates: vi.fn(async () => {
      client.emit('checking-for-update')
      client.emit(offers ? 'update-available' : 'update-not-available', { version: '2.0.0' })
      return { isUpdateAvailable: offers }
    }),
    downloadUpdate: vi.fn(async () => {
      client.emit('download-progress', { transferred: 5, total: 80 })
      client.emit('update-downloaded', {})
    }),
    quitAndInstall: vi.fn(),
  })
  loadUpdateClient.mockReturnValue(client)
  vi.resetModules()
  const updater = await import('./updaterService')
  updater.initializeAppUpdater()
  return {
    client,
    ...updater,
    ...(await import('./appState')),
    ...(await import('./lifecycle/quitting')),
    ...(await import('./lifecycle/dictationActivity')),
  }
}

it.each([
  [' https://a.example/feed/latest-mac.yml?t=1#top ', 'https://a.example/feed'],
  ['https://a.example/feed/Vudedir-2.ZIP', 'https://a.example/feed'],
  ['https://a.example/feed///', 'https://a.example/feed'],
  ['https://updates.zip', 'https://updates.zip'],
  ['feed/x.dmg.blockmap?t=1', 'feed'],
  [7, ''],
])('normalises %j to %j', (address, expected) => expect(normalizeFeedUrl(address)).toBe(expected))

it.each([{ platform: 'win32' }, { isPackaged: false }])('loads no client with %j', async (build) => {
  const updater = await start(build)
  updater.configureAppUpdaterFeedUrl('https://a.example')
  expect(await updater.checkForUpdatesAndDownload()).toMatchObject({ phase: 'unsupported', supported: false })
  expect(await updater.quitAndInstallUpdate()).toBe(false)
  expect(loadUpdateClient).not.toHaveBeenCalled()
})

it('passes each new feed to the client once, and downloads nothing without an update', async () => {
  const { client, ...updater } = await start({ offers: false })
  for (const address of ['https://a.example/latest-mac.yml', 'https://a.example/', '']) {
    updater.configureAppUpdaterFeedUrl(address)
  }
  expect(client.setFeedURL.mock.calls.map(([{ url }]) => url)).toEqual([VERSIONS, 'https://a.example', VERSIONS])
  expect(await updater.checkForUpdatesAndDownload()).toMatchObject({ phase: 'no-update', version: null })
  expect(client.downloadUpdate).not.toHaveBeenCalled()
})

it('installs one second after the download, once the volume and clipboard are restored', async () => {
  const { client, ...updater } = await start()
  const downloaded = { phase: 'downloaded', version: '2.0.0', progressPercent: 100, transferredBytes: 80 }
  expect(await updater.checkForUpdatesAndDownload()).toMatchObject(downloaded)
  await updater.checkForUpdatesAndDownload()
  expect(client.checkForUpdates).toHaveBeenCalledOnce()

  restoreBeforeExit.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 300)))
  await vi.advanceTimersByTimeAsync(1299)
  expect([updater.getAppUpdaterState().phase, updater.isQuitting()]).toEqual(['installing', true])
  expect(client.quitAndInstall).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(client.quitAndInstall).toHaveBeenCalledOnce()
})

it.each(['reports', 'render-process-gone', 'did-finish-load'])(
  'waits for the recording, its processing and its paste, when the page ends with "%s"',
  async (end) => {
    const { client, ...updater } = await start()
    const page = new EventEmitter() as WebContents
    const steps = [
      () => updater.setIsRecording(true),
      () => {
        updater.notePageActivity(page, true)
        updater.setIsRecording(false)
      },
      () => {
        isInsertionQueueIdle.mockReturnValue(false)
        if (end === 'reports') updater.notePageActivity(page, false)
        else page.emit(end)
      },
    ]
    await updater.checkForUpdatesAndDownload()
    for (const step of steps) {
      step()
      await vi.advanceTimersByTimeAsync(5000)
      expect(updater.getAppUpdaterState().phase).toBe('downloaded')
    }
    isInsertionQueueIdle.mockReturnValue(true)
    await vi.advanceTimersByTimeAsync(1000)
    expect(client.quitAndInstall).toHaveBeenCalledOnce()
  },
)

it.each(['at once', 'later'])('starts no recording while it installs, until that fails %s', async (when) => {
  const { client, ...updater } = await start()
  const refusal = new Error('The signature does not match')
  client.quitAndInstall.mockImplementation(() => {
    expect(updater.setIsRecording(true)).toBe(false)
    if (when === 'at once') throw refusal
  })
  await updater.checkForUpdatesAndDownload()
  expect(await updater.quitAndInstallUpdate()).toBe(when === 'later')
  if (when === 'later') client.emit('error', refusal)

  await vi.advanceTimersByTimeAsync(5000)
  expect(client.quitAndInstall).toHaveBeenCalledOnce()
  expect(updater.getAppUpdaterState()).toMatchObject({ phase: 'error', error: refusal.message })
  expect([updater.isQuitting(), updater.setIsRecording(true)]).toEqual([false, true])
  expect(updateDoubleTapListener).toHaveBeenCalledOnce()
})
