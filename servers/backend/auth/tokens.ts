import { createHash } from 'node:crypto'
import { sign, verify } from 'hono/jwt'
import type { Database } from '../database'

export interface Claims {
  role: 'anon' | 'authenticated' | 'service_role'
  [claim: string]: unknown
}

export interface UserClaims extends Claims {
  role: 'authenticated'
  sub: string
  email: string
  session_id: string
}

export type Tokens = Awaited<ReturnType<typeof createTokens>>

/** Signs and verifies JSON Web Tokens with the key stored in the database, from which the project's keys are derived. */
export async function createTokens(database: Database) {
  const { rows } = await database.query<{ secret: string }>('select secret from auth.signing_key')
  const secret = rows[0]?.secret ?? ''
  const keyOf = (kind: string) =>
    `sb_${kind}_${createHash('sha256').update(`${kind} ${secret}`).digest('base64url').slice(0, 31)}`

  const publishableKey = keyOf('publishable')
  const secretKey = keyOf('secret')
  const jwtAnonKey = await sign({ role: 'anon', iss: 'supabase' }, secret)
  const claimsByKey = new Map<string | undefined, Claims>([
    [publishableKey, { role: 'anon' }],
    [secretKey, { role: 'service_role' }],
    [jwtAnonKey, { role: 'anon' }],
  ])

  return {
    publishableKey,
    secretKey,
    /** The public key of an older project. */
    jwtAnonKey,
    claimsOfKey: (key?: string) => claimsByKey.get(key),
    sign: (claims: UserClaims) => sign(claims, secret),
    /** Rejects a token that has expired, was tampered with or belongs to another project. */
    verify: async (token: string) => (await verify(token, secret, 'HS256')) as Claims,
  }
}

export const bearerToken = (authorization?: string) => authorization?.replace(/^Bearer /i, '')

export const isUser = (claims: Claims): claims is UserClaims => claims.role === 'authenticated'
