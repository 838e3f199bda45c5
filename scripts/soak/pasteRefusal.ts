import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Desk } from '../../journeys/desk'

/**
 * Puts a key sender before the system's own that can refuse to send Paste. Answers a function that has it refuse the next one; that
 * answers whether it has done so.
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
