/** The vendor clients for the user's own keys. They are large, so they are loaded on first use. */
import type { GoogleGenAI } from '@google/genai'
import type { OpenAI } from 'openai'
import { canRetry } from '../../shared/failures'
import { ownKeyAddresses } from '../../shared/serviceAddresses'
import { failureKind } from '../failureKind'
import { createOpenAIBrowserFetch } from '../openaiBrowserFetch'

let cached: { apiKey: string; client: OpenAI } | undefined

export async function getCachedOpenAIClient(apiKey: string): Promise<OpenAI> {
  const { OpenAI } = await import('openai')
  if (cached?.apiKey !== apiKey) {
    const client = new OpenAI({
      apiKey,
      baseURL: ownKeyAddresses.openAi,
      // Safe here: the key is the user's own, and the page runs no third-party scripts.
      dangerouslyAllowBrowser: true,
      fetch: withoutVainRetries(),
    })
    cached = { apiKey, client }
  }
  return cached.client
}

const LONGEST_TRY_MS = 15_000
const LONGEST_PAUSE_MS = 2000

/** For a request that the user watches: it fails at once if the service asks for a long pause. */
export const withoutLongPauses = (client: OpenAI): OpenAI =>
  client.withOptions({ fetch: withoutVainRetries(LONGEST_PAUSE_MS) })

/** For a request that a finished dictation waits for. */
export const hurry = (client: OpenAI, timeout = LONGEST_TRY_MS): OpenAI =>
  withoutLongPauses(client).withOptions({ timeout, maxRetries: 1 })

export const GEMINI_HURRY = { httpOptions: { timeout: LONGEST_TRY_MS, retryOptions: { attempts: 2 } } }

/**
 * After every 429, OpenAI's client pauses for as long as the service asks and sends the request again: a whole recording, even if
 * only a payment helps. A response can forbid it.
 */
function withoutVainRetries(longestPauseMs = Number.POSITIVE_INFINITY): typeof fetch {
  const send = createOpenAIBrowserFetch()
  return async (request, options) => {
    const response = await send(request, options)
    if (!(askedPauseMs(response) > longestPauseMs) && (await mayRetryHelp(response))) return response
    const headers = new Headers(response.headers)
    headers.set('x-should-retry', 'false')
    return new Response(response.body, { status: response.status, statusText: response.statusText, headers })
  }
}

async function mayRetryHelp(response: Response): Promise<boolean> {
  const { status } = response
  if (status !== 429) return true
  const answer = await response
    .clone()
    .json()
    .catch(() => null)
  return canRetry(failureKind({ ...answer?.error, status }))
}

/** The header gives seconds or a date. NaN if the service asks for nothing. */
function askedPauseMs({ headers }: Response): number {
  const asked = headers.get('retry-after') ?? ''
  return Number(headers.get('retry-after-ms')) || Number(asked) * 1000 || Date.parse(asked) - Date.now()
}

export async function createGeminiClient(apiKey: string): Promise<GoogleGenAI> {
  const { GoogleGenAI } = await import('@google/genai')
  // The base URL already includes the API version.
  return new GoogleGenAI({ apiKey, httpOptions: { baseUrl: ownKeyAddresses.gemini, apiVersion: '' } })
}
