import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { inject, test } from 'vitest'
import { repository } from '../scripts/install.mjs'
import { startServers } from '../servers/start'
import { type Desk, openDesk } from './desk'
import { startVudedir } from './desk/vudedir'

/** A test that gets what it names: a desk of its own, the servers behind the application, the running application. */
export const journey = test
  .extend('desk', async ({ task }, { onCleanup }) => {
    const desk = await openDesk()
    onCleanup(async () => {
      try {
        keepEvidence(desk, task.name, task.result?.state === 'fail')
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

/** What helps to understand a failure: the screen and the logs as they are at its end. */
function keepEvidence(desk: Desk, title: string, hasFailed: boolean) {
  const folder = join(repository, 'journeys/failed', title.replace(/[^\w-]+/g, '-'))
  rmSync(folder, { recursive: true, force: true })
  if (!hasFailed) return
  mkdirSync(folder, { recursive: true })
  desk.savePicture(join(folder, 'screen.png'))
  for (const log of desk.logs.filter(existsSync)) copyFileSync(log, join(folder, basename(log)))
  console.error(`Its screen and logs: ${folder}`)
}
