/*
 * Runs `install` in a separate Node process, inside a temporary project whose one dependency
 * cannot be fetched. The whole of stderr is compared, so a stack trace or any of npm's own output
 * would fail the test too.
 */
import { spawnSync } from 'node:child_process'
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'

it('says in one sentence why the packages cannot be installed', () => {
  const folder = mkdtempSync(join(tmpdir(), 'install-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  cpSync(join(import.meta.dirname, 'install.mjs'), join(folder, 'scripts/install.mjs'))
  writeFileSync(join(folder, 'package.json'), '{ "dependencies": { "something": "1.0.0" } }')

  const script = "import('./scripts/install.mjs').then(({ install }) => install('start'))"
  // npm reads `npm_config_` variables as settings. The address refuses connections, the cache
  // starts out without packages, and no retries means the failure comes at once.
  const nobody = { npm_config_registry: 'http://127.0.0.1:9', npm_config_cache: folder, npm_config_fetch_retries: '0' }
  const { status, stderr } = spawnSync(process.execPath, ['-e', script], {
    cwd: folder,
    env: { ...process.env, ...nobody },
    encoding: 'utf8',
  })
  expect(stderr).toBe(
    'The packages could not be installed: the package registry cannot be reached (connect ECONNREFUSED 127.0.0.1:9). Check your connection and try again.\n',
  )
  expect(status).toBe(1)
})
