import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Desk } from '../../journeys/desk'

/**
 * Wraps the system's key sender so that it can fail a paste. Returns a function that makes the next paste fail; that in
 * turn returns a check for whether the failure has happened.
 */
export function installPasteRefusal({ home, environment }: Desk) {
  const programs = join(home, 'refusing')
  const wish = join(programs, 'wish')
  const sender = execFileSync('which', ['xdotool'], { encoding: 'utf8' }).trim()
  mkdirSync(programs)
  const script = `#!/bin/sh
case "$*" in *ctrl+v) [ -e ${wish} ] && rm ${wish} && exit 1 ;; esac
exec ${sender} "$@"
`
  writeFileSync(join(programs, 'xdotool'), script, { mode: 0o755 })
  environment.PATH = `${programs}:${environment.PATH}`
  return () => {
    writeFileSync(wish, '')
    return () => !existsSync(wish)
  }
}
