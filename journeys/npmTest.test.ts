import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { expect } from 'vitest'
import { repository } from '../scripts/install.mjs'
import { commandLineOf, programsAtHome } from './desk/programs'
import { journey } from './journey'

journey('a signal to npm test also ends its workers and everything that they started', async ({ desk }) => {
  const programsBefore = desk.countPrograms()
  const hasBrowser = () => programsAtHome(desk.home).some((id) => commandLineOf(id).includes('--user-data-dir'))
  const command = spawn('npm', ['test', 'secondStart'], {
    cwd: repository,
    env: { ...desk.environment, TMPDIR: join(desk.home, 'run') },
    stdio: 'ignore',
  })
  await expect.poll(hasBrowser, { timeout: 120_000 }).toBe(true)

  command.kill()
  await expect.poll(desk.countPrograms).toBe(programsBefore)
})
