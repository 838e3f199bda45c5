/**
 * The backend client's `fetch`. It intercepts the requests that would damage a session:
 * - any refresh in a window that does not own the saved session;
 * - requests in flight during a sign-in or sign-out, whose responses would restore the previous session;
 * - the user lookup during a sign-out. Rejecting it makes the client drop its session immediately, whereas the client's
 *   own sign-out waits for the backend and keeps the session if the backend is unreachable.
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
    return response
  }

  const send: typeof fetch = async (input, init) => {
    const address = input instanceof Request ? input.url : String(input)
    if (address.endsWith('/auth/v1/user')) return isOver ? refusal('session_not_found') : askForUser(input, init)
    if (!address.includes('/auth/v1/token?grant_type=refresh_token')) return fetch(input, init)
    if (!mayRefresh) return refusal('refresh_token_not_found')

    const { refresh_token } = JSON.parse(String(init?.body)) as { refresh_token: string }
    refreshed.add(refresh_token)
    const response = overtaken.has(refresh_token) ? undefined : await fetch(input, init)
    // Throw a network error: an HTTP refusal would make the client drop the newer session it now holds.
    if (!response || overtaken.has(refresh_token)) throw new TypeError('The session of this refresh is over')
    // The client would treat these statuses as a refusal too, although they say nothing about the session.
    if (response.status >= 500 || response.status === 429) {
      throw new TypeError(`The backend cannot refresh a session at the moment (${response.status})`)
    }
    if (!response.ok) console.warn('[Auth] The backend refused the refresh token', await response.clone().text())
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

const refusal = (code: string) => Response.json({ error_code: code, message: 'The session is over' }, { status: 403 })
