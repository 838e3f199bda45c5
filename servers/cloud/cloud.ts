import { Hono } from 'hono'

/** The managed cloud: text processing, uploads and credentials for live speech. */
export function createCloud() {
  return new Hono().get('/health', (c) => c.json({ ok: true }))
}
