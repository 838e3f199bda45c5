/*
 * Starts all servers on a free port and tests what they share: health checks, page files, the
 * origin rule, steering and shutdown. Most tests use one instance with a temporary pages folder,
 * and instructions are cleared after each. The shutdown test starts its own, because it stops the
 * servers in mid-request.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, describe, expect, it, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { type Servers, startServers } from './start'

const pagesFolder = mkdtempSync(join(tmpdir(), 'vudedir-pages-'))
let servers: Servers

beforeAll(async () => {
  writeFileSync(join(pagesFolder, 'index.html'), '<title>Main window</title>')
  writeFileSync(join(pagesFolder, 'worklet.js'), '')
  // Steerable adds the HTTP route that the test of another process needs.
  servers = await startServers({ pagesFolder, steerable: true })
})
afterAll(async () => {
  await servers.stop()
  rmSync(pagesFolder, { recursive: true })
})
afterEach(() => servers.steering.forget())

const health = () => fetch(`${servers.addresses.cloud}/health`)

test.each(['backend', 'cloud', 'speech'] as const)('%s passes its health check', async (service) => {
  // The speech address is for sockets, but its health check is plain HTTP on the same port.
  const answer = await fetch(`${servers.addresses[service].replace('ws:', 'http:')}/health`)
  expect(await answer.json()).toMatchObject({ ok: true })
})

// The empty name stands for the folder itself, which serves index.html.
test.each([
  ['', 200, 'text/html; charset=utf-8'],
  ['worklet.js', 200, 'text/javascript; charset=utf-8'],
  ['../start.ts', 404, 'text/plain; charset=UTF-8'],
  ['%2e%2e/start.ts', 404, 'text/plain; charset=UTF-8'],
])('the page file "%s" gets %i and %s', async (file, status, type) => {
  const answer = await fetch(servers.addresses.pages + file)
  expect([answer.status, answer.headers.get('content-type')]).toEqual([status, type])
  if (status === 200) expect(answer.headers.get('cache-control')).toBe('no-store')
})

// One origin merely begins with a served one, so a check that compares prefixes would fail here.
test.each([
  ['http://localhost:3000', true],
  ['file://', true],
  ['https://example.com', false],
  ['http://localhost:3000.example.com', false],
  ['http://localhost:8080', false],
  ['null', false],
])('a page of %s is served: %s', async (origin, isServed) => {
  const answer = await fetch(`${servers.addresses.cloud}/health`, { headers: { origin } })
  expect(answer.status).toBe(isServed ? 200 : 403)

  // Upgrades bypass the request handler and have their own origin check, so both are tested.
  const socket = new WebSocket(servers.addresses.speech, { origin })
  // A refused upgrade emits an error, which rejects the wait and becomes false.
  const opened = await once(socket, 'open').then(Boolean, () => false)
  socket.terminate()
  expect(opened).toBe(isServed)
})

describe('a test can tell a service', () => {
  it('to return a given response a given number of times', async () => {
    servers.steering.tell({ path: '/cloud', times: 1, answer: { status: 503, body: { error: 'busy' } } })
    // The awaits run in order, so the first request uses up the single instruction and the second
    // gets the normal answer.
    const [first, second] = [await health(), await health()]
    expect([first.status, await first.json(), second.status]).toEqual([503, { error: 'busy' }, 200])
  })

  it('to refuse connections until told otherwise', async () => {
    // Without a count the refusal lasts until the returned function withdraws it.
    const takeBack = servers.steering.tell({ path: '/cloud', refuse: true })
    await expect(health()).rejects.toThrow('fetch failed')
    takeBack()
    expect((await health()).status).toBe(200)
  })

  it('to respond late', async () => {
    servers.steering.tell({ path: '/cloud', delay: 200 })
    const start = performance.now()
    expect((await health()).status).toBe(200)
    expect(performance.now() - start).toBeGreaterThan(190)
  })

  it('the same from another process', async () => {
    // The pages address already ends in a slash.
    const steering = `${servers.addresses.pages}steering`
    await fetch(steering, { method: 'POST', body: JSON.stringify({ path: '/cloud', answer: { status: 418 } }) })
    expect((await health()).status).toBe(418)
    await fetch(steering, { method: 'DELETE' })
    expect((await health()).status).toBe(200)
  })
})

// The stop begins while the health check is inside its query. The connection is cut, but the
// handler goes on, and the database must stay open until it is done.
test('a request that is being handled at the stop can still use the database', async () => {
  const stopping = await startServers()
  const { database } = stopping.backend
  // Keeps the real query, bound to its database, for the replacement to call.
  const query = database.query.bind(database)
  let stopped: Promise<void> | undefined
  const slowQuery = vi.spyOn(database, 'query').mockImplementationOnce(async (sql) => {
    // Resolves in a later turn of the event loop, so the stop starts with the request in progress.
    await new Promise(setImmediate)
    stopped = stopping.stop()
    // Gives the stop a turn to close the connections before the query runs.
    await new Promise(setImmediate)
    return query(sql)
  })
  // The client loses its connection, although the handler still finishes.
  await expect(fetch(`${stopping.addresses.backend}/health`)).rejects.toThrow()
  await stopped
  // The first recorded result is the promise of the slow query. It must yield a row even though
  // the stop is complete.
  await expect(slowQuery.mock.results[0]?.value).resolves.toMatchObject({ rows: [{}] })
})
