/*
 * Stores users, sessions and refresh tokens as rows, and answers sign-ins and renewals with a
 * signed access token and a fresh refresh token. Beginning and refreshing each run in one
 * transaction and finish in the same issuing step. Access tokens are not stored but name their
 * session, so looking up a user also checks that the session's row still exists.
 */
import { randomBytes } from 'node:crypto'
import type { Transaction } from '@electric-sql/pglite'
import type { Database } from '../database'
import { AuthError } from './errors'
import type { Tokens, UserClaims } from './tokens'

interface UserRow {
  id: string
  email: string
  created_at: Date
  last_sign_in_at: Date
}

export type Sessions = ReturnType<typeof createSessions>

/** Sessions with single-use refresh tokens. */
export function createSessions(database: Database, tokens: Tokens, accessTokenSeconds: number) {
  // Works inside the caller's transaction, so the new refresh token is kept only if the caller's
  // other changes are.
  async function issue(transaction: Transaction, sessionId: string, user: UserRow) {
    const refreshToken = randomBytes(16).toString('base64url')
    await transaction.query('insert into auth.refresh_tokens (token, session_id) values ($1, $2)', [
      refreshToken,
      sessionId,
    ])
    // Token times are whole seconds: issued at 1000 with a lifetime of 3600, a token expires at
    // 4600.
    const now = Math.floor(Date.now() / 1000)
    const claims: UserClaims = {
      aud: 'authenticated',
      role: 'authenticated',
      sub: user.id,
      email: user.email,
      session_id: sessionId,
      iat: now,
      exp: now + accessTokenSeconds,
    }
    return {
      access_token: await tokens.sign(claims),
      token_type: 'bearer',
      expires_in: accessTokenSeconds,
      expires_at: now + accessTokenSeconds,
      refresh_token: refreshToken,
      user: describeUser(user),
    }
  }

  return {
    begin: (email: string) =>
      database.transaction(async (transaction) => {
        // Updating on conflict also makes "returning" yield the row of a known address; "do
        // nothing" would yield none.
        const users = await transaction.query<UserRow>(
          `insert into auth.users (email, last_sign_in_at) values ($1, now())
           on conflict (email) do update set last_sign_in_at = now() returning *`,
          [email],
        )
        const user = users.rows[0] as UserRow
        const sessions = await transaction.query<{ id: string }>(
          'insert into auth.sessions (user_id) values ($1) returning id',
          [user.id],
        )
        return issue(transaction, (sessions.rows[0] as { id: string }).id, user)
      }),

    /** A reused token may have been stolen, so its whole session is revoked. */
    refresh: (refreshToken: string) =>
      database.transaction(async (transaction) => {
        // The inner joins drop a token whose session or user is gone, so it counts as not found.
        const found = await transaction.query<UserRow & { session_id: string; used: boolean }>(
          `select users.*, session_id, used from auth.refresh_tokens
           join auth.sessions on sessions.id = session_id join auth.users on users.id = user_id where token = $1`,
          [refreshToken],
        )
        const row = found.rows[0]
        if (!row) return new AuthError(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found')
        if (row.used) {
          await transaction.query('delete from auth.sessions where id = $1', [row.session_id])
          // Returned rather than thrown, because an exception would roll back the deletion of the
          // session.
          return new AuthError(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used')
        }
        // Marked instead of deleted, so that a second use can be told from an unknown token.
        await transaction.query('update auth.refresh_tokens set used = true where token = $1', [refreshToken])
        return issue(transaction, row.session_id, row)
      }),

    async user({ sub, session_id }: UserClaims) {
      const { rows } = await database.query<UserRow>(
        'select users.* from auth.users join auth.sessions on user_id = users.id where users.id = $1 and sessions.id = $2',
        [sub, session_id],
      )
      return rows[0] && describeUser(rows[0])
    },

    async deleteUser(id: string) {
      await database.query('delete from auth.users where id = $1', [id])
    },

    async end({ sub, session_id }: UserClaims, scope: string) {
      // Any scope other than "local" and "others" ends all sessions of this user.
      await database.query(
        `delete from auth.sessions where user_id = $1
         and case $3::text when 'local' then id = $2 when 'others' then id <> $2 else true end`,
        [sub, session_id, scope],
      )
    },
  }
}

/**
 * The creation time doubles as the confirmation time, since a user's row is first made after a
 * code sent to the address was redeemed.
 */
function describeUser({ id, email, created_at, last_sign_in_at }: UserRow) {
  return {
    id,
    aud: 'authenticated',
    role: 'authenticated',
    email,
    email_confirmed_at: created_at,
    last_sign_in_at,
    created_at,
    app_metadata: { provider: 'email', providers: ['email'] },
    user_metadata: {},
    is_anonymous: false,
  }
}
