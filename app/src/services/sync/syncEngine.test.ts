import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { type Servers, startServers } from '../../../../servers/start'
import { openSyncedDevices, type SyncTestDevice, syncInTurn } from '../../../testing/syncDevices'
import { LIST_CATEGORIES } from '../../shared/sync/syncPayloads'
import { restoreAllData } from '../localData/dataManager'
import { getAskMemories, saveAskMemories } from '../settings/askMemorySettings'
import {
  getCustomCommandAliases,
  getCustomCommands,
  saveCustomCommandAliases,
  saveCustomCommands,
} from '../settings/commandsSettings'
import {
  getCustomGlossary,
  getSmartGlossary,
  saveCustomGlossary,
  saveSmartGlossary,
} from '../settings/glossarySettings'
import {
  getTranscriptionHistory,
  saveTranscriptionHistory,
  updateTranscriptionHistoryEntry,
} from '../settings/historySettings'
import { getStorageNamespace } from '../settings/storageNamespace'
import type { SyncApi } from './syncApi'
import {
  DELETIONS_PAUSE_MS,
  knownHistoryIds,
  loadState,
  noteHistoryDeleted,
  prepareHistoryResync,
  REMEMBERED_HISTORY_RECORDS,
} from './syncState'

let servers: Servers
let laptop: SyncTestDevice
let desktop: SyncTestDevice
let spare: SyncTestDevice

beforeAll(async () => {
  servers = await startServers()
})
afterAll(() => servers.stop())
beforeEach(async () => {
  ;[laptop, desktop, spare] = await openSyncedDevices(servers)
})

const setTerms = (device: SyncTestDevice, ...terms: string[]) => device.use(() => saveSmartGlossary(terms))
const terms = (device: SyncTestDevice) => device.use(getSmartGlossary)
const setMail = (device: SyncTestDevice, mail: string) => device.use(() => saveCustomGlossary({ mail }))
const setHistory = (device: SyncTestDevice, ...times: number[]) =>
  device.use(() => saveTranscriptionHistory(times.map((timestamp) => ({ timestamp, text: `Dictation ${timestamp}` }))))
const history = (device: SyncTestDevice) => device.use(getTranscriptionHistory).map(({ timestamp }) => timestamp)
const edit = (device: SyncTestDevice, time: number) =>
  device.use(() => updateTranscriptionHistoryEntry(time, { text: 'Edited.' }))
function clearEverywhere(device: SyncTestDevice) {
  setHistory(device)
  noteHistoryDeleted(device.stateStore, knownHistoryIds(loadState(device.stateStore)))
}
const resyncHistory = ({ stateStore }: SyncTestDevice) => stateStore.save(prepareHistoryResync(loadState(stateStore)))
const query = async <Row>(statement: string, ...values: unknown[]) =>
  (await servers.backend.database.query<Row>(statement, [laptop.userId, ...values])).rows

/** Runs an action while the response to the first such request is in flight. */
function meanwhile(device: SyncTestDevice, request: keyof SyncApi, happen: () => unknown): { api: Partial<SyncApi> } {
  const send = device.api[request] as (...args: unknown[]) => Promise<unknown>
  const first = async (...args: unknown[]) => {
    const answer = await send(...args)
    await happen()
    return answer
  }
  return { api: { [request]: vi.fn(send).mockImplementationOnce(first) } }
}

const loseAnswer = (device: SyncTestDevice) =>
  expect(device.sync(meanwhile(device, 'putRecords', () => Promise.reject(new Error('lost'))))).rejects.toThrow('lost')

async function expectSettled(...devices: SyncTestDevice[]) {
  const putRecords = vi.fn()
  for (const device of devices) await device.sync({ api: { putRecords } })
  expect(putRecords).not.toHaveBeenCalled()
}

function fillEveryList(device: SyncTestDevice) {
  device.use(() => {
    saveSmartGlossary(['Kubernetes', 'Zürich'])
    saveCustomGlossary(JSON.parse('{"__proto__":"prototype","constructor":"builder"}'))
    saveCustomCommands({ 'sign off': 'Best regards,\nLovelace' })
    saveCustomCommandAliases({ 'sign off': ['signature'] })
    saveAskMemories(['Prefers British spelling'])
  })
}

const everyList = (device: SyncTestDevice) =>
  device.use(() =>
    [getSmartGlossary, getCustomGlossary, getCustomCommands, getCustomCommandAliases, getAskMemories].map((get) =>
      JSON.stringify(get()),
    ),
  )

it('syncs everything to another device, and leaks no private data to the database or the sync state', async () => {
  fillEveryList(laptop)
  setHistory(laptop, 100)
  await syncInTurn(laptop, desktop)
  expect(everyList(desktop)).toEqual(everyList(laptop))
  expect(desktop.use(getTranscriptionHistory)).toMatchObject([{ text: 'Dictation 100', syncId: 'desktop-100' }])
  await expectSettled(laptop, desktop)

  const rows = await query<{ ciphertext: string }>(
    'select * from sync_records join sync_keys using (user_id) where user_id = $1',
  )
  expect(rows).toHaveLength(7)
  const decoded = rows.map(({ ciphertext }) => Buffer.from(JSON.parse(ciphertext).ct, 'base64').toString())
  const words = /kubernetes|zürich|prototype|builder|sign off|lovelace|signature|british|dictation|desktop-100/i
  expect(JSON.stringify([rows, decoded])).not.toMatch(words)
  expect(JSON.stringify(desktop.stateStore.load())).not.toContain('Dictation')
})

describe('history beyond what the server keeps', () => {
  const times = Array.from({ length: 1300 }, (_, index) => index + 1)
  const letPausePass = () => vi.setSystemTime(Date.now() + DELETIONS_PAUSE_MS)

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['Date'] })
    setHistory(laptop, ...times.slice(0, 1000))
    await syncInTurn(laptop, desktop)
    setHistory(laptop, ...times)
    await syncInTurn(laptop, desktop)
    expect(history(desktop)).toEqual(times)
  })
  afterEach(() => {
    vi.useRealTimers()
  })

  it.each([
    ['is deleted on the other devices, too', () => {}],
    ['is still deleted there after history sync was off and on', resyncHistory],
  ])('%s', async (_case, prepare) => {
    prepare(laptop)
    await laptop.sync()
    setHistory(laptop, ...times.slice(10))
    const oldest = times.slice(0, 10).map((time) => `desktop-${time}`)
    noteHistoryDeleted(laptop.stateStore, oldest)
    expect(await laptop.sync()).toMatchObject({ pushed: 10, conflicts: 0 })
    await desktop.sync()
    expect(history(desktop)).toEqual(times.slice(10))
    await expectSettled(laptop, desktop)
  })

  it('is cleared in parts, each of which the other devices can read before the server drops it', async () => {
    clearEverywhere(laptop)
    // The device syncs again at once, and then dictates.
    await syncInTurn(laptop, laptop)
    setHistory(laptop, 2000)
    await syncInTurn(laptop, desktop, spare)
    expect(history(desktop)).toEqual([...times.slice(0, 400), 2000])
    letPausePass()
    await syncInTurn(laptop, desktop)
    expect(history(desktop)).toEqual([2000])
    await expectSettled(laptop, desktop)
  })

  it('does not return from a device whose history sync was off meanwhile', async () => {
    clearEverywhere(laptop)
    for (const _part of [1, 2]) {
      await laptop.sync()
      await desktop.sync({ categories: LIST_CATEGORIES })
      letPausePass()
    }
    resyncHistory(desktop)
    await syncInTurn(desktop, laptop)
    expect(history(laptop)).toEqual([])
  })

  it.each([
    ['reaches the server', true],
    ['does not', false],
  ])('is cleared completely after a failure whose last request %s', async (_case, isReceived) => {
    clearEverywhere(laptop)
    const { putRecords } = laptop.api
    const breakOff: SyncApi['putRecords'] = async (items) => {
      if (isReceived) await putRecords(items)
      throw new Error('offline')
    }
    const api = { putRecords: vi.fn(breakOff).mockImplementationOnce(putRecords).mockImplementationOnce(putRecords) }
    await expect(laptop.sync({ api })).rejects.toThrow('offline')
    await syncInTurn(laptop, desktop)
    expect(history(desktop)).toEqual(times.slice(0, 400))
    letPausePass()
    await syncInTurn(laptop, desktop)
    expect(history(desktop)).toEqual([])
  })
})

it('ends when the server repeats a full page', async () => {
  setTerms(laptop, ...Array.from({ length: 500 }, (_, index) => `Term ${index}`))
  await laptop.sync()
  const page = await laptop.api.pullSince(0, 500)
  const pullSince = vi.fn(async () => page)
  await desktop.sync({ api: { pullSince } })
  expect(pullSince.mock.calls.length).toBeLessThan(4)
})

it('merges a device’s own terms in their order, and passes deletions on', async () => {
  setTerms(laptop, 'Kubernetes', 'Postgres')
  setTerms(desktop, 'Own', 'kubernetes')
  await syncInTurn(laptop, desktop, laptop)
  expect([terms(laptop), terms(desktop)]).toEqual([
    ['Kubernetes', 'Postgres', 'Own'],
    ['Own', 'Kubernetes', 'Postgres'],
  ])

  setTerms(desktop)
  setTerms(spare, 'Own')
  await syncInTurn(desktop, laptop)
  expect(terms(laptop)).toEqual([])
  // A deletion made before a device joined does not affect that device's own entries.
  await syncInTurn(spare, laptop)
  expect(terms(laptop)).toEqual(['Own'])
})

it('accepts the other device’s value when that device wrote first', async () => {
  setMail(desktop, 'second')
  const stats = await desktop.sync(
    meanwhile(desktop, 'pullSince', () => {
      setMail(laptop, 'first')
      return laptop.sync()
    }),
  )
  expect(stats).toMatchObject({ pushed: 0, applied: 1, conflicts: 0 })
  expect(desktop.use(getCustomGlossary)).toEqual({ mail: 'first' })
})

it('keeps an edit made after a run that failed halfway', async () => {
  setMail(laptop, 'old')
  setHistory(laptop, ...Array.from({ length: 200 }, (_, index) => index + 1))
  const putRecords = vi.fn().mockImplementationOnce(laptop.api.putRecords).mockRejectedValue(new Error('offline'))
  await expect(laptop.sync({ api: { putRecords } })).rejects.toThrow('offline')
  setMail(laptop, 'new')
  await syncInTurn(laptop, desktop)
  expect(desktop.use(getCustomGlossary)).toEqual({ mail: 'new' })
  expect(history(desktop)).toHaveLength(200)
})

it('recognises its own writes after a lost answer', async () => {
  setMail(laptop, 'old')
  setHistory(laptop, 1, 2)
  await loseAnswer(laptop)
  setMail(laptop, 'new')
  await desktop.sync()
  setHistory(desktop, 2)
  noteHistoryDeleted(desktop.stateStore, ['desktop-1'])
  await syncInTurn(desktop, laptop, desktop)
  for (const device of [laptop, desktop]) {
    expect([device.use(getCustomGlossary), history(device)]).toEqual([{ mail: 'new' }, [2]])
  }
})

it('lets two devices with 50 different facts each keep their own', async () => {
  const facts = (name: string) => Array.from({ length: 50 }, (_, index) => `${name} ${index}`)
  laptop.use(() => saveAskMemories(facts('Laptop')))
  desktop.use(() => saveAskMemories(facts('Desktop')))
  await syncInTurn(laptop, desktop, laptop, desktop)
  expect([laptop.use(getAskMemories), desktop.use(getAskMemories)]).toEqual([facts('Laptop'), facts('Desktop')])
  expect(await query('select from sync_records where user_id = $1 and deleted')).toEqual([])
  await expectSettled(laptop, desktop)
})

it('does not mistake imported commands without aliases for a lost list', async () => {
  laptop.use(() => restoreAllData({ customCommands: { bye: 'Bye' }, customCommandAliases: {} }, getStorageNamespace()))
  await laptop.sync()
  laptop.use(() => saveCustomCommands({}))
  await laptop.sync()
  expect(laptop.use(getCustomCommands)).toEqual({})
})

describe('a lost list', () => {
  beforeEach(async () => {
    fillEveryList(desktop)
    await syncInTurn(desktop, laptop)
  })

  it.each([
    ['smart_glossary', null],
    ['smart_glossary', '{}'],
    ['custom_glossary', '{"cut off'],
    ['custom_commands', '[]'],
    ['custom_command_aliases', null],
    ['ask_memory', 'null'],
  ])('comes back from the server when %s is %j', async (key, text) => {
    desktop.damage(key, text)
    expect(await desktop.sync()).toMatchObject({ pushed: 0 })
    expect(everyList(desktop)).toEqual(everyList(laptop))
  })

  it.each([
    ['an empty page', ['Kubernetes', 'Zürich']],
    ['a page with a new term', ['Kubernetes', 'Zürich', 'New']],
  ])('comes back when it is lost while %s is pulled', async (_page, expected) => {
    setTerms(laptop, ...expected)
    await laptop.sync()
    const stats = await desktop.sync(meanwhile(desktop, 'pullSince', () => desktop.damage('smart_glossary', null)))
    expect(stats.pushed).toBe(0)
    expect(terms(desktop)).toEqual(expected)
  })
})

describe('history', () => {
  it('is deleted elsewhere only on request', async () => {
    setHistory(laptop, 1, 2, 3)
    await syncInTurn(laptop, desktop)
    setHistory(laptop, 3)
    noteHistoryDeleted(laptop.stateStore, ['desktop-2', 'never-sent'])
    await syncInTurn(laptop, desktop, laptop)
    expect([history(laptop), history(desktop)]).toEqual([[3], [1, 3]])

    clearEverywhere(laptop)
    await syncInTurn(laptop, desktop)
    expect(history(desktop)).toEqual([])
  })

  it('stays on the device while it is off, and catches up when it is turned on', async () => {
    setHistory(laptop, 1, 2)
    await syncInTurn(laptop, desktop)
    setHistory(laptop, 2, 3)
    noteHistoryDeleted(laptop.stateStore, ['desktop-1'])
    await laptop.sync()
    setHistory(desktop, 1, 2, 4)
    edit(desktop, 2)
    expect(await desktop.sync({ categories: LIST_CATEGORIES })).toMatchObject({ applied: 0, pushed: 0 })

    resyncHistory(desktop)
    await syncInTurn(desktop, laptop)
    for (const device of [desktop, laptop]) {
      const texts = device.use(getTranscriptionHistory).map(({ text }) => text)
      expect(texts).toEqual(['Edited.', 'Dictation 3', 'Dictation 4'])
    }
  })

  it.each([
    ['whose upload was never confirmed', loseAnswer],
    ['before a resync', (device: SyncTestDevice) => device.sync().then(() => resyncHistory(device))],
  ])('does not bring back a deleted entry %s', async (_case, upload) => {
    setHistory(laptop, 1)
    await upload(laptop)
    await desktop.sync()
    clearEverywhere(laptop)
    await syncInTurn(laptop, laptop, desktop)
    expect([history(laptop), history(desktop)]).toEqual([[], []])
  })

  it.each([
    [
      'edited while history sync was off',
      async () => {
        setHistory(laptop, 1)
        await loseAnswer(laptop)
        edit(laptop, 1)
        setTerms(laptop, 'Kubernetes')
        await laptop.sync({ categories: LIST_CATEGORIES })
      },
      ['Edited.'],
    ],
    [
      'edited and then deleted',
      async () => {
        setHistory(laptop, 1)
        await laptop.sync()
        edit(laptop, 1)
        await loseAnswer(laptop)
        clearEverywhere(laptop)
      },
      [],
    ],
  ])('does not bring back the old text of an entry that was %s after a lost answer', async (_case, change, texts) => {
    await change()
    resyncHistory(laptop)
    await syncInTurn(laptop, desktop)
    for (const device of [laptop, desktop]) {
      expect(device.use(getTranscriptionHistory).map(({ text }) => text)).toEqual(texts)
    }
  })

  it('keeps a deleted entry that a backup brought back before a resync', async () => {
    setHistory(laptop, 1, 2)
    await laptop.sync()
    setHistory(laptop, 2)
    noteHistoryDeleted(laptop.stateStore, ['desktop-1'])
    await syncInTurn(laptop, laptop)
    setHistory(laptop, 1, 2)
    resyncHistory(laptop)
    await syncInTurn(laptop, desktop)
    expect([history(laptop), history(desktop)]).toEqual([
      [1, 2],
      [1, 2],
    ])
  })

  it('postpones a deletion while the stored entries cannot be read', async () => {
    setHistory(laptop, 1, 2)
    await syncInTurn(laptop, desktop)
    setHistory(laptop, 2)
    noteHistoryDeleted(laptop.stateStore, ['desktop-1'])
    await laptop.sync()
    const locked = vi.spyOn(desktop.desktopAPI, 'getTranscriptionHistorySync').mockReturnValue(null)
    await expect(desktop.sync()).rejects.toThrow('cannot be read')
    locked.mockRestore()
    expect(await desktop.sync()).toMatchObject({ pushed: 0 })
    expect(history(desktop)).toEqual([2])
  })

  it('keeps the newest 1,000 entries on the server, and every entry on its own device', async () => {
    const times = Array.from({ length: 1002 }, (_, index) => index + 1)
    setHistory(laptop, ...times.slice(0, -1))
    expect(await laptop.sync()).toMatchObject({ pushed: 1000 })
    setHistory(laptop, ...times)
    await syncInTurn(laptop, desktop)
    expect([history(laptop), history(desktop)]).toEqual([times, times.slice(2)])
    await expectSettled(laptop, desktop)
  })

  it('is pruned from the sync state long after the server dropped it, least recently written first', async () => {
    setTerms(laptop, 'Kubernetes')
    setHistory(laptop, 1, 2)
    await syncInTurn(laptop, desktop)
    const state = loadState(desktop.stateStore)
    for (let index = 0; index < REMEMBERED_HISTORY_RECORDS; index++) {
      state.records[`dropped-${index}`] = { c: 'history', k: `old-${index}`, v: 1, f: 'fingerprint' }
    }
    desktop.stateStore.save(state)
    edit(laptop, 1)
    edit(desktop, 2)
    await syncInTurn(laptop, desktop)

    const known = knownHistoryIds(loadState(desktop.stateStore))
    expect([known.length, known[0], ...known.slice(-2)]).toEqual([
      REMEMBERED_HISTORY_RECORDS,
      'old-2',
      'desktop-1',
      'desktop-2',
    ])
    await expectSettled(desktop)
  })
})

describe('the server', () => {
  it('cannot slip in a changed, swapped, foreign or outdated ciphertext', async () => {
    const [stranger] = await openSyncedDevices(servers)
    setTerms(stranger, 'Foreign')
    setTerms(laptop, 'Changed', 'Swapped', 'Swapped too', 'Foreign', 'Outdated', 'Intact')
    await syncInTurn(laptop, stranger)
    const [foreign] = await stranger.api.pullSince(0, 1)
    const rows = await laptop.api.pullSince(0, 6)
    const changed = rows[0]?.ciphertext?.replace(/(?<="ct":")./, (first) => (first === 'A' ? 'B' : 'A'))
    for (const [index, ciphertext] of [
      changed,
      rows[2]?.ciphertext,
      rows[1]?.ciphertext,
      foreign?.ciphertext,
    ].entries()) {
      await query(
        'update sync_records set ciphertext = $3 where user_id = $1 and seq = $2',
        rows[index]?.seq,
        ciphertext,
      )
    }
    await query('update sync_records set version = 2 where user_id = $1 and seq = $2', rows[4]?.seq)

    expect(await desktop.sync()).toMatchObject({ undecryptable: 5, applied: 1 })
    expect(await laptop.sync()).toMatchObject({ undecryptable: 1, pushed: 0 })
    expect([terms(desktop), terms(laptop).length]).toEqual([['Intact'], 6])
  })

  it('does not let another account read or write any row', async () => {
    setTerms(laptop, 'Private')
    await laptop.sync()
    const readRows = () => query<object>('select * from sync_records join sync_keys using (user_id) where user_id = $1')
    const before = await readRows()
    const [{ client, api }] = await openSyncedDevices(servers)
    const [row] = await laptop.api.pullSince(0, 1)
    const own = { user_id: laptop.userId }

    for (const table of ['sync_keys', 'sync_records']) {
      expect((await client.from(table).select().match(own)).data).toEqual([])
      await client.from(table).delete().match(own)
    }
    await client.from('sync_keys').update({ wrapped_dk: 'mine' }).match(own)
    await client.from('sync_records').update({ ciphertext: 'mine' }).match(own)
    const insert = await client.from('sync_records').insert({ ...row, ...own, record_id: 'f'.repeat(32) })
    expect(insert.error?.code).toBe('42501')
    const key = { ...own, key_version: 1, wrapped_dk: '', kdf_salt: '', kdf_params: {}, consent_version: '' }
    expect((await client.from('sync_keys').upsert(key)).error?.code).toBe('42501')
    const deletion = { ...own, ...row, version: 2, deleted: true } as never
    expect(await api.putRecords([deletion])).toMatchObject([{ status: 'conflict', version: 0 }])
    // Even the owner cannot bypass the version check.
    await laptop.client.from('sync_records').update({ version: 9 }).match(own)
    expect(await readRows()).toEqual(before)
  })

  it('deletes everything along with the account', async () => {
    setTerms(laptop, 'Private')
    await laptop.sync()
    await query('delete from auth.users where id = $1')
    expect(
      await query('select from sync_records where user_id = $1 union all select from sync_keys where user_id = $1'),
    ).toEqual([])
  })

  it('refuses a push after sync was turned off elsewhere', async () => {
    setTerms(laptop, 'Late')
    const run = laptop.sync(meanwhile(laptop, 'pullSince', desktop.api.deleteAll))
    await expect(run).rejects.toMatchObject({ code: 'NOT_ENABLED' })
  })
})
