/*
 * Checks the joined feed with the update client's own code: it is parsed, its addresses are
 * resolved, and the files for one kind of processor are chosen. Each kind must get its own zip and
 * dmg, with the digest and size unchanged.
 */
import { MacUpdater } from 'electron-updater'
import { parseUpdateInfo, resolveFiles } from 'electron-updater/out/providers/Provider.js'
import { expect, it } from 'vitest'
import { joinUpdateFeeds } from './joinUpdateFeeds'

/**
 * One build's feed. The top-level `path` and `sha512` repeat the first file.
 */
const feedOf = (...files: string[]) => `version: 1.2.0
files:
${files.map((name) => `  - url: ${name}\n    sha512: digest/${name}==\n    size: 5`).join('\n')}
path: ${files[0]}
sha512: digest/${files[0]}==
releaseDate: '2026-12-27T00:00:00.000Z'
`

/**
 * Makes the client's own selection callable from the test, so the rule is not copied here.
 */
class Client extends MacUpdater {
  static readonly choose = MacUpdater.filterFilesForArch
}

it.each([
  [true, 'Vudedir-1.2.0-arm64.zip'],
  [false, 'Vudedir-1.2.0-x64.zip'],
])('offers each kind of Mac its own files (Apple processor: %s)', (isArm, expected) => {
  const joined = joinUpdateFeeds([
    feedOf('Vudedir-1.2.0-arm64.zip', 'Vudedir-1.2.0-arm64.dmg'),
    feedOf('Vudedir-1.2.0-x64.zip', 'Vudedir-1.2.0-x64.dmg'),
  ])
  const address = new URL('https://files.example/latest-mac.yml')
  const info = parseUpdateInfo(joined, 'latest-mac.yml', address)
  expect(info.version).toBe('1.2.0')
  const files = Client.choose(resolveFiles(info, address), isArm)
  expect(files.map(({ info }) => info)).toEqual([
    { url: expected, sha512: `digest/${expected}==`, size: 5 },
    expect.objectContaining({ url: expected.replace('zip', 'dmg') }),
  ])
})
