import { createHash } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Puts a macOS update into the backend's public bucket "versions", as a release does. Returns the ZIP's path. */
export function publishUpdate(filesFolder: string, version: string, zip: Buffer): string {
  const folder = join(filesFolder, 'versions')
  const name = `Vudedir-${version}.zip`
  const description = [
    `version: ${version}`,
    'files:',
    `  - url: ${name}`,
    `    sha512: ${createHash('sha512').update(zip).digest('base64')}`,
    `    size: ${zip.length}`,
    `releaseDate: '${new Date().toISOString()}'`,
  ]
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, name), zip)
  writeFileSync(join(folder, 'latest-mac.yml'), description.join('\n'))
  return join(folder, name)
}
