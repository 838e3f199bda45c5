/** What all page tests of a worker share, because it is slow to start: the servers and the browser. */
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { PAGES } from '../../../scripts/localServices'
import { type Servers, startServers } from '../../../servers/start'
import { bundleBridge } from './bridge'

/** Full Chromium builds a browser window for every test, whose address bar alone costs more than the page under test. */
const HEADLESS_SHELL = '/usr/bin/chromium-headless-shell'

export type Stage = Awaited<ReturnType<typeof startStage>>

export async function startStage(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const args = [
    `--host-resolver-rules=MAP ${PAGES} 127.0.0.1:${new URL(servers.addresses.pages).port}`,
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--autoplay-policy=no-user-gesture-required',
  ]
  const [browser, bridge, tables] = await Promise.all([
    chromium.launch({ executablePath: HEADLESS_SHELL, args }),
    bundleBridge(built),
    emptyTables(servers),
  ])

  return {
    servers,
    browser,
    bridge,
    /** Resets the servers to their initial state. */
    async reset() {
      servers.steering.forget()
      servers.automation.feedback.length = 0
      servers.automation.setVersionPolicy({})
      await servers.backend.database.exec(`truncate ${tables.join(', ')} cascade`)
    },
    async stop() {
      await browser.close()
      await servers.stop()
    },
  }
}

/** Rows created by migrations are kept. */
async function emptyTables({ backend: { database } }: Servers): Promise<string[]> {
  const { rows } = await database.query<{ name: string }>(
    "select format('%I.%I', schemaname, tablename) as name from pg_tables where schemaname in ('public', 'auth')",
  )
  const empty: string[] = []
  for (const { name } of rows) {
    if ((await database.query(`select from ${name} limit 1`)).rows.length === 0) empty.push(name)
  }
  return empty
}
