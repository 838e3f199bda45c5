/*
 * Turns the auth requests of Supabase's client into calls on the code store, the session store and
 * the token signer. A sign-in starts at /otp, which has a code made, and continues at /verify,
 * which redeems it and begins a session; /token later trades the refresh token for a new pair.
 * Handlers report a refusal by throwing an AuthError, which the error hook turns into JSON with
 * the matching status.
 */
import { Hono } from 'hono'
import type { Codes } from './codes'
import { AuthError } from './errors'
import type { Sessions } from './sessions'
import { bearerToken, isUser, type Tokens } from './tokens'

/** Sign-in with an e-mailed code, and the resulting sessions. */
export function authRoutes({ codes, sessions, tokens }: { codes: Codes; sessions: Sessions; tokens: Tokens }) {
  async function caller(authorization?: string) {
    // A missing header becomes an empty token, which fails verification just like an expired one,
    // so both end in the 403 below.
    const claims = await tokens.verify(bearerToken(authorization) ?? '').catch(() => undefined)
    if (!claims || !isUser(claims)) throw new AuthError(403, 'bad_jwt', 'invalid JWT: unable to verify it')
    return claims
  }

  return (
    new Hono()
      .onError((error, c) => {
        if (!(error instanceof AuthError)) throw error
        return c.json({ code: error.status, error_code: error.code, msg: error.message }, error.status)
      })

      .post('/otp', async (c) => {
        codes.send(emailIn(await c.req.json()))
        return c.json({})
      })

      .post('/verify', async (c) => {
        const body = await c.req.json()
        const email = emailIn(body)
        if (body.type !== 'email') throw new AuthError(400, 'validation_failed', 'Verify requires the type "email"')
        // Tested before redeeming, so a locked address is refused even with the right code, and
        // the refused attempt does not prolong the lock.
        if (codes.isLocked(email)) throw new AuthError(429, 'over_request_rate_limit', 'Request rate limit reached')
        if (!codes.redeem(email, String(body.token))) {
          throw new AuthError(403, 'otp_expired', 'Token has expired or is invalid')
        }
        return c.json(await sessions.begin(email))
      })

      .post('/token', async (c) => {
        if (c.req.query('grant_type') !== 'refresh_token') {
          throw new AuthError(400, 'validation_failed', 'unsupported_grant_type')
        }
        const session = await sessions.refresh(String((await c.req.json()).refresh_token))
        if (session instanceof AuthError) throw session
        return c.json(session)
      })

      .get('/user', async (c) => {
        const user = await sessions.user(await caller(c.req.header('Authorization')))
        if (!user) throw new AuthError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
        return c.json(user)
      })

      .post('/logout', async (c) => {
        await sessions.end(await caller(c.req.header('Authorization')), c.req.query('scope') ?? 'global')
        return c.body(null, 204)
      })

      .delete('/admin/users/:id', async (c) => {
        const key = bearerToken(c.req.header('Authorization'))
        // Only a project key is looked up here, so a user's signed access token finds no claims
        // and is refused.
        if (tokens.claimsOfKey(key)?.role !== 'service_role') throw new AuthError(403, 'not_admin', 'User not allowed')
        await sessions.deleteUser(c.req.param('id'))
        return c.json({})
      })

      // Browser sign-in needs a registration with Google or Apple, which no local project has.
      .get('/authorize', () => {
        throw new AuthError(400, 'validation_failed', 'Unsupported provider: provider is not enabled')
      })
  )
}

function emailIn(body: { email?: unknown }) {
  const email = String(body.email ?? '')
    .trim()
    .toLowerCase()
  if (!/^[^\s@]+@[^\s@]+$/.test(email)) {
    throw new AuthError(400, 'validation_failed', 'Unable to validate email address: invalid format')
  }
  return email
}
