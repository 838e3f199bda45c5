/*
 * Starts a nested npm test, waits until a browser runs under the desk's home folder, and then ends
 * the command to see whether its programs and temporary folders disappear.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import { repository } from '../scripts/install.mjs'
import { commandLineOf, programsAtHome } from './desk/programs'
import { journey } from './journey'

journey('a signal to npm test also ends all that it started and removes its files', async ({ desk }) => {
  const temporary = join(desk.home, 'tmp')
  mkdirSync(temporary)
  const programsBefore = desk.countPrograms()
  const hasBrowser = () => programsAtHome(desk.home).some((id) => commandLineOf(id).includes('--user-data-dir'))
  const command = spawn('npm', ['test', 'secondStart'], {
    cwd: repository,
    env: { ...desk.environment, TMPDIR: temporary },
    stdio: 'ignore',
  })
  // Signalling earlier could pass without proving anything, as there might be no browser to end
  // yet.
  await expect.poll(hasBrowser, { timeout: 120_000 }).toBe(true)

  // This sends SIGTERM to the npm process alone, not to a process group.
  command.kill()
  await expect.poll(desk.countPrograms).toBe(programsBefore)
  // Vitest and tsx leave their caches there.
  expect(readdirSync(temporary).filter((name) => /^(desk|playwright|public-files)/.test(name))).toEqual([])
})
