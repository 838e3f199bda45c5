import { closeSync, existsSync, mkdirSync, mkdtempSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { savePicture, startDisplay } from './display'
import { press } from './keyboard'
import { click, type MouseButton, type Place } from './mouse'
import { endProgramsAtHome } from './programs'
import { startSecretService } from './secretService'
import { createMicrophone, startSound } from './sound'
import { openTextWindow } from './textWindow'
import { until } from './until'

export type Desk = Awaited<ReturnType<typeof openDesk>>

/**
 * A person's computer, new and empty: home folder, screen, keyboard, sound and keyring are its own, so that several
 * work side by side.
 */
export async function openDesk() {
  const home = mkdtempSync(join(tmpdir(), 'desk-'))
  const runtime = join(home, 'run')
  mkdirSync(runtime, { mode: 0o700 })
  const output = openSync(join(home, 'output.txt'), 'a')
  const links = join(home, 'links.txt')
  // The default browser, as far as anybody can tell: it keeps the links that it is asked to open.
  const programs = join(home, 'bin')
  mkdirSync(programs)
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$1" >> ${links}\n`, { mode: 0o755 })

  const bare = { PATH: `${programs}:${process.env.PATH}`, LANG: 'C.UTF-8', HOME: home, XDG_RUNTIME_DIR: runtime }
  const [display, sound, bus] = await Promise.all([
    startDisplay(bare),
    startSound(bare, runtime),
    startSecretService(bare, runtime),
  ])
  const environment = { ...bare, DISPLAY: display, PULSE_SERVER: sound, DBUS_SESSION_BUS_ADDRESS: bus }

  return {
    home,
    /** What every program of this computer is started with. */
    environment,
    /** A file for what the programs print. */
    output,
    logs: ['output.txt', '.config/vudedir/logs/startup.log', '.config/Vudedir/logs/main.log'].map((log) =>
      join(home, log),
    ),
    /** The links that went to the default browser. */
    openedLinks: () => (existsSync(links) ? readFileSync(links, 'utf8').trim().split('\n') : []),
    microphone: createMicrophone(environment, runtime),
    press: (...keys: string[]) => press(environment, ...keys),
    click: (place: Place, button?: MouseButton) => click(environment, place, button),
    openTextWindow: () => openTextWindow(environment, runtime),
    savePicture: (file: string) => savePicture(environment, file),
    async close() {
      await endProgramsAtHome(home)
      closeSync(output)
      // A browser's helpers end by themselves, a moment later, and write until then.
      await until(`${home} to be gone`, () => {
        try {
          rmSync(home, { recursive: true, force: true })
          return true
        } catch {
          return false
        }
      })
    },
  }
}
