import { Hono } from 'hono'
import { openDatabase } from './database'

/** Accounts and their rows, as Supabase's client expects them. */
export async function createBackend({ dataFolder }: { dataFolder?: string }) {
  const database = await openDatabase(dataFolder)

  const routes = new Hono().get('/health', async (c) => {
    await database.query('select 1')
    return c.json({ ok: true })
  })

  return { routes, stop: () => database.close() }
}
