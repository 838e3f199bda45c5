/**
 * Parses sign-in links ("vudedir://auth#access_token=…") from what the system passes in, and redacts their tokens for
 * logs.
 */
import type { AuthDeepLinkPayload } from '../../shared/signIn'

export const AUTH_PROTOCOL = 'vudedir'

/**
 * Extracts the sign-in link from a value, or returns null. The link may be bare, quoted, prefixed with "url:"
 * (Windows), embedded in longer text, or percent-encoded once.
 */
export function normalizeAuthDeepLinkInput(value: unknown, mayDecode = true): string | null {
  if (typeof value !== 'string') return null
  const text = value.trim().replace(/^["']+|["']+$/g, '')
  const start = text.toLowerCase().indexOf(`${AUTH_PROTOCOL}://`)
  if (start >= 0) return text.slice(start)
  if (!mayDecode || !/%[0-9a-f]{2}/i.test(text)) return null
  try {
    return normalizeAuthDeepLinkInput(decodeURIComponent(text), false)
  } catch {
    return null
  }
}

export function parseAuthDeepLink(input: unknown): AuthDeepLinkPayload | null {
  const link = normalizeAuthDeepLinkInput(input)
  console.log('[Auth] Parsing deep link event', { hasUrl: link !== null, protocol: link?.split(':')[0] ?? null })
  if (!link) return null
  try {
    const url = new URL(link)
    if (url.host !== 'auth') return null
    const fragment = new URLSearchParams(url.hash.slice(1))
    const query = url.searchParams
    const either = (name: string) => fragment.get(name) || query.get(name)
    const accessToken = either('access_token')
    const refreshToken = either('refresh_token')
    if (!accessToken || !refreshToken) return null
    const details = fragment.get('access_token') ? fragment : query
    return {
      accessToken,
      refreshToken,
      expiresIn: Number(details.get('expires_in')) || 0,
      tokenType: details.get('token_type') || 'bearer',
      event: details.get('type') || 'magiclink',
      state: either('state') || either('vudedir_state'),
    }
  } catch (error) {
    console.error('Failed to parse auth deep link', (error as Error).message)
    return null
  }
}

/** Makes a command-line argument safe to log: a sign-in link in it is decoded, and its tokens become "[redacted]". */
export function redactSignInTokens(argument: string): string {
  // The URL parser ignores line breaks and tabs, even inside a parameter name.
  const link = normalizeAuthDeepLinkInput(argument)?.replace(/[\t\r\n]/g, '')
  const text = link?.replace(/\?[^#]*|#.*/gs, redactParameters) ?? argument
  // Text that we do not accept as a link, such as a double-encoded one, can still contain tokens.
  return text.replace(/((?:access|refresh)_token(?:=|%(?:25)*3d))[^&\s"']*/gi, '$1[redacted]')
}

/** `part` is the link's query or fragment, including the leading "?" or "#". */
function redactParameters(part: string): string {
  const parameters = part
    .slice(1)
    .split('&')
    .map((parameter) => {
      const name = new URLSearchParams(parameter).keys().next().value
      return name === 'access_token' || name === 'refresh_token' ? `${name}=[redacted]` : parameter
    })
  return part[0] + parameters.join('&')
}
