import { existsSync } from 'node:fs'
import { chmod, mkdir, readdir, readFile, rename, rm, statfs, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { PGlite, type Transaction } from '@electric-sql/pglite'

// `platform` recreates what Supabase provides; `migrations` holds our own schema.
const scriptFolders = [new URL('./platform/', import.meta.url), new URL('./migrations/', import.meta.url)]
const cache = new URL('../../node_modules/.cache/vudedir/', import.meta.url)

export type Database = PGlite
export type Queries = Pick<Database, 'query'>

/** Postgres writes its log in files of 16 MB. */
const neededBytes = 32 * 2 ** 20

/** Its message tells the user in one sentence what is wrong and where. */
export class UnusableDatabase extends Error {}

/** An in-process Postgres with all migrations applied. Runs in memory if no folder is given. */
export async function openDatabase(folder?: string): Promise<Database> {
  const database = folder ? await openFolder(folder) : await PGlite.create({ loadDataDir: await emptyCluster() })
  await migrate(database)
  return database
}

async function openFolder(folder: string) {
  const isNew = !existsSync(folder) || (await readdir(folder)).length === 0
  const loadDataDir = existsSync(join(folder, 'PG_VERSION')) ? undefined : await emptyCluster()
  await mkdir(folder, { recursive: true })
  try {
    const database = await PGlite.create({ dataDir: folder, loadDataDir })
    await keepToOwner(folder)
    return database
  } catch (cause) {
    // PGlite's errors do not say what went wrong.
    const { bavail, bsize } = await statfs(folder)
    // A partly created database would be reported as damaged on the next start.
    if (isNew) await rm(folder, { recursive: true, force: true })
    if (bavail * bsize < neededBytes) {
      throw new UnusableDatabase(`The disk that holds ${dirname(folder)} is full: free some space and try again.`, {
        cause,
      })
    }
    if (isNew) throw cause
    throw new UnusableDatabase(
      `The local database in ${folder} is damaged: move that folder away to start with an empty one.`,
      { cause },
    )
  }
}

/** The database holds the session signing key, and PGlite creates its files world-writable. */
async function keepToOwner(folder: string) {
  await chmod(folder, 0o700)
  for (const entry of await readdir(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name)
    await (entry.isDirectory() ? keepToOwner(path) : chmod(path, 0o600))
  }
}

/** Runs queries with the caller's privileges, so that row-level security applies. */
export function asCaller<T>(
  database: Database,
  claims: { role: string },
  run: (transaction: Transaction) => Promise<T>,
): Promise<T> {
  return database.transaction(async (transaction) => {
    await transaction.query("select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)", [
      claims.role,
      JSON.stringify(claims),
    ])
    return run(transaction)
  })
}

/** Runs queries as a server that holds the project's secret key: it sees every row, but only in the tables granted to it. */
export const asServer = (database: Database): Queries => ({
  query: (...query) => asCaller(database, { role: 'service_role' }, (transaction) => transaction.query(...query)),
})

/** Initialising an empty cluster takes two seconds, so the result is cached. */
async function emptyCluster() {
  const manifest = new URL('../package.json', import.meta.resolve('@electric-sql/pglite'))
  const { version } = JSON.parse(await readFile(manifest, 'utf8'))
  const kept = new URL(`empty-postgres-${version}.tar`, cache)
  if (!existsSync(kept)) {
    const database = await PGlite.create()
    const cluster = await database.dumpDataDir('none')
    await database.close()
    await mkdir(cache, { recursive: true })
    const written = `${fileURLToPath(kept)}.${process.pid}`
    await writeFile(written, Buffer.from(await cluster.arrayBuffer()))
    await rename(written, kept)
  }
  return new Blob([await readFile(kept)])
}

async function migrate(database: Database) {
  await database.exec('create schema if not exists migrations; create table if not exists migrations.done (name text)')
  const { rows } = await database.query<{ name: string }>('select name from migrations.done')
  const done = new Set(rows.map((row) => row.name))
  for (const folder of scriptFolders) {
    for (const name of (await readdir(folder)).sort()) {
      if (done.has(name)) continue
      const script = await readFile(new URL(name, folder), 'utf8')
      await database.transaction(async (transaction) => {
        await transaction.exec(script)
        await transaction.query('insert into migrations.done values ($1)', [name])
      })
    }
  }
}
