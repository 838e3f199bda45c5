import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { MenuEntry } from '../../shell/page/messages'
import type { Desk } from '.'

/** Call before the application starts. Records calls that Linux cannot show. Links are recorded instead of opened. */
export function keepShellRecord(desk: Desk) {
  const file = join(desk.home, 'record')
  writeFileSync(file, '')
  Object.assign(desk.environment, { SHELL_RECORD: file })

  /** The first argument of every call with this name. */
  function calls<Argument>(name: string): Argument[] {
    // The last line is empty, or is still being written.
    const lines = readFileSync(file, 'utf8').split('\n').slice(0, -1)
    return lines.map((line) => JSON.parse(line)).flatMap(({ call, args }) => (call === name ? [args[0]] : []))
  }
  const trayMenu = () => calls<MenuEntry[] | null>('Tray').at(-1) ?? []

  return {
    calls,
    trayMenu,
    trayLabels: () => trayMenu().map(({ label }) => label),
    chooseInTray: (label: string) => desk.door.send({ choose: ['Tray', label] }),
  }
}

/** Call before the application starts. Makes it behave as if installed on this platform. */
export function poseAsInstalled(desk: Desk, system: 'Windows' | 'Mac') {
  const pose = fileURLToPath(new URL(`poseAs${system}.cjs`, import.meta.url))
  Object.assign(desk.environment, {
    ELECTRON_FORCE_IS_PACKAGED: '1',
    NODE_OPTIONS: `--require "${pose}"`,
  })
}
