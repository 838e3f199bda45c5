import { closeSync, mkdirSync, mkdtempSync, openSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isRunning } from '../../scripts/isRunning'
import { installDefaultBrowser } from './defaultBrowser'
import { savePicture, startDisplay } from './display'
import { createDoor } from './door'
import { focusedWindow, press, switchToWindow, tapTwice } from './keyboard'
import { click, hold, letGo, type MouseButton, type Place, pointAt } from './mouse'
import { endProgramsAtHome, programsAtHome } from './programs'
import { startSecretService } from './secretService'
import { createMicrophone, startSound } from './sound'
import { openTextWindow } from './textWindow'

export type Desk = Awaited<ReturnType<typeof openDesk>>

/**
 * A fresh, isolated desktop with its own home folder, display, keyboard, audio and keyring, so that several can run in
 * parallel.
 */
export async function openDesk() {
  const home = mkdtempSync(join(tmpdir(), `desk-${process.pid}-`))
  const remove = () => clear(home)
  process.once('exit', remove)
  const runtime = join(home, 'run')
  mkdirSync(runtime, { mode: 0o700 })
  const output = openSync(join(home, 'output.txt'), 'a')
  const { programs, openedLinks } = installDefaultBrowser(runtime)
  const folders = { HOME: home, XDG_RUNTIME_DIR: runtime, TMPDIR: runtime }
  const bare = { PATH: `${programs}:${process.env.PATH}`, LANG: 'C.UTF-8', ...folders }
  const [display, sound, bus] = await Promise.all([
    startDisplay(bare),
    startSound(bare, runtime),
    startSecretService(bare, runtime),
  ])
  const door = createDoor(runtime)
  const environment = {
    ...bare,
    SHELL_DOOR: door.path,
    DISPLAY: display.address,
    PULSE_SERVER: sound,
    DBUS_SESSION_BUS_ADDRESS: bus,
  }

  return {
    home,
    /** The environment of every program on this desk. */
    environment,
    /** Extra launch options for the application: browser switches, host rules and arguments. */
    shortcut: { switches: [] as string[], hostRules: [] as string[], args: [] as string[] },
    /** A file for the programs' output. */
    output,
    logs: ['output.txt', 'letter.log', '.config/vudedir/logs/startup.log', '.config/Vudedir/logs/main.log'].map((log) =>
      join(home, log),
    ),
    /** The links that went to the default browser. */
    openedLinks,
    /** The number of processes on this desk, including the desk's own. */
    countPrograms: () => programsAtHome(home).length,
    /**
     * Does what a keyboard cannot do here: completes system dialogs, emits system events and clicks tray menu items.
     */
    door,
    focusedWindow: () => focusedWindow(environment),
    switchToWindow: (title: string) => switchToWindow(environment, title),
    microphone: createMicrophone(environment, runtime),
    press: (...keys: string[]) => press(environment, ...keys),
    tapTwice: (key: string) => tapTwice(environment, key),
    pointAt: (place: Place) => pointAt(environment, place),
    click: (place: Place, button?: MouseButton) => click(environment, place, button),
    hold: () => hold(environment),
    letGo: () => letGo(environment),
    openTextWindow: () => openTextWindow(environment, runtime, join(home, 'letter.log')),
    savePicture: (file: string) => savePicture(environment, file),
    async close() {
      remove()
      process.off('exit', remove)
      display.stop()
      closeSync(output)
    },
  }
}

/** Removes the desks of processes that were killed. */
export function clearAbandonedDesks() {
  for (const name of readdirSync(tmpdir())) {
    const folder = join(tmpdir(), name)
    const owner = /^desk-(\d+)-/.exec(name)?.[1]
    if (!owner || isRunning(Number(owner)) || !isOwn(folder)) continue
    clear(folder)
  }
}

function clear(desk: string) {
  endProgramsAtHome(desk)
  rmSync(desk, { recursive: true, force: true })
}

/** Another user's desks cannot be removed. */
const isOwn = (folder: string) => statSync(folder, { throwIfNoEntry: false })?.uid === process.getuid?.()
