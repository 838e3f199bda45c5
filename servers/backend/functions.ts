/*
 * Serves account deletion in the local backend through one route, which relies on the caller's
 * claims having been stored in the request context beforehand.
 */
import { Hono } from 'hono'
import { type Claims, isUser } from './auth/tokens'
import type { Database } from './database'

/** Edge functions, which run with service privileges. */
export function functionRoutes(database: Database) {
  return new Hono<{ Variables: { claims: Claims } }>().post('/delete-account', async (c) => {
    const claims = c.get('claims')
    if (!isUser(claims)) return c.json({ error: 'Not authenticated' }, 401)
    // The id comes from the claims and not from the request, so a caller can name no other user.
    await database.query('delete from auth.users where id = $1', [claims.sub])
    return c.json({ success: true })
  })
}
