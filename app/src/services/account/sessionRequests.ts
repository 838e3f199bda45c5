import { isJsonObject } from '../../shared/appData'

/** The sign-in server's codes for a refresh token, a session or a user that it no longer accepts. */
const ENDINGS = /^(refresh_token|session|user)_/

/** For a refresh or a user lookup: everything that needs the session waits for them. */
const SESSION_LIMIT_MS = 10_000
/** For all other requests. Sync sends and reads hundreds of entries at once, over any connection. */
const LONGEST_ANSWER_MS = 120_000

/**
 * The backend client's `fetch`. It limits the time of every request, and intercepts those that would damage a session:
 * - any refresh in a window that does not own the saved session;
 * - requests in flight during a sign-in or sign-out, whose responses would restore the previous session;
 * - the user lookup during a sign-out. Rejecting it makes the client drop its session immediately, whereas the client's
 *   own sign-out waits for the backend and keeps the session if the backend is unreachable;
 * - answers that do not come from the sign-in server, such as a hotel's log-in page, or a refusal because the project is
 *   over its quota. The client would sign the user out.
 */
export function createSessionRequests(mayRefresh: boolean) {
  const refreshed = new Set<string>()
  let overtaken = new Set<string>()
  let changes = 0
  let isOver = false

  /** Fetches the current user. The client also makes this request when it restores a saved session. */
  async function askForUser(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
    const before = changes
    const response = await fetchInTime(input, init)
    if (changes !== before) throw new TypeError('Somebody has signed in or out meanwhile')
    if (response.ok && !isUser(await contentOf(response))) throw noAnswer(response)
    return response
  }

  const send: typeof fetch = async (input, init) => {
    const address = addressOf(input)
    if (address.endsWith('/auth/v1/user')) return isOver ? refusal('session_not_found') : askForUser(input, init)
    if (address.includes('/auth/v1/verify')) return askForSession(input, init)
    if (!address.includes('/auth/v1/token?grant_type=refresh_token')) return fetchInTime(input, init)
    if (!mayRefresh) return refusal('refresh_token_not_found')

    const { refresh_token } = JSON.parse(String(init?.body)) as { refresh_token: string }
    refreshed.add(refresh_token)
    const response = overtaken.has(refresh_token) ? undefined : await fetchInTime(input, init)
    // Throw a network error: an HTTP refusal would make the client drop the newer session it now holds.
    if (!response || overtaken.has(refresh_token)) throw new TypeError('The session of this refresh is over')
    const content = await contentOf(response)
    if (response.ok ? !isSession(content) : !ENDINGS.test(String(content.error_code ?? content.code))) {
      throw noAnswer(response)
    }
    if (!response.ok) console.warn('[Auth] The backend refused the refresh token', content)
    return response
  }

  return {
    send,
    /** Invalidates the requests sent before a sign-in or sign-out. The new session's token stays refreshable. */
    overtake(refreshToken?: string) {
      overtaken = new Set([...refreshed].filter((token) => token !== refreshToken))
      changes++
    },
    /** While `forget` runs, user lookups report that the session has ended. */
    async endSession(forget: () => Promise<unknown>) {
      isOver = true
      try {
        await forget()
      } finally {
        isOver = false
      }
    },
  }
}

const addressOf = (input: RequestInfo | URL) => (input instanceof Request ? input.url : String(input))

function fetchInTime(input: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
  const limitMs = /\/auth\/v1\/(token|user)/.test(addressOf(input)) ? SESSION_LIMIT_MS : LONGEST_ANSWER_MS
  const signals = [AbortSignal.timeout(limitMs), ...(init.signal ? [init.signal] : [])]
  return fetch(input, { ...init, signal: AbortSignal.any(signals) })
}

async function askForSession(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const response = await fetchInTime(input, init)
  if (response.ok && !isSession(await contentOf(response))) throw noAnswer(response)
  return response
}

type Content = Record<string, unknown>

/** Empty if the response contains no JSON object. */
async function contentOf(response: Response): Promise<Content> {
  const content: unknown = await response
    .clone()
    .json()
    .catch(() => null)
  return isJsonObject(content) ? content : {}
}

const isUser = (content: unknown) => isJsonObject(content) && typeof content.id === 'string'
const isSession = ({ access_token, refresh_token, user }: Content) =>
  Boolean(access_token && refresh_token) && isUser(user)

/** The client treats a network error as temporary: it keeps the session and tries again. */
const noAnswer = ({ status }: Response) => new TypeError(`The sign-in server gave no usable answer (${status})`)

const refusal = (code: string) => Response.json({ error_code: code, message: 'The session is over' }, { status: 403 })
