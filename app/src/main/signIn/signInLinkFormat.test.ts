import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { parseAuthDeepLink, redactSignInTokens } from './signInLinkFormat'

const LINK = 'vudedir://auth#access_token=SECRET-1&refresh_token=SECRET-2&state=s1'

/** Every form in which a link is accepted. */
const ACCEPTED = [
  ['alone', LINK],
  ['in quotes', ` "'${LINK}'" `],
  ['as Windows passes it', `URL:${LINK}`],
  ['in capitals', LINK.replace('vudedir', 'VUDEDIR')],
  ['inside a longer argument', `--opened=${LINK}`],
  ['percent-encoded', encodeURIComponent(LINK)],
  ['percent-encoded inside a longer argument', `--opened=${encodeURIComponent(LINK)}`],
  ['with an encoded parameter name', LINK.replace('access_token', '%61ccess_token')],
  ['with a line break in a parameter name', LINK.replace('access_token', 'acc\ness_token')],
  ['in the query', LINK.replace('#', '?')],
] as const

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
})
afterEach(() => vi.restoreAllMocks())

describe('a sign-in link', () => {
  it.each(ACCEPTED)('is parsed %s, and its tokens stay out of the log', (_form, argument) => {
    expect(parseAuthDeepLink(argument)).toMatchObject({
      accessToken: 'SECRET-1',
      refreshToken: 'SECRET-2',
      state: 's1',
    })
    const logged = redactSignInTokens(argument)
    expect(logged).toMatch(/vudedir:\/\/auth/i)
    expect(logged).toContain('state=s1')
    expect(logged.match(/=\[redacted\]/g)).toHaveLength(2)
    expect(logged + JSON.stringify(vi.mocked(console.log).mock.calls)).not.toContain('SECRET')
  })

  it.each([
    ['another host', 'vudedir://settings#access_token=a&refresh_token=b'],
    ['one token only', 'vudedir://auth#access_token=a'],
    ['no link', 'https://example.com/#access_token=a&refresh_token=b'],
    ['a link that was encoded twice', encodeURIComponent(encodeURIComponent(LINK))],
    ['a broken escape', `%zz%41 ${encodeURIComponent(LINK)}`],
    ['no text', 5],
  ])('is refused: %s', (_case, input) => {
    expect(parseAuthDeepLink(input)).toBeNull()
  })

  it('uses defaults for missing parameters', () => {
    expect(parseAuthDeepLink('vudedir://auth#access_token=a&refresh_token=b')).toEqual({
      accessToken: 'a',
      refreshToken: 'b',
      expiresIn: 0,
      tokenType: 'bearer',
      event: 'magiclink',
      state: null,
    })
  })

  it('prefers the fragment to the query', () => {
    const link =
      'vudedir://auth?access_token=q1&refresh_token=q2&expires_in=9&type=signup&vudedir_state=old&state=new' +
      '#access_token=f1&refresh_token=f2&expires_in=3600'
    expect(parseAuthDeepLink(link)).toEqual({
      accessToken: 'f1',
      refreshToken: 'f2',
      expiresIn: 3600,
      tokenType: 'bearer',
      event: 'magiclink',
      state: 'new',
    })
  })

  it('redacts tokens in text that is not an accepted link', () => {
    expect(redactSignInTokens(encodeURIComponent(encodeURIComponent(LINK)))).not.toContain('SECRET')
    expect(redactSignInTokens('https://example.com/?access_token=SECRET&x=1')).toBe(
      'https://example.com/?access_token=[redacted]&x=1',
    )
    expect(redactSignInTokens('/home/me/app')).toBe('/home/me/app')
  })
})
