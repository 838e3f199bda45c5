/*
 * Checks which links pass `checkedLink` and with what reason others are refused, then how
 * `openExternalLink` reports a failure of the system, using a mocked shell.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../testing/electron'
import { checkedLink, openExternalLink } from './externalLinks'

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue()
})

const PRODUCT = 'ms-windows-store://pdp/?productid='

// The link comes back trimmed but otherwise as written: the host is compared in lower case, yet
// its capitals are kept.
it.each([
  [' https://github.com/a ', 'https://github.com/a'],
  ['https://GIST.GitHub.com/', 'https://GIST.GitHub.com/'],
  ['mailto:hello@example.com', 'mailto:hello@example.com'],
  [`${PRODUCT}9NBLGGH4NNS1`, `${PRODUCT}9NBLGGH4NNS1`],
])('opens %j', (link, expected) => {
  expect(checkedLink(link, ['github.com'])).toBe(expected)
})

it.each([
  ['https://notgithub.com/', 'Unauthorized domain'],
  ['https://github.com@example.com/', 'Unauthorized domain'],
  ['https://github.com.example.com/', 'Unauthorized domain'],
  ['HTTPS://github.com/', 'Unauthorized protocol'],
  ['file:///etc/passwd', 'Unauthorized protocol'],
  ['https://', 'Invalid URL'],
  [`${PRODUCT}9NBLGGH4NNS`, 'Invalid Microsoft Store URL'],
  ['ms-windows-store://reviews/?productid=9NBLGGH4NNS1', 'Invalid Microsoft Store URL'],
  [undefined, 'Invalid URL type'],
])('refuses %j: %s', (link, reason) => {
  expect(() => checkedLink(link, ['github.com'])).toThrow(reason)
})

it('returns a short error when the system cannot open a link, and keeps the details for the log', async () => {
  const cause = new Error('xdg-open: no method available for opening')
  shell.openExternal.mockRejectedValueOnce(cause)
  // The catch turns the rejection into a value, so that message and cause can be checked together.
  const failure = await openExternalLink('https://github.com/a').catch((error) => error)
  expect(failure).toMatchObject({ message: 'The system could not open the link', cause })
})
