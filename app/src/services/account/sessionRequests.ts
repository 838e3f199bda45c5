/**
 * Sends what the backend's client asks for, and holds back the requests that would harm a session:
 * - in a window that does not own the saved session, every refresh;
 * - what was under way when somebody signed in or out, since the client would install the former session once more;
 * - after a sign-out, the question who is signed in. "Nobody" is what makes the client forget at once: its own sign-out waits
 *   for the backend, and keeps the session when none answers.
 */
export function createSessionRequests(mayRefresh: boolean) {
  const refreshed = new Set<string>()
  let overtaken = new Set<string>()
  let changes = 0
  let isOver = false

  /** Asks who is signed in, which is also how the client takes up a saved session. */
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
    // A failure of the network ends the attempt; a refusal would cost the client the session that it has by now.
    if (!response || overtaken.has(refresh_token)) throw new TypeError('The session of this refresh is over')
    // The client would take these for a refusal too, although they say nothing about the session.
    if (response.status >= 500 || response.status === 429) {
      throw new TypeError(`The backend cannot refresh a session at the moment (${response.status})`)
    }
    if (!response.ok) console.warn('[Auth] The backend refused the refresh token', await response.clone().text())
    return response
  }

  return {
    send,
    /** Somebody signed in or out: what was sent until now no longer counts. The session that begins can be refreshed. */
    overtake(refreshToken?: string) {
      overtaken = new Set([...refreshed].filter((token) => token !== refreshToken))
      changes++
    },
    /** While `forget` runs, the client hears that its session is over. */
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
