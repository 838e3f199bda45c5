/** The main window's sync against the real backend. */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { createSession, type TestAccount } from '../../../testing/accounts'
import { createHistoryBridge } from '../../../testing/historyBridge'
import { connectSyncApi } from '../../../testing/syncApi'
import { createSyncAccount } from '../../../testing/syncDevices'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'

/**
 * One backend serves all tests. The variables below are set anew before each test, so tests share
 * no account or window.
 */
let servers: TestBackend
let device: ReturnType<typeof openTestDevice>
/**
 * The device's key storage, by account namespace. Its size tells whether a key is still on the
 * device.
 */
let keys: Map<string, string>
let ada: TestAccount
let main: Awaited<ReturnType<typeof loadMainWindow>>
let recoveryKey: string
/** The sync requests that the window has sent. */
let requests: string[]
/**
 * Awaited before each request goes out, so a pending promise holds the request up and a rejected
 * one makes it fail.
 */
let beforeRequest: (address: string, signal?: AbortSignal | null) => unknown

async function loadMainWindow() {
  // The queue, the status and the current run live in module variables. Without a reset they would
  // leak from one test into the next.
  vi.resetModules()
  ;(await import('../account/savedSession')).ownSavedSession()
  return {
    ...(await import('./desktopSync')),
    ...(await import('./syncController')),
    ...(await import('./syncSwitches')),
    ...(await import('../account/supabaseClient')),
    ...(await import('../settings/storageNamespace')),
    ...(await import('../settings/glossarySettings')),
    ...(await import('../settings/historySettings')),
    ...(await import('../settings/persistentStorageSettings')),
    ...(await import('../windowEvents')),
  }
}

/**
 * Changes the session but not the loaded account data. If the two belong to different accounts,
 * opening the account fails with ACCOUNT_MISMATCH.
 */
const takeSession = async (account: TestAccount) =>
  main.getSupabaseClient().auth.setSession(await createSession(servers, account))

async function signIn(account: TestAccount) {
  await takeSession(account)
  main.setStorageNamespace(account.id)
}

/**
 * Reads the table directly, so a test sees what reached the server and not what the window
 * believes. A deleted record stays as a row with its flag set.
 */
async function rowsOf(account: TestAccount) {
  const statement = 'select category, deleted from sync_records where user_id = $1 order by seq'
  return (await servers.backend.database.query(statement, [account.id])).rows
}

/** Runs once, when the window is about to send this request. */
function before(name: string, happen: (signal?: AbortSignal | null) => unknown) {
  beforeRequest = (address, signal) => {
    if (!address.includes(name)) return
    // Disarmed before the callback runs, so that later requests of the same name pass.
    beforeRequest = () => {}
    return happen(signal)
  }
}

/** Waits for all queued work, without sending a request. */
const chainEnd = () => main.connectThisDevice({ recoveryKey: '', includeHistory: false }).catch(() => {})
/**
 * Counts runs by their key request, since the list was last emptied. A run that stops earlier, for
 * want of a session or a key, is not counted.
 */
const countRuns = () => requests.filter((address) => address.includes('sync_keys')).length

beforeAll(async () => {
  servers = await startTestBackend()
})
afterAll(() => servers.stop())

beforeEach(async () => {
  keys = new Map()
  requests = []
  beforeRequest = () => {}
  // Taken before the stub is set, which would otherwise call itself.
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    // Noted before the request is sent, so an attempt that is held up or fails counts too.
    if (String(input).includes('sync_')) requests.push(String(input))
    await beforeRequest(String(input), init?.signal)
    return fetch(input, init)
  })
  device = openTestDevice(servers, {
    ...createHistoryBridge(),
    syncKey: {
      get: async (account: string) => keys.get(account) ?? null,
      set: async (account: string, key: string) => ({ success: Boolean(keys.set(account, key)) }),
      clear: async (account: string) => keys.delete(account),
    },
  })
  main = await loadMainWindow()
  ada = await createSyncAccount(servers)
  await signIn(ada)
  main.saveEnablePersistentStorage(false)
  ;({ recoveryKey } = await main.turnOnSync({ includeHistory: true }))
  // Gives every test the same start: one glossary term that is already on the server. The requests
  // made on the way are then forgotten.
  main.saveSmartGlossary(['Kubernetes'])
  await main.syncNow()
  requests.length = 0
  // Faked only after the setup. Other scheduling functions stay real, so requests to the backend
  // can still finish, and the clock moves only when a test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
})

afterEach(async () => {
  // Queued work has to end while the stubs and the device are still there; it would otherwise run
  // into the next test.
  await chainEnd()
  vi.useRealTimers()
  servers.steering.forget()
  await device.settle()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

const KUBERNETES = { category: 'glossary', deleted: false }

describe('the status', () => {
  it('reports a failure, and then the next success', async () => {
    const { lastSyncedAt } = main.getSyncStatus()
    const reconnect = servers.disconnect()
    expect(await main.syncNow()).toBeNull()
    // A failure changes only the state and the error, so the time of the last success stays.
    expect(main.getSyncStatus()).toEqual({ state: 'error', error: 'SERVER_ERROR', lastSyncedAt })
    reconnect()
    await main.syncNow()
    expect(main.getSyncStatus()).toEqual({ state: 'idle', error: null, lastSyncedAt: Date.now() })
  })

  it('asks for the recovery key when the device has lost its key', async () => {
    keys.set(`user-${ada.id}`, 'damaged')
    await main.syncNow()
    // The damaged key is found on the device itself, before any sync request is made.
    expect([main.getSyncStatus().state, requests]).toEqual(['needs-recovery-key', []])
    await main.connectThisDevice({ recoveryKey, includeHistory: false })
    expect(await main.syncNow()).toMatchObject({ pushed: 0 })
  })

  it('says why sync has turned itself off, and the data stays', async () => {
    await (await connectSyncApi(servers, ada)).api.deleteAll()
    // The first run turns sync off and gives the reason. The second finds it off already and must
    // not overwrite that reason with null.
    await Promise.all([main.syncNow(), main.syncNow()])
    expect(main.getSyncStatus()).toEqual({ state: 'off', error: 'NOT_ENABLED', lastSyncedAt: null })
    expect([main.isSyncEnabled(), keys.size, main.storageGetItem('e2ee_sync_state')]).toEqual([false, 0, null])
    expect(main.getSmartGlossary()).toEqual(['Kubernetes'])
  })
})

describe('a run', () => {
  it.each([
    ['the session alone', takeSession],
    ['the whole account', signIn],
  ])('writes nothing under another account when %s changes meanwhile', async (_case, change) => {
    const bob = await createSyncAccount(servers)
    await signIn(bob)
    await main.turnOnSync({ includeHistory: true })
    const bobsState = main.storageGetItem('e2ee_sync_state')
    await signIn(ada)
    main.saveSmartGlossary(['Kubernetes', 'Postgres'])
    await main.syncNow()
    await main.syncNow()

    main.saveSmartGlossary(['Private'])
    // The account changes in the middle of the run, when the list with Private is already saved
    // for the first account.
    before('sync_records', () => change(bob))
    expect(await main.syncNow()).toBeNull()
    await signIn(bob)
    expect([await rowsOf(bob), main.getSmartGlossary()]).toEqual([[], []])
    expect(main.storageGetItem('e2ee_sync_state')).toBe(bobsState)
  })

  it('keeps the key without a session, and resumes when there is one again', async () => {
    await main.endSession()
    main.startSyncController()
    await chainEnd()
    // A missing session is an ordinary failure. Only NOT_ENABLED and KEY_CHANGED make a run remove
    // the key.
    expect([main.getSyncStatus().error, keys.size, requests]).toEqual(['NOT_SIGNED_IN', 1, []])
    await takeSession(ada)
    main.startSyncController()
    await chainEnd()
    expect(main.getSyncStatus().state).toBe('idle')
  })

  it.each([
    ['a session', () => main.endSession()],
    ['a network', () => before('sync_keys', () => Promise.reject(new Error('offline')))],
  ])('notices a lost list without %s, before the user adds to it', async (_case, cutOff) => {
    await cutOff()
    // Removes the list without a save by the user. The failing run must still note the loss, or
    // Kubernetes would later look like a term the user had deleted.
    main.storageRemoveItem('smart_glossary')
    expect(await main.syncNow()).toBeNull()
    main.saveSmartGlossary(['Postgres'])
    await takeSession(ada)
    await main.syncNow()
    // The user's own term keeps its place, and the recovered one follows at the end.
    expect(main.getSmartGlossary()).toEqual(['Postgres', 'Kubernetes'])
  })

  it('that hangs neither holds up a wipe nor sends it as deletions', async () => {
    const hanging = new Promise((reached) =>
      before('sync_records', (signal) => {
        reached(true)
        // Settles only on abort, so the run stays stuck until sync is stopped. The second run is
        // waiting behind it at that point.
        return new Promise((resolve) => signal?.addEventListener('abort', resolve))
      }),
    )
    const runs = [main.syncNow(), main.syncNow()]
    await hanging
    await main.endSession()
    await main.stopSyncOnThisDevice()
    // Stands for the wipe. The switch is already off, so the emptied list reaches no run that
    // could send it.
    main.saveSmartGlossary([])
    await Promise.all([...runs, main.syncNow()])
    expect([await rowsOf(ada), keys.size, main.getSyncStatus().state]).toEqual([[KUBERNETES], 0, 'off'])
  })

  it('brings back cleared history when history is switched on again', async () => {
    main.addTranscriptionToHistory({ timestamp: 1, text: 'Hello.' })
    await main.syncNow()
    main.clearAllTranscriptionHistory()
    // History sync was on already, so this is no change and asks for no resync. Only the step from
    // off to on below does.
    await main.setHistorySyncEnabled(true)
    expect(main.getTranscriptionHistory()).toEqual([])
    await Promise.all([main.setHistorySyncEnabled(false), main.setHistorySyncEnabled(true)])
    expect(main.getTranscriptionHistory()).toMatchObject([{ text: 'Hello.' }])
  })
})

describe('the controller', () => {
  async function after(milliseconds: number) {
    // Timers fire synchronously and queue their runs first, so the wait that follows ends after
    // them. The count returned is a running total, not the runs of this step alone.
    vi.advanceTimersByTime(milliseconds)
    await chainEnd()
    return countRuns()
  }

  beforeEach(async () => {
    main.startSyncController()
    // Started twice on purpose: the count of one below shows that a second start does not double
    // the work.
    main.startSyncController()
    expect(await after(0)).toBe(1)
    requests.length = 0
  })

  it('batches history changes into one sync, even without a data file', async () => {
    for (const timestamp of [1, 2, 3]) {
      main.addTranscriptionToHistory({ timestamp, text: 'Hello.' })
      // Each entry starts the wait of 3000 ms again. Almost nine seconds pass in the loop without
      // a sync, and one more millisecond sets it off.
      expect(await after(2999)).toBe(0)
    }
    expect(await after(1)).toBe(1)
    expect(await rowsOf(ada)).toHaveLength(4)
  })

  it('starts no sync for what it has pulled', async () => {
    main.storageRemoveItem('smart_glossary')
    expect(await main.syncNow()).toMatchObject({ applied: 1 })
    // The one run is the call above; saving the pulled term must not count as a change by the
    // user.
    expect(await after(10_000)).toBe(1)
  })

  it('syncs at most once a minute on focus and on reconnection', async () => {
    const runs = []
    // The events come at 0, 30 and 60 seconds. The second falls within the minute and is ignored,
    // and the third starts the second run.
    for (const event of ['focus', 'online', 'online']) {
      device.page.dispatchEvent(new Event(event))
      runs.push(await after(30_000))
    }
    expect(runs).toEqual([1, 1, 2])
  })

  it('syncs while nobody uses the window only if a deletion waits to be sent', async () => {
    main.addTranscriptionToHistory({ timestamp: 1, text: 'Hello.' })
    await after(3000)
    const reconnect = servers.disconnect()
    main.deleteTranscriptionHistoryItem(1)
    // The second run fails without a connection, so the deletion is still waiting when the
    // interval ends. Once it is sent, the next interval passes without a run.
    expect(await after(3000)).toBe(2)
    reconnect()
    expect(await after(main.BACKGROUND_INTERVAL_MS)).toBe(3)
    expect(await rowsOf(ada)).toEqual([KUBERNETES, { category: 'history', deleted: true }])
    expect(await after(main.BACKGROUND_INTERVAL_MS)).toBe(3)
  })

  // The flags follow the order in which rows were last written. Deleting entry 1 writes its row
  // again, so it comes after the untouched entry 2.
  it.each([
    ['one entry', () => main.deleteTranscriptionHistoryItem(1), [false, true]],
    ['all, on all devices', () => main.clearAllTranscriptionHistory({ everywhere: true }), [true, true]],
    ['all, on this device', () => main.clearAllTranscriptionHistory(), [false, false]],
  ])('passes on the deletion of %s as asked', async (_case, remove, deleted) => {
    for (const timestamp of [1, 2]) main.addTranscriptionToHistory({ timestamp, text: 'Hello.' })
    await after(3000)
    remove()
    await after(3000)
    expect(await rowsOf(ada)).toEqual([KUBERNETES, ...deleted.map((deleted) => ({ category: 'history', deleted }))])
  })

  it('sends a deletion made just before a sign-out when the account is back', async () => {
    main.addTranscriptionToHistory({ timestamp: 1, text: 'Hello.' })
    await after(3000)
    main.deleteTranscriptionHistoryItem(1)
    // Leaves before the 3000 ms are over, so the deletion has only been noted. The return of the
    // account sends it without that wait.
    main.setStorageNamespace(null)
    await after(0)
    main.setStorageNamespace(ada.id)
    await after(0)
    expect(await rowsOf(ada)).toEqual([KUBERNETES, { category: 'history', deleted: true }])
  })

  it('follows the account', async () => {
    // Leaves a sync pending for the account, which must not lead to a request once no account is
    // in use.
    main.raise('local-data-saved')
    main.setStorageNamespace(null)
    expect([await after(3000), main.getSyncStatus()]).toEqual([0, { state: 'off', lastSyncedAt: null, error: null }])
    main.setStorageNamespace(ada.id)
    expect([await after(0), main.getSyncStatus().state]).toEqual([1, 'idle'])
  })
})
