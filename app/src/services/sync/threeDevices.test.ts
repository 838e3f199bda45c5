/** Three devices edit at random and sync over a bad network. A seed always gives the same course of events. */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { type Servers, startServers } from '../../../../servers/start'
import { openSyncedDevices, type SyncTestDevice, syncInTurn } from '../../../testing/syncDevices'
import { SYNC_CATEGORIES, type SyncCategory, type SyncPayload } from '../../shared/sync/syncPayloads'
import { liveRecords, loadState, noteHistoryDeleted } from './syncState'

const EDITS = 1000
const MOST_FACTS = 49

let servers: Servers
beforeAll(async () => {
  servers = await startServers()
})
afterAll(() => servers.stop())

/**
 * Its own class lets `sync` swallow the planned failures and pass on real ones.
 */
class Mishap extends Error {}

/**
 * Each draw depends on the one before, so an added or removed draw changes the rest of the course.
 * The state stays within 32 unsigned bits, which keeps `next` below 1 and `pick` inside its list.
 * Seed 1 first gives 1015568748, about 0.236: `chance(0.45)` holds, `chance(0.2)` does not, and
 * `pick` takes the first of three.
 */
function createDice(seed: number) {
  let state = seed
  const next = () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
  return {
    chance: (probability: number) => next() < probability,
    pick: <Item>(items: readonly Item[]) => items[Math.floor(next() * items.length)] as Item,
  }
}

/** Terms and facts can only change their case. */
function payloadOf(category: SyncCategory, key: string, edit: number): SyncPayload {
  // For `entry 12`, edit 13 keeps the spelling and edit 14 gives `ENTRY 12`.
  const spelling = edit % 2 ? key : key.toUpperCase()
  const text = `Text ${edit}`
  // The digits of the key, so the creation time stays fixed while `updatedAt` grows: `entry 12` at
  // edit 14 has 12 and 26.
  const createdAt = Number(key.replace(/\D/g, ''))
  return {
    glossary: { term: spelling },
    replacement: { trigger: key, replacement: text },
    voice_command: { trigger: key, replacement: text, aliases: edit % 3 ? [`alias ${edit}`] : [] },
    ask_memory: { fact: spelling },
    history: { id: key, text, createdAt, updatedAt: createdAt + edit, origin: 'desktop' },
  }[category]
}

/** What users did to one entry, on whichever device. */
interface Fate {
  category: SyncCategory
  key: string
  written: SyncPayload[]
  /**
   * A later write does not reset this, so an entry once deleted may end up either present or gone.
   */
  isDeleted: boolean
  /** Every device knew its only value when it was deleted, so nothing may bring it back. */
  mustBeGone: boolean
}

/**
 * Everything is awaited in turn, yet runs overlap: a request may start an edit or another device's
 * run before it returns.
 */
async function play(seed: number) {
  const { chance, pick } = createDice(seed)
  const devices = await openSyncedDevices(servers)
  const fates = new Map<string, Fate>()
  const offline = new Set<SyncTestDevice>()
  /** Running devices, with the history deletions that wait for the end of their run. */
  const running = new Map<SyncTestDevice, string[]>()
  const seen = { edits: 0, lostAnswers: 0, restarts: 0, offlineRuns: 0, conflicts: 0 }

  function write(device: SyncTestDevice, fate: Fate) {
    const payload = payloadOf(fate.category, fate.key, seen.edits)
    device.local.apply(fate.category, [payload], [])
    fate.written.push(payload)
    // A write after the deletion may rightly bring the entry back.
    fate.mustBeGone = false
  }

  function remove(device: SyncTestDevice, fate: Fate) {
    const { category, key } = fate
    const knows = ({ stateStore }: SyncTestDevice) =>
      liveRecords(loadState(stateStore), category).some((record) => record.key === key)
    // A second value, a run under way or a device without the live record could each bring the
    // entry back, so none may exist at this moment.
    fate.mustBeGone ||= fate.written.length === 1 && !running.size && devices.every(knows)
    fate.isDeleted = true
    device.local.apply(category, [], [key])
    if (category !== 'history') return
    // A run may save its own state later and overwrite a deletion noted now, so it waits in the
    // list.
    if (running.has(device)) running.get(device)?.push(key)
    else noteHistoryDeleted(device.stateStore, [key])
  }

  function edit() {
    seen.edits++
    const device = pick(devices)
    const category = pick(SYNC_CATEGORIES)
    const all = [...fates.values()].filter((fate) => fate.category === category)
    const here = device.local.read(category)
    // Deletions pick from these, but writes pick from all, so a device may also write an entry
    // that it lacks.
    const held = all.filter(({ key }) => here.has(key))
    // Counts deleted facts too, since fates are never removed.
    const hasRoom = category !== 'ask_memory' || all.length < MOST_FACTS
    if (!all.length || (hasRoom && chance(0.45))) {
      const key = `entry ${seen.edits}`
      const fate = { category, key, written: [], isDeleted: false, mustBeGone: false }
      fates.set(key, fate)
      write(device, fate)
    } else if (held.length && chance(0.35)) remove(device, pick(held))
    // Among the newest few, so that the devices' edits conflict.
    else write(device, pick(all.slice(-3)))
  }

  /** Users go on editing, and other devices sync, while a request is on its way. */
  async function overBadNetwork<Answer>(device: SyncTestDevice, request: () => Promise<Answer>): Promise<Answer> {
    if (offline.has(device)) {
      seen.offlineRuns++
      throw new Mishap()
    }
    // The server has acted by now, so a mishap further down loses only the answer.
    const answer = await request()
    if (chance(0.3)) edit()
    if (chance(0.2)) await sync(pick(devices))
    if (!chance(0.1)) return answer
    seen.lostAnswers++
    throw new Mishap()
  }

  async function sync(device: SyncTestDevice) {
    // Also bounds the nesting: a running device is skipped, so runs go no deeper than there are
    // devices.
    if (running.has(device)) return
    const deletions: string[] = []
    running.set(device, deletions)
    const { api, stateStore } = device
    await device
      .sync({
        api: {
          fetchKeyRow: () => overBadNetwork(device, api.fetchKeyRow),
          pullSince: (...page) => overBadNetwork(device, () => api.pullSince(...page)),
          putRecords: (items) =>
            overBadNetwork(device, async () => {
              const results = await api.putRecords(items)
              seen.conflicts += results.filter(({ status }) => status === 'conflict').length
              return results
            }),
        },
        stateStore: {
          load: stateStore.load,
          // The application exits at the worst moment: the data has changed, but the sync state is not saved yet.
          save(state) {
            if (!chance(0.06)) return stateStore.save(state)
            seen.restarts++
            throw new Mishap()
          },
        },
      })
      .catch((error) => {
        if (!(error instanceof Mishap)) throw error
      })
    // No await separates this from the next line, so no deletion can fall between the list and the
    // state.
    running.delete(device)
    noteHistoryDeleted(stateStore, deletions)
  }

  while (seen.edits < EDITS) {
    edit()
    if (chance(0.25)) await sync(pick(devices))
    if (chance(0.02)) offline.add(pick(devices))
    if (chance(0.08)) offline.delete(pick(devices))
  }
  return { devices, fates: [...fates.values()], seen }
}

/**
 * Keys are unique across categories, as each holds the number of its edit, so one object can take
 * them all.
 */
const entriesOf = (device: SyncTestDevice) =>
  Object.fromEntries(SYNC_CATEGORIES.flatMap((category) => [...device.local.read(category)]))

it.each([1, 2026])(
  'ends with the same entries everywhere, and loses none (seed %i)',
  { timeout: 240_000 },
  async (seed) => {
    const { devices, fates, seen } = await play(seed)
    // A course without one of these events would leave that case untested.
    for (const [event, count] of Object.entries(seen)) expect(count, event).toBeGreaterThan(0)

    // Twice, because in the first round the first device syncs before the others have sent their
    // changes. These runs bypass the bad network.
    await syncInTurn(...devices, ...devices)
    const entries = entriesOf(devices[0])
    for (const device of devices) expect(entriesOf(device)).toEqual(entries)

    expect(fates.filter(({ key, isDeleted }) => !isDeleted && !entries[key])).toEqual([])
    const goneForGood = fates.filter(({ mustBeGone }) => mustBeGone)
    // Keeps the next check from passing on an empty or tiny list.
    expect(goneForGood.length).toBeGreaterThan(20)
    expect(goneForGood.filter(({ key }) => entries[key])).toEqual([])
    // The surviving value must be one that was written as a whole, not a mix of two edits.
    for (const { key, written } of fates) if (entries[key]) expect(written).toContainEqual(entries[key])

    const putRecords = vi.fn()
    // Once all agree, another run must change and send nothing, or devices would keep passing the
    // same records around.
    for (const device of devices) expect(await device.sync({ api: { putRecords } })).toMatchObject({ applied: 0 })
    expect(putRecords).not.toHaveBeenCalled()
  },
)
