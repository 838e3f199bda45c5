/*
 * Defines the test function that the journeys share. A fixture starts only when a test or another
 * fixture asks for it, so a test can take just the desk and the servers and start the application
 * itself.
 */
import { join } from 'node:path'
import { inject, test } from 'vitest'
import { startServers } from '../servers/start'
import { openDesk } from './desk'
import { explainFailure, keepEvidence } from './desk/evidence'
import { startVudedir } from './desk/vudedir'

/** An end-to-end test, with fixtures for an isolated desktop, the local servers and the running application. */
export const journey = test
  .extend('desk', async ({ task }, { onCleanup }) => {
    const desk = await openDesk()
    onCleanup(async () => {
      try {
        // Evidence is gathered while the desk is still open, and the finally block closes the desk
        // even if that throws.
        keepEvidence(desk, task.name, task.result?.state === 'fail')
        await explainFailure(desk, task)
      } finally {
        await desk.close()
      }
    })
    return desk
  })
  .extend('servers', async ({ task: _ }, { onCleanup }) => {
    const servers = await startServers({ pagesFolder: join(inject('built'), 'app/build/pages') })
    onCleanup(() => servers.stop())
    return servers
  })
  .extend('vudedir', ({ desk, servers }) => startVudedir(desk, servers, inject('built')))
