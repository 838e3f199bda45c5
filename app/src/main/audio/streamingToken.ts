/** Short-lived tokens for AssemblyAI's live service, requested with a key that never leaves the main process. */

import { errorMessage } from '../../shared/errors'
import { liveSpeechAddresses } from '../../shared/serviceAddresses'
import { startAge } from '../../utils/startAge'

export const TOKEN_LIFETIME_S = 300
const LONGEST_SESSION_S = 600
const REQUEST_TIMEOUT_MS = 10_000
const REFRESH_BEFORE_EXPIRY_MS = 20_000
const REUSE_UNTIL_BEFORE_EXPIRY_MS = 5000

export const getAssemblyAiKey = (): string => process.env.ASSEMBLYAI_API_KEY?.trim() ?? ''

/** The Local network lock only filters requests from pages, so this module has to check it itself. */
export function createStreamingTokens(isNetworkLocked: () => boolean) {
  let cached: { token: string; age: () => number } | undefined
  let refresh: NodeJS.Timeout | undefined

  async function renew(): Promise<string | undefined> {
    const age = startAge()
    const token = await fetchToken(isNetworkLocked)
    if (!token) return undefined
    cached = { token, age }
    clearTimeout(refresh)
    refresh = setTimeout(refreshAhead, TOKEN_LIFETIME_S * 1000 - REFRESH_BEFORE_EXPIRY_MS)
    refresh.unref()
    return token
  }

  async function refreshAhead(): Promise<void> {
    console.log('[AA-LIVE main] proactive token refresh')
    if (await renew()) console.log('[AA-LIVE main] token cache refreshed proactively')
  }

  /** Returns undefined without a key, in Local mode, or when the service issues no token. */
  return async function getStreamingToken(): Promise<string | undefined> {
    if (cached && cached.age() < TOKEN_LIFETIME_S * 1000 - REUSE_UNTIL_BEFORE_EXPIRY_MS) {
      console.log('[AA-LIVE main] returning cached token')
      return cached.token
    }
    const token = await renew()
    if (token) console.log('[AA-LIVE main] token fetched and cached')
    return token
  }
}

async function fetchToken(isNetworkLocked: () => boolean): Promise<string | undefined> {
  const key = getAssemblyAiKey()
  if (!key) return undefined
  if (isNetworkLocked()) {
    console.log('[AA-LIVE main] token fetch skipped: Vudedir Local is active')
    return undefined
  }
  const address = new URL('/v3/token', liveSpeechAddresses.assemblyAi.global.replace(/^ws/, 'http'))
  address.searchParams.set('expires_in_seconds', String(TOKEN_LIFETIME_S))
  address.searchParams.set('max_session_duration_seconds', String(LONGEST_SESSION_S))
  try {
    const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS)
    const response = await fetch(address, { headers: { Authorization: key }, signal })
    const { token, error } = ((await response.json().catch(() => null)) ?? {}) as { token?: string; error?: unknown }
    if (response.ok && token) return token
    console.warn('[AA-LIVE main] token fetch failed', { status: response.status, error })
  } catch (error) {
    console.warn('[AA-LIVE main] token fetch crashed', errorMessage(error))
  }
}
