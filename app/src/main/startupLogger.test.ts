/*
 * Checks at what size the start-up log rotates, which older files survive and where its folder
 * lies on each system. The rotation tests rename real files in a temporary folder of their own,
 * while the folder test passes platform, environment and home in, so its result does not depend on
 * the machine's settings.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { rotateStartupLogIfNeeded, startupLogFolder } from './startupLogger'

describe('start-up log rotation', () => {
  let folder: string
  let log: string
  beforeEach(() => {
    folder = mkdtempSync(path.join(os.tmpdir(), 'startup-log-'))
    log = path.join(folder, 'startup.log')
  })
  afterEach(() => rmSync(folder, { recursive: true }))

  // Growing a file with `truncateSync` pads it with zero bytes, which are dropped here so that the
  // text can be compared.
  const contents = () =>
    Object.fromEntries(
      readdirSync(folder).map((name) => [name, readFileSync(path.join(folder, name), 'utf8').replaceAll('\0', '')]),
    )

  it('begins at 5 MiB', () => {
    writeFileSync(log, 'now')
    truncateSync(log, 5_242_879)
    expect(rotateStartupLogIfNeeded(log)).toBe(false)
    truncateSync(log, 5_242_880)
    expect(rotateStartupLogIfNeeded(log)).toBe(true)
    expect(contents()).toEqual({ 'startup.log.1': 'now' })
  })

  it('keeps three older files and skips missing ones', () => {
    for (const name of ['startup.log', 'startup.log.1', 'startup.log.2', 'startup.log.3']) {
      writeFileSync(path.join(folder, name), name)
    }
    rotateStartupLogIfNeeded(log, 1)
    expect(contents()).toEqual({
      'startup.log.1': 'startup.log',
      'startup.log.2': 'startup.log.1',
      'startup.log.3': 'startup.log.2',
    })
    // With ".1" gone, ".2" still moves to ".3" and the log to ".1", so a gap stays at ".2".
    rmSync(`${log}.1`)
    writeFileSync(log, 'new')
    rotateStartupLogIfNeeded(log, 1)
    expect(contents()).toEqual({ 'startup.log.1': 'new', 'startup.log.3': 'startup.log.1' })
  })
})

// A full name such as `Vudedir_1.0_x64__x1` is reduced to its first and last fields, `Vudedir_x1`;
// without an underscore it does not count as a package.
it.each([
  ['a Store package', 'win32', { PACKAGE_FAMILY_NAME: 'Vudedir_x1' }, 'local/Packages/Vudedir_x1/LocalCache/Vudedir'],
  [
    'one with its full name only',
    'win32',
    { PACKAGE_FULL_NAME: 'Vudedir_1.0_x64__x1' },
    'local/Packages/Vudedir_x1/LocalCache/Vudedir',
  ],
  ['Windows', 'win32', { PACKAGE_FULL_NAME: 'Vudedir' }, 'local/Vudedir/Logs'],
  ['macOS', 'darwin', {}, 'home/Library/Logs/Vudedir'],
  ['another system', 'linux', {}, 'home/.config/vudedir/logs'],
] as const)('the start-up log of %s has its own folder', (_name, platform, env, folder) => {
  expect(startupLogFolder(platform, { LOCALAPPDATA: 'local', ...env }, 'home')).toBe(path.normalize(folder))
})
