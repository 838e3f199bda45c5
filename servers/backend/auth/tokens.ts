import { sign, verify } from 'hono/jwt'
import type { Database } from '../database'

export interface Claims {
  role: 'anon' | 'authenticated'
  [claim: string]: unknown
}

export interface UserClaims extends Claims {
  role: 'authenticated'
  sub: string
  email: string
  session_id: string
}

export type Tokens = Awaited<ReturnType<typeof createTokens>>

/** Signs and verifies JSON Web Tokens with the key stored in the database. */
export async function createTokens(database: Database) {
  const { rows } = await database.query<{ secret: string }>('select secret from auth.signing_key')
  const secret = rows[0]?.secret ?? ''

  return {
    anonKey: await sign({ role: 'anon', iss: 'supabase' }, secret),
    sign: (claims: UserClaims) => sign(claims, secret),
    /** Rejects a token that has expired, was tampered with or belongs to another project. */
    verify: async (token: string) => (await verify(token, secret, 'HS256')) as Claims,
  }
}

export const bearerToken = (authorization?: string) => authorization?.replace(/^Bearer /i, '')

export const isUser = (claims: Claims): claims is UserClaims => claims.role === 'authenticated'
