/*
 * Checks which address wins when a policy offers several, and how links are taken out of a
 * message. The Windows rows drop the preferred field one by one, so each shows the next choice in
 * line.
 */
import { expect, it } from 'vitest'
import { buildUpdateLinks, extractMarkdownLinks } from './updateLinks'
import type { VersionPolicy } from './versionControl'

/**
 * The second link is the one chosen on Windows, because its text matches "microsoft" in any case.
 * Its position does not matter.
 */
const links = [
  { text: 'Notes', url: 'https://example.com/notes' },
  { text: 'Get it from MICROSOFT', url: 'https://example.com/store' },
]
const empty = { windowsStoreUri: '', windowsStoreLink: '', windowsStoreProductId: '', macDownloadUrl: '', links: [] }

it.each<[string, Partial<VersionPolicy>, string[]]>([
  ['win32', { windowsStoreUri: 'uri', windowsStoreLink: 'link', windowsStoreProductId: 'ID', links }, ['uri']],
  ['win32', { windowsStoreLink: 'link', windowsStoreProductId: 'ID', links }, ['link']],
  ['win32', { windowsStoreProductId: 'ID', links }, ['ms-windows-store://pdp/?productid=ID']],
  ['win32', { links }, ['https://example.com/store']],
  ['win32', {}, []],
  ['darwin', { macDownloadUrl: 'image', downloadBaseUrl: 'https://files' }, ['image']],
  ['darwin', { downloadBaseUrl: 'https://files/' }, ['https://files/vudedir-latest-arm64.dmg']],
  ['linux', { macDownloadUrl: 'image', links }, links.map(({ url }) => url)],
])('on %s, %j leads to %j', (platform, policy, expected) => {
  const built = buildUpdateLinks({ ...empty, ...policy } as VersionPolicy, platform, 'arm64')
  expect(built.map(({ url }) => url)).toEqual(expected)
})

it('strips every link from a message', () => {
  // The parentheses around the second link are part of the sentence and stay, since only those
  // directly after a bracketed text belong to a link.
  expect(extractMarkdownLinks('See [one](a) (or [two](b)).')).toEqual({
    cleanMessage: 'See one (or two).',
    links: [
      { text: 'one', url: 'a' },
      { text: 'two', url: 'b' },
    ],
  })
})
