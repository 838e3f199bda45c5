/** The real update client against the servers' feed. Only the Electron APIs that it uses are faked. */
import { EventEmitter } from 'node:events'
import { writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { createRequire } from 'node:module'
import path from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterAll, expect, it, vi } from 'vitest'
import { startServers } from '../../../servers/start'
import { publishUpdate } from '../../../servers/updateFeed'
import { app } from '../../testing/electron'
import { temporaryFolder } from '../../testing/localModels'
import { runOn } from '../../testing/platform'
import { checkForUpdatesAndDownload, getAppUpdaterState, initializeAppUpdater } from './updaterService'

vi.mock('./messaging/channels', () => import('../../testing/testChannels'))

const servers = await startServers()
afterAll(() => servers.stop())

/** Returns what the system's update framework was given to install. */
function provideElectron(folder: string): Buffer[] {
  const installed: Buffer[] = []
  let feed = { url: '', headers: {} }
  let fetched: Buffer
  const autoUpdater = Object.assign(new EventEmitter(), {
    setFeedURL(options: typeof feed) {
      feed = options
    },
    async checkForUpdates() {
      const { url } = await (await fetch(feed.url, feed)).json()
      fetched = await buffer((await fetch(url)).body as never)
      autoUpdater.emit('update-downloaded')
    },
    quitAndInstall: () => installed.push(fetched),
  })
  const exports = {
    autoUpdater,
    app: { ...app, getName: () => 'Vudedir', getPath: () => folder },
    net: { request },
    session: { fromPartition: () => ({}) },
  }
  const require = createRequire(import.meta.url)
  require.cache[require.resolve('electron')] = { loaded: true, exports } as NodeJS.Module
  Object.assign(process, { resourcesPath: folder })
  vi.stubEnv('HOME', folder)
  writeFileSync(path.join(folder, 'app-update.yml'), 'updaterCacheDirName: vudedir-updater')
  return installed
}

it.skipIf(process.platform === 'win32')('installs a newer version only when it matches the feed’s digest', async () => {
  runOn('darwin')
  app.isPackaged = true
  vi.stubEnv('VUDEDIR_SUPABASE_URL', servers.addresses.backend)
  const installed = provideElectron(temporaryFolder())
  const zip = Buffer.from('the new version')
  const publish = (version: string) => publishUpdate(servers.backend.filesFolder, version, zip)
  initializeAppUpdater()

  await expect(checkForUpdatesAndDownload()).rejects.toThrow('latest-mac.yml')
  publish('0.9.0')
  expect(await checkForUpdatesAndDownload()).toMatchObject({ phase: 'no-update', error: '' })

  writeFileSync(publish('2.0.0'), 'another version')
  await expect(checkForUpdatesAndDownload()).rejects.toThrow('sha512 checksum mismatch')
  expect(getAppUpdaterState().phase).toBe('error')

  publish('2.0.0')
  expect(await checkForUpdatesAndDownload()).toMatchObject({ phase: 'downloaded', version: '2.0.0' })
  await expect.poll(() => installed, { timeout: 20_000 }).toEqual([zip])
})
