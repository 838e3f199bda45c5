import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** A fake default browser that records the links it is asked to open. */
export function installDefaultBrowser(folder: string) {
  const links = join(folder, 'links')
  const programs = join(folder, 'bin')
  mkdirSync(programs)
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$1" >> ${links}\n`, { mode: 0o755 })
  return {
    /** Has to come first in PATH. */
    programs,
    openedLinks: () => (existsSync(links) ? readFileSync(links, 'utf8').trim().split('\n') : []),
  }
}
