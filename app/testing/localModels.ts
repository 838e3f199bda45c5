/** For tests of Local mode's main process: a data folder of the test's own, the tiny models, and the real workers. */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { onTestFinished } from 'vitest'
import { publishTinyModels, type TinyModelOptions } from '../../servers/models/mirror'
import { carryOut, createSteering } from '../../servers/steering'
import { utilityProcess as realUtilityProcess } from '../../shell/system/utilityProcess'
import { setCatalogOverride } from '../src/main/modelDownload/catalogOverride'
import { app, utilityProcess } from './electron'

const WORKER_SOURCES: Record<string, string> = {
  'localAsrWorker.js': '../src/main/localAsr/localAsrWorker.ts',
  'localLlmWorker.js': '../src/main/localLlm/localLlmWorker.ts',
  'unpackWorker.js': '../src/main/localAsr/unpackWorker.ts',
  'startupTaskWorker.js': '../src/main/autoLaunch/startupTaskWorker.ts',
}

/** Named like a user, because Windows' programs can fail on such letters. Removed when the test ends. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'Łukasz Jörg '))
  // Windows cannot remove a file that a stopped worker has not closed yet.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 10 }))
  return folder
}

/** The tiny models in the catalog and on a mirror that can be steered. None is installed yet. */
export async function offerTinyModels({
  userData = temporaryFolder(),
  ...options
}: TinyModelOptions & { userData?: string } = {}) {
  const files = temporaryFolder()
  const steering = createSteering()
  const rewriteRequestPath = (address: string) => address.replace('/storage/v1/object/public', '')
  const serve = getRequestListener(new Hono().use(serveStatic({ root: files, rewriteRequestPath })).fetch)
  const server = createServer(async (request, response) => {
    if (!(await carryOut(steering.take(request), request, response))) await serve(request, response)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  onTestFinished(() => void server.close().closeAllConnections())

  const models = publishTinyModels(files, `http://127.0.0.1:${(server.address() as AddressInfo).port}`, options)
  setCatalogOverride(models.catalog)
  app.getPath.mockReturnValue(userData)
  return { ...models, userData, steering, install: (id: string) => models.install(userData, id) }
}

/** Runs the workers from source. Returns the processes in the order they were started. */
export function runRealWorkers(): Electron.UtilityProcess[] {
  const started: Electron.UtilityProcess[] = []
  utilityProcess.fork.mockImplementation((script, args, options) => {
    const source = path.join(import.meta.dirname, WORKER_SOURCES[path.basename(script)] ?? '')
    const worker = realUtilityProcess.fork(source, args, { ...options, execArgv: ['--import', 'tsx'] })
    started.push(worker)
    return worker
  })
  return started
}

/** A real file system of this size, mounted only for a helper process so that no privileges are needed. Linux only. */
export async function smallDisk(kibibytes: number): Promise<string> {
  const folder = temporaryFolder()
  const mount = `mount -t tmpfs -o size=${kibibytes}k small "$0" && echo mounted && exec cat`
  const holder = spawn('unshare', ['--mount', '--map-root-user', 'sh', '-c', mount, folder])
  onTestFinished(() => void holder.stdin.end())
  await once(holder.stdout, 'data')
  return `/proc/${holder.pid}/root${folder}`
}
