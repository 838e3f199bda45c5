/*
 * Checks that a database folder on disk is closed to other users and that damage to it is
 * reported. Both tests share one folder, which is filled before them and removed afterwards. Their
 * order matters: the second one overwrites a control file, so no test that needs a working
 * database can follow it.
 */
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openDatabase } from './database'

const folder = mkdtempSync(join(tmpdir(), 'vudedir-data-'))
beforeAll(async () => (await openDatabase(folder)).close())
afterAll(() => {
  try {
    rmSync(folder, { recursive: true })
  } catch (error) {
    // The damaged database keeps a file open until this process ends, which can prevent the removal on Windows.
    if (process.platform !== 'win32') throw error
  }
})

it.skipIf(process.platform === 'win32')('makes its files inaccessible to other users', () => {
  const names = ['.', ...readdirSync(folder, { recursive: true, encoding: 'utf8' })]
  // The mask keeps the permission bits of group and others: 0o600 gives 0 and is filtered out,
  // while 0o644 gives 0o044, so the failure would list that name.
  expect(names.filter((name) => statSync(join(folder, name)).mode & 0o077)).toEqual([])
})

it('reports a damaged database and leaves its files untouched', async () => {
  writeFileSync(join(folder, 'global/pg_control'), 'junk')
  await expect(openDatabase(folder)).rejects.toThrow(`The local database in ${folder} is damaged`)
  expect(readdirSync(folder)).toContain('PG_VERSION')
})
