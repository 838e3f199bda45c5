/*
 * Checks how long fetched release notes are reused, by moving the clock and counting the calls of
 * `fetch`. Each test starts with an empty table, publishes its own rows and loads the module
 * afresh. The module keeps its caches in variables, so a second import leaves only what is in the
 * window storage.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openTestDevice, startTestBackend, type TestBackend } from '../../../testing/testBackend'

const HOUR = 3_600_000

let servers: TestBackend
let requests: () => number

/** Simulates a restart: the window storage is kept, memory is not. */
function loadChangelog() {
  vi.resetModules()
  return import('./changelog')
}

const publish = (version: string, isPublished = true) =>
  servers.backend.database.query(
    "insert into changelog_entries (release_version, title, date, is_published) values ($1, $1, '2026-01-05', $2)",
    [version, isPublished],
  )
const titles = (entries: { title: string }[] | null) => entries?.map(({ title }) => title)
const pass = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds)

beforeAll(async () => {
  servers = await startTestBackend()
})
afterAll(() => servers.stop())

beforeEach(async () => {
  await servers.backend.database.exec('truncate changelog_entries')
  openTestDevice(servers)
  // Only `Date` is faked. The delay after a failure runs on `performance.now`, so `pass` ages a
  // cache without ending that delay.
  vi.useFakeTimers({ toFake: ['Date'] })
  const fetched = vi.spyOn(globalThis, 'fetch')
  requests = () => fetched.mock.calls.length
})

afterEach(() => {
  servers.steering.forget()
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it('fetches once without a sign-in, and again only after six hours', async () => {
  await Promise.all([publish('1.0.0'), publish('v1.1.0'), publish('1.0.5', false)])
  const { fetchChangelog } = await loadChangelog()
  const answers = await Promise.all([fetchChangelog('1.1.0'), fetchChangelog('v1.1.0')])
  // Both spellings become 1.1.0 and share one request, which is why the count below is still 1.
  expect(answers.map(titles)).toEqual(Array(2).fill(['v1.1.0', '1.0.0']))

  const restarted = await loadChangelog()
  expect(restarted.getCachedChangelog('1.2.0')).toBeNull()
  pass(5 * HOUR)
  await restarted.fetchChangelog('1.1.0')
  expect(requests()).toBe(1)
  pass(HOUR)
  await restarted.fetchChangelog('1.1.0')
  // The cache is now exactly six hours old, and it counts as fresh only while it is younger than
  // that.
  expect(requests()).toBe(2)
})

it('finds notes that are published a minute after the update', async () => {
  await publish('1.0.0')
  const { fetchChangelog } = await loadChangelog()
  expect(await fetchChangelog('1.1.0', { exact: true })).toEqual([])
  await publish('v1.1.0')
  pass(60_000)
  expect(titles(await fetchChangelog('1.1.0', { exact: true }))).toEqual(['v1.1.0'])
})

it('fails only without a cache, and then waits a minute before retrying', async () => {
  await publish('1.0.0')
  const { fetchChangelog } = await loadChangelog()
  const fail = () => servers.steering.tell({ path: '/backend', answer: { status: 500, body: { message: 'Down' } } })
  const recover = fail()
  await expect(fetchChangelog('1.0.0')).rejects.toMatchObject({ message: 'Down' })
  recover()
  await fetchChangelog('1.0.0')

  fail()
  pass(7 * HOUR)
  for (const _ of [1, 2]) expect(titles(await fetchChangelog('1.0.0'))).toEqual(['1.0.0'])
  // One failure, one success and one failed refresh make three. The second round of the loop falls
  // within the minute after that failure and sends nothing.
  expect(requests()).toBe(3)
})

it('ignores a cache dated in the future', async () => {
  const { fetchChangelog, getCachedChangelog } = await loadChangelog()
  await fetchChangelog('1.0.0')
  pass(-1)
  expect(getCachedChangelog('1.0.0')).toBeNull()
})
