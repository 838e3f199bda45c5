import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, rename, writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { PGlite } from '@electric-sql/pglite'

const migrationsFolder = new URL('./migrations/', import.meta.url)
const cache = new URL('../../node_modules/.cache/vudedir/', import.meta.url)

export type Database = PGlite

/** A real Postgres inside this process, brought up to the newest migration. In memory without a folder. */
export async function openDatabase(folder?: string): Promise<Database> {
  const database =
    folder && existsSync(`${folder}/PG_VERSION`)
      ? await PGlite.create(folder)
      : await PGlite.create({ dataDir: folder, loadDataDir: await freshCluster() })
  await migrate(database)
  return database
}

/** Laying out an empty cluster takes two seconds, so it is done once and kept. */
async function freshCluster() {
  const { version } = JSON.parse(
    await readFile(new URL('../package.json', import.meta.resolve('@electric-sql/pglite')), 'utf8'),
  )
  const kept = new URL(`postgres-${version}.tar`, cache)
  if (!existsSync(kept)) {
    const database = await PGlite.create()
    await database.exec(await readFile(new URL('./platform.sql', import.meta.url), 'utf8'))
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
  await database.exec('create table if not exists auth.migrations (name text primary key)')
  const { rows } = await database.query<{ name: string }>('select name from auth.migrations')
  const done = new Set(rows.map((row) => row.name))
  for (const name of (await readdir(migrationsFolder)).sort()) {
    if (done.has(name)) continue
    const script = await readFile(new URL(name, migrationsFolder), 'utf8')
    await database.transaction(async (transaction) => {
      await transaction.exec(script)
      await transaction.query('insert into auth.migrations values ($1)', [name])
    })
  }
}
