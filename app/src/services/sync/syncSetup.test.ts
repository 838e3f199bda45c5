/*
 * Runs switching on, connecting and switching off against real servers, started once for all tests
 * here. Before each test a new account gets two devices, so no key row or record carries over.
 * Tests mostly follow one path: the first device enables sync, the second joins with the recovery
 * key, then something is deleted, refused or dropped. The outcome is read from the key store, the
 * state store and the error codes.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { type Servers, startServers } from '../../../../servers/start'
import { createSyncAccount, openSyncDevice, type SyncTestDevice, syncInTurn } from '../../../testing/syncDevices'
import { generateRecoveryKey } from '../../shared/sync/recoveryKey'
import { saveSmartGlossary } from '../settings/glossarySettings'
import { getTranscriptionHistory, saveTranscriptionHistory } from '../settings/historySettings'
import { connectWithRecoveryKey, disableSync, enableSync } from './syncSetup'
import { loadState, noteHistoryDeleted, type SyncState } from './syncState'

let servers: Servers
let first: SyncTestDevice
let second: SyncTestDevice

beforeAll(async () => {
  servers = await startServers()
})
afterAll(() => servers.stop())
beforeEach(async () => {
  const account = await createSyncAccount(servers)
  first = await openSyncDevice(servers, account)
  second = await openSyncDevice(servers, account)
})

const connect = (recoveryKey: string) => connectWithRecoveryKey({ ...second, recoveryKey })
/**
 * Compares the code alone, so messages may change. The result is a promise: without an await the
 * test would go on before the check is made.
 */
const failsWith = (action: Promise<unknown>, code: string) => expect(action).rejects.toMatchObject({ code })

it('gives a second device the data key for the right recovery key only', async () => {
  // A well-formed key is needed here, because the format is checked before the key row is fetched.
  await failsWith(connect(generateRecoveryKey()), 'NOT_ENABLED')
  const { recoveryKey } = await enableSync(first)
  await failsWith(enableSync(second), 'ALREADY_ENABLED')
  await failsWith(connect('secret'), 'INVALID_RECOVERY_KEY_FORMAT')
  await failsWith(connect(generateRecoveryKey()), 'WRONG_RECOVERY_KEY')
  // Each failed attempt threw before `join`, which is the step that writes the key and the state.
  expect([await second.keyStore.get(), second.stateStore.load()]).toEqual([null, null])

  // Lower case and spaces must parse to the same bytes, or the derived key could not unwrap the
  // data key.
  await connect(recoveryKey.toLowerCase().replaceAll('-', ' '))
  expect(await second.keyStore.get()).toBe(await first.keyStore.get())
})

it.each([
  ['refuses', async () => ({ success: false })],
  ['fails', () => Promise.reject(new Error('The disk is full'))],
])('does not lock the account when the key store %s', async (_case, set) => {
  // The key row is already on the server when the key store is asked, so `enableSync` has to
  // delete it again.
  await failsWith(enableSync({ ...first, keyStore: { ...first.keyStore, set } }), 'KEY_STORAGE_UNAVAILABLE')
  // A row left behind would make this fail with ALREADY_ENABLED.
  await expect(enableSync(second)).resolves.toHaveProperty('recoveryKey')
})

it('stops other devices from writing after the server data was deleted or sync was reset', async () => {
  await connect((await enableSync(first)).recoveryKey)
  second.use(() => saveSmartGlossary(['Kubernetes']))
  await second.sync()

  await disableSync({ ...first, deleteServerData: true })
  expect([await first.keyStore.get(), first.stateStore.load()]).toEqual([null, null])
  expect(await first.api.pullSince(0, 1)).toEqual([])
  // Gives the second device something to send; otherwise an unused `putRecords` would prove
  // nothing.
  second.use(() => saveSmartGlossary(['Postgres']))
  const putRecords = vi.fn()
  await failsWith(second.sync({ api: { putRecords } }), 'NOT_ENABLED')
  // Creates a new data key, so the wrapped key differs from the one in the second device's state.
  await enableSync(first)
  await failsWith(second.sync({ api: { putRecords } }), 'KEY_CHANGED')
  expect(putRecords).not.toHaveBeenCalled()
})

it('keeps no synced text on the device once sync is turned off', async () => {
  await enableSync(first)
  // The second round drops a term, so the state has known both a live and a deleted entry.
  for (const terms of [['Kubernetes', 'Postgres'], ['Postgres']]) {
    first.use(() => saveSmartGlossary(terms))
    await first.sync()
  }
  await disableSync({ ...first, deleteServerData: false })
  expect(JSON.stringify(first.stateStore.load())).not.toMatch(/kubernetes|postgres/i)
})

it('keeps fingerprints of the history that cannot be computed without the key', async () => {
  const devices = [first, await openSyncDevice(servers, await createSyncAccount(servers))]
  for (const device of devices) {
    await enableSync(device)
    // Both devices save the same entry, so fingerprints made from the text alone would be equal
    // and the set would hold one.
    device.use(() => saveTranscriptionHistory([{ timestamp: 1, text: 'My PIN is 4711.' }]))
    await device.sync()
    await disableSync({ ...device, deleteServerData: false })
  }
  const fingerprints = devices.map(({ stateStore }) => Object.values(loadState(stateStore).records)[0]?.f)
  expect(new Set(fingerprints).size).toBe(2)
})

it.each([
  ['', () => {}],
  [', with all that an earlier version kept', (state: SyncState) => first.stateStore.save(state)],
])('still deletes elsewhere what the server had dropped before a reconnection%s', async (_case, keep) => {
  const { recoveryKey } = await enableSync(first)
  await connect(recoveryKey)
  for (const text of ['Hello.', 'Hello, Ada.']) {
    first.use(() => saveTranscriptionHistory([{ timestamp: 1, text }]))
    await syncInTurn(first, second)
  }
  await servers.backend.database.query('delete from sync_records where user_id = $1', [first.userId])

  // Has to be read before `disableSync`, which saves a reduced state.
  const state = loadState(first.stateStore)
  await disableSync({ ...first, deleteServerData: false })
  keep(state)
  await connectWithRecoveryKey({ ...first, recoveryKey })
  await first.sync()
  first.use(() => saveTranscriptionHistory([]))
  noteHistoryDeleted(first.stateStore, ['desktop-1'])
  await syncInTurn(first, second)
  expect(second.use(getTranscriptionHistory)).toEqual([])
})
