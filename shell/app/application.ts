/*
 * Implements the application object on an event emitter, with its state held in the variables of
 * one closure. `begin` announces readiness. `quit` asks the listeners and windows first, and then
 * `end` emits `quit`, closes the browser and exits the process; `exit` goes to `end` directly.
 * Calls that would change the desktop, such as those for the login item or the task list, are
 * recorded instead of carried out.
 */
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { raiseCancelable } from '../cancelable'
import { refuseUnknown, refuseUnknownEvents } from '../missing'
import { record } from '../record'
import { dock } from '../system/recorded'
import { createCommandLine } from './browserSwitches'
import { Paths } from './paths'
import { SingleInstance } from './singleInstance'

const EVENTS = [
  ...['ready', 'window-all-closed', 'before-quit', 'will-quit', 'quit', 'second-instance'],
  // Emitted by tests.
  ...['activate', 'open-url', 'open-file'],
]

interface Options {
  /** The application's folder, with its package.json. */
  folder: string
  program: string
  switches: readonly string[]
  closeAllWindows: () => boolean
  closeBrowser: () => Promise<void>
}

export type Application = ReturnType<typeof createApplication>

/** Electron's `app`. `begin` is internal to the shell and emits `ready`. */
export function createApplication(options: Options) {
  const description = JSON.parse(readFileSync(join(options.folder, 'package.json'), 'utf8'))
  let name: string = description.productName ?? description.name
  // Copied before the application can change `name`, so a later rename does not move the user data
  // folder.
  const userDataName = name
  const paths = new Paths(() => userDataName, options.program)
  const givenFolder = options.switches.find((value) => value.startsWith('--user-data-dir='))
  if (givenFolder) paths.setPath('userData', givenFolder.slice('--user-data-dir='.length))

  const browserSwitches = createCommandLine(options.switches)
  let instance: SingleInstance | undefined
  let quitting = false
  let relaunch: { args: string[]; execPath: string } | undefined
  let markReady = () => {}
  const ready = new Promise<void>((resolve) => {
    markReady = resolve
  })
  let isReady = false

  // Listeners of `quit` run before the browser is told to close. A failure to close it is
  // swallowed, because the process must exit in any case.
  const end = async (code: number) => {
    app.emit('quit', {}, code)
    await options.closeBrowser().catch(() => {})
    process.exit(code)
  }

  const members = {
    dock: process.platform === 'darwin' ? dock : undefined,
    isPackaged: 'ELECTRON_FORCE_IS_PACKAGED' in process.env,
    commandLine: browserSwitches.commandLine,
    get name() {
      return name
    },
    set name(value: string) {
      name = value
    },
    getName: () => name,
    setName: (value: string) => {
      name = value
    },
    getVersion: (): string => description.version ?? process.versions.electron ?? '',
    getAppPath: () => options.folder,
    getPath: (key: string) => paths.get(key),
    setPath: (key: string, path: string) => paths.setPath(key, path),
    // `en-GB` becomes `en-US`, while `de-DE` stays as it is.
    getLocale: () => (locale().split('-')[0] === 'en' ? 'en-US' : locale()),
    getSystemLocale: () => locale(),
    getPreferredSystemLanguages: () => [locale()],

    isReady: () => isReady,
    whenReady: () => ready,
    quit: () => {
      // `quitting` is set only after `before-quit` has passed, so a cancelled quit can be tried
      // again.
      if (quitting || raiseCancelable(app, 'before-quit')) return
      quitting = true
      // A window that refuses to close keeps the application running. Closing the others must not trigger another quit.
      if (!options.closeAllWindows() || raiseCancelable(app, 'will-quit')) setImmediate(() => (quitting = false))
      else void end(0)
    },
    exit: (code = 0) => {
      // Skips `before-quit`, the windows and `will-quit`. The flag keeps windows that close on the
      // way from starting a quit of their own.
      quitting = true
      void end(code)
    },
    relaunch: ({ args = process.argv.slice(1), execPath = options.program } = {}) => {
      record('app.relaunch', { args, execPath })
      // Nothing starts before the process exits. Repeated calls replace the arguments but add no
      // second listener, so one new process starts, with the last arguments given.
      if (!relaunch) process.once('exit', startAgain)
      relaunch = { args, execPath }
    },

    requestSingleInstanceLock: (additionalData: Record<string, unknown> = {}) => {
      // The lock belongs to the user data folder as it is at the first request; a path set later
      // does not move it. Waiting for `ready` keeps `second-instance` from being emitted before
      // the application has started.
      instance ??= new SingleInstance(paths.get('userData'), (second) =>
        ready.then(() => app.emit('second-instance', {}, second.argv, second.workingDirectory, second.additionalData)),
      )
      return instance.request(additionalData)
    },
    hasSingleInstanceLock: () => instance?.held ?? false,
    releaseSingleInstanceLock: () => instance?.release(),

    disableHardwareAcceleration: () => members.commandLine.appendSwitch('disable-gpu'),
    focus: () => record('app.focus'),
    setAppUserModelId: (id: string) => record('app.setAppUserModelId', id),
    setAsDefaultProtocolClient: (scheme: string, path?: string, args?: string[]) => {
      record('app.setAsDefaultProtocolClient', scheme, path, args)
      return true
    },
    setUserTasks: (tasks: Electron.Task[]) => {
      record('app.setUserTasks', tasks)
      return true
    },
    runningUnderARM64Translation: false,
    getLoginItemSettings: (): Electron.LoginItemSettings => ({
      openAtLogin: opensAtLogin,
      wasOpenedAtLogin: false,
      status: opensAtLogin ? 'enabled' : 'not-registered',
      executableWillLaunchAtLogin: opensAtLogin,
      launchItems: [],
    }),
    setLoginItemSettings: (settings: Electron.Settings) => {
      record('app.setLoginItemSettings', settings)
      opensAtLogin = settings.openAtLogin ?? false
    },
  } satisfies Partial<Electron.App>
  let opensAtLogin = false

  const startAgain = () => {
    if (!relaunch) return
    // The lock has to be free before the new process asks for it, as this one is still running its
    // exit handlers.
    instance?.release()
    // Stays in the same process group, so that Ctrl+C in the terminal still reaches it.
    spawn(relaunch.execPath, relaunch.args, { stdio: 'inherit' }).unref()
  }

  // Copying descriptors keeps `name` a live getter and setter; `Object.assign` would store the
  // value it has now.
  const app = Object.defineProperties(new EventEmitter(), Object.getOwnPropertyDescriptors(members)) as EventEmitter &
    typeof members
  refuseUnknownEvents(app, 'electron.app', EVENTS)
  const begin = () => {
    isReady = true
    // Listeners of `ready` find `isReady()` true, and they run before code that awaits
    // `whenReady()`.
    app.emit('ready', {}, {})
    markReady()
  }
  const allWindowsClosed = () => {
    if (quitting) return
    // With a listener, the application decides whether to go on without windows; with none, it
    // quits.
    if (app.listenerCount('window-all-closed') > 0) app.emit('window-all-closed')
    else app.quit()
  }
  return { app: refuseUnknown(app, 'electron.app'), browserSwitches: browserSwitches.list, begin, allWindowsClosed }
}

function locale(): string {
  return Intl.DateTimeFormat().resolvedOptions().locale
}
