/*
 * Opens the database, builds the token, code and session stores on top of it, and mounts their
 * routes in one Hono app. Auth and table requests must first present a project key; table requests
 * then also get the claims that decide whose rows they touch. Account deletion reaches the auth
 * routes in-process instead of over the network. The result also offers direct handles, such as
 * the latest code for an address, and a stop method that releases everything.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { createMiddleware } from 'hono/factory'
import { authRoutes } from './auth/auth'
import { createCodes } from './auth/codes'
import { createSessions } from './auth/sessions'
import { bearerToken, type Claims, createTokens, isUser } from './auth/tokens'
import { openDatabase } from './database'
import { deleteAccount } from './functions/delete-account'
import { restRoutes } from './rest/rest'
import { readSchema } from './rest/schema'

export interface BackendOptions {
  /** The database folder. Defaults to an in-memory database. */
  dataFolder?: string
  /** Public files, with one folder per bucket. Defaults to a temporary folder. */
  filesFolder?: string
  /** Receives the sign-in code instead of it being e-mailed. */
  onCode?: (email: string, code: string) => void
  /**
   * The lifetime of an access token, one hour by default.
   */
  accessTokenSeconds?: number
}

export type Backend = Awaited<ReturnType<typeof createBackend>>

/** Accounts, their rows and public files, as Supabase's client expects them. */
export async function createBackend({
  dataFolder,
  filesFolder: givenFilesFolder,
  onCode = () => {},
  accessTokenSeconds = 3600,
}: BackendOptions) {
  const database = await openDatabase(dataFolder)
  const tokens = await createTokens(database)
  const codes = createCodes(onCode)
  const sessions = createSessions(database, tokens, accessTokenSeconds)

  const needsKey = createMiddleware(async (c, next) => {
    if (tokens.claimsOfKey(c.req.header('apikey'))) return next()
    return c.json({ message: 'Invalid API key', hint: 'Double check your Supabase `anon` API key.' }, 401)
  })
  const knowsCaller = createMiddleware<{ Variables: { claims: Claims } }>(async (c, next) => {
    const key = c.req.header('apikey')
    // Without an Authorization header the key itself speaks for the caller, so the publishable key
    // alone gives the role anon.
    const token = bearerToken(c.req.header('Authorization')) ?? key
    try {
      // The newer keys are no tokens: as a bearer, one is valid only beside itself.
      c.set('claims', (token === key && tokens.claimsOfKey(key)) || (await tokens.verify(token ?? '')))
    } catch (error) {
      // Expiry has its own code, so a client can tell that refreshing may help.
      const expired = (error as Error).name === 'JwtTokenExpired'
      const problem = expired
        ? { code: 'PGRST303', message: 'JWT expired' }
        : { code: 'PGRST301', message: 'JWT invalid' }
      return c.json({ ...problem, details: null, hint: null }, 401)
    }
    return next()
  })

  const auth = authRoutes({ codes, sessions, tokens })
  const routes = new Hono()
    .get('/health', async (c) => {
      // Asks the database, so the answer also shows that it responds.
      await database.query('select 1')
      return c.json({ ok: true })
    })
    .use('/auth/v1/*', needsKey)
    .route('/auth/v1', auth)
    .use('/rest/v1/*', needsKey, knowsCaller)
    .route('/rest/v1', restRoutes(database, await readSchema(database)))
    .all('/functions/v1/delete-account', (c) =>
      deleteAccount(c.req.raw, tokens.secretKey, (path, init) => auth.request(path, init)),
    )
  const filesFolder = givenFilesFolder ?? mkdtempSync(join(tmpdir(), 'public-files-'))
  mkdirSync(filesFolder, { recursive: true })
  // A folder given by the caller is never removed.
  const removeTemporaryFiles = () => {
    if (!givenFilesFolder) rmSync(filesFolder, { recursive: true, force: true })
  }
  // Covers a process that ends without calling stop. Exit handlers cannot wait, hence the
  // synchronous removal.
  process.once('exit', removeTemporaryFiles)
  const publicFiles = '/storage/v1/object/public/'
  routes.get(
    `${publicFiles}*`,
    serveStatic({
      root: filesFolder,
      // Keeps what follows the prefix: "/storage/v1/object/public/versions/a.yml" becomes
      // "versions/a.yml" within the folder.
      rewriteRequestPath: (path) => path.slice(path.indexOf(publicFiles) + publicFiles.length),
    }),
  )

  return {
    routes,
    anonKey: tokens.publishableKey,
    /** The same, as an older project has it. */
    jwtAnonKey: tokens.jwtAnonKey,
    database,
    filesFolder,
    codeFor: codes.read,
    /** The user of a valid access token whose session has not ended. */
    async userOf(authorization?: string) {
      // A failed verification becomes undefined; a valid token still needs its session's row,
      // which signing out deletes.
      const claims = await tokens.verify(bearerToken(authorization) ?? '').catch(() => undefined)
      return claims && isUser(claims) ? sessions.user(claims) : undefined
    },
    async stop() {
      await database.close()
      // Otherwise each start in the same process would leave another listener behind.
      process.off('exit', removeTemporaryFiles)
      removeTemporaryFiles()
    },
  }
}
