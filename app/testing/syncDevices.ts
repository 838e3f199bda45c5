/** Devices of one account for module tests of sync: each has the application's own stores, on a window storage of its own. */

import { randomUUID } from 'node:crypto'
import type { Servers } from '../../servers/start'
import { getStorageNamespace, setStorageNamespace } from '../src/services/settings/storageNamespace'
import { createStateStore } from '../src/services/sync/syncAccount'
import type { SyncApi } from '../src/services/sync/syncApi'
import { runSync, type SyncRunOptions } from '../src/services/sync/syncEngine'
import { createLocal } from '../src/services/sync/syncedData'
import { connectWithRecoveryKey, enableSync, loadSyncKeys } from '../src/services/sync/syncSetup'
import { SYNC_CATEGORIES } from '../src/shared/sync/syncPayloads'
import { createAccount, type TestAccount } from './accounts'
import { createHistoryBridge } from './historyBridge'
import { connectSyncApi, createMemoryKeyStore } from './syncApi'
import { openTestPage, type TestPage } from './testPages'

export type SyncTestDevice = Awaited<ReturnType<typeof openSyncDevice>>

/** Each method then runs with this page as the global `window`. */
function inPage<Methods extends object>(page: TestPage, methods: Methods): Methods {
  const bound = Object.entries(methods).map(([name, method]) => [
    name,
    (...args: unknown[]) => page.run(() => method(...args)),
  ])
  return Object.fromEntries(bound)
}

/** The new device starts with sync turned off. */
export async function openSyncDevice(servers: Servers, account: TestAccount) {
  const desktopAPI = createHistoryBridge()
  const page = openTestPage({ desktopAPI })
  // The history module keeps the list of one namespace in memory, so no two devices may share theirs.
  setStorageNamespace(randomUUID())
  const namespace = getStorageNamespace()
  const device = {
    ...(await connectSyncApi(servers, account)),
    desktopAPI,
    userId: account.id,
    keyStore: createMemoryKeyStore(),
    stateStore: inPage(page, createStateStore(namespace)),
    local: inPage(page, createLocal(namespace)),
    /** Calls the application's getters and savers on this device. */
    use: <Result>(script: () => Result) => page.run(script),
    /** Replaces a stored value with a string; null removes it. */
    damage(key: string, text: string | null) {
      if (text === null) page.localStorage.removeItem(`${namespace}::${key}`)
      else page.localStorage.setItem(`${namespace}::${key}`, text)
    },
  }
  return {
    ...device,
    /** `api` overrides individual requests. */
    async sync({ api, ...options }: Partial<Omit<SyncRunOptions, 'api'>> & { api?: Partial<SyncApi> } = {}) {
      const keys = await loadSyncKeys(device.keyStore)
      if (!keys) throw new Error('Sync is off on this device')
      return runSync({ ...device, keys, categories: SYNC_CATEGORIES, api: { ...device.api, ...api }, ...options })
    },
  }
}

export const createSyncAccount = (servers: Servers) => createAccount(servers, `${randomUUID()}@example.com`)

/** A new account with sync on and three connected devices. None has run yet. */
export async function openSyncedDevices(servers: Servers) {
  const account = await createSyncAccount(servers)
  const open = () => openSyncDevice(servers, account)
  const devices = [await open(), await open(), await open()] as const
  const { recoveryKey } = await enableSync(devices[0])
  for (const device of devices.slice(1)) await connectWithRecoveryKey({ ...device, recoveryKey })
  return devices
}

export async function syncInTurn(...devices: SyncTestDevice[]): Promise<void> {
  for (const device of devices) await device.sync()
}
