import { isJsonObject } from '../../shared/appData'

/** The sign-in server's codes for a refresh token, a session or a user that it no longer accepts. */
const ENDINGS = /^(refresh_token|session|user)_/

/**
 * The backend client's `fetch`. It intercepts the requests that would damage a session:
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
    const response = await fetch(input, init)
    if (changes !== before) throw new TypeError('Somebody has signed in or out meanwhile')
    if (response.ok && !isUser(await contentOf(response))) throw noAnswer(response)
    return response
  }

  const send: typeof fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input)
    if (address.endsWith('/auth/v1/user')) return isOver ? refusal('session_not_found') : askForUser(input, init)
    if (address.includes('/auth/v1/verify')) return askForSession(input, init)
    if (!address.includes('/auth/v1/token?grant_type=refresh_token')) return fetch(input, init)
    if (!mayRefresh) return refusal('refresh_token_not_found')

    const { refresh_token } = JSON.parse(String(init?.body)) as { refresh_token: string }
    refreshed.add(refresh_token)
    const response = overtaken.has(refresh_token) ? undefined : await fetch(input, init)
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

async function askForSession(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const response = await fetch(input, init)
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
