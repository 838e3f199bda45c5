import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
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
  expect(names.filter((name) => statSync(join(folder, name)).mode & 0o077)).toEqual([])
})

it('reports a damaged database and leaves its files untouched', async () => {
  writeFileSync(join(folder, 'global/pg_control'), 'junk')
  await expect(openDatabase(folder)).rejects.toThrow(`The local database in ${folder} is damaged`)
  expect(readdirSync(folder)).toContain('PG_VERSION')
})

it('closes only our own tables in an existing project, and none of them to its servers', async () => {
  const database = await openDatabase()
  // Older projects grant everything to everybody.
  await database.exec(`
    create table their_first (id int);
    grant all on all tables in schema public to anon, authenticated, service_role;
    alter default privileges in schema public grant all on tables to anon, authenticated, service_role`)
  await database.exec(readFileSync(new URL('./migrations/20261227090000_grants.sql', import.meta.url), 'utf8'))
  await database.exec('create table their_second (id int)')
  const { rows } = await database.query(`
    select rolname as role, array_agg(name order by name) as open
    from pg_roles, unnest(array['profiles', 'their_first', 'their_second']) as name
    where rolname in ('anon', 'authenticated', 'service_role') and has_table_privilege(rolname, name, 'truncate')
    group by rolname order by rolname`)
  await database.close()
  expect(rows).toEqual([
    { role: 'anon', open: ['their_first', 'their_second'] },
    { role: 'authenticated', open: ['their_first', 'their_second'] },
    { role: 'service_role', open: ['profiles', 'their_first', 'their_second'] },
  ])
})
