import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { PGlite, type Transaction } from '@electric-sql/pglite'

// `platform` holds what a Supabase project has by itself, `migrations` what it is given.
const scriptFolders = [new URL('./platform/', import.meta.url), new URL('./migrations/', import.meta.url)]
const cache = new URL('../../node_modules/.cache/vudedir/', import.meta.url)

export type Database = PGlite

/** A real Postgres inside this process, brought up to the newest migration. In memory without a folder. */
export async function openDatabase(folder?: string): Promise<Database> {
  const database =
    folder && existsSync(`${folder}/PG_VERSION`)
      ? await PGlite.create(folder)
      : await PGlite.create({ dataDir: folder, loadDataDir: await emptyCluster() })
  await migrate(database)
  return database
}

/** Runs queries with a caller's own rights, so that row security decides what they see and change. */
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

/** Laying out an empty cluster takes two seconds, so it is done once and kept. */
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
