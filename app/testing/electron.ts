/**
 * The stand-in for `electron` in every module test (see `setup.ts`). Import this file to control it or to inspect its
 * calls. Add a member here when the application starts using one.
 * Everything is reset before each test, including listeners and handlers, so register those in `beforeEach` or in the
 * test.
 */
import { EventEmitter } from 'node:events'
import os from 'node:os'
import path from 'node:path'
import { type Mock, vi } from 'vitest'
import { resetClipboard } from './testClipboard'

export { ClipboardItem, clipboard } from './testClipboard'

const resets: (() => void)[] = [resetClipboard]

export function resetElectron(): void {
  for (const reset of resets) reset()
}

/** An Electron module: an event emitter whose members are reset before each test. */
function electronModule<Members extends object>(members: Members): Members & EventEmitter {
  const emitter = Object.assign(new EventEmitter(), members)
  resets.push(() => {
    Object.assign(emitter, members).removeAllListeners()
    for (const member of Object.values(members)) {
      if (vi.isMockFunction(member)) member.mockReset()
      else if (member instanceof Map || member instanceof Set) member.clear()
      else if (Array.isArray(member)) member.length = 0
    }
  })
  return emitter
}

/** Mocks with the signatures of Electron's own methods. */
type Mocks<Real, Name extends keyof Real> = { [Key in Name]: Mock<Extract<Real[Key], (...args: never[]) => unknown>> }

function mocksOf<Real>() {
  return <Name extends keyof Real>(methods: Pick<Real, Name>): Mocks<Real, Name> =>
    Object.fromEntries(Object.entries(methods).map(([name, method]) => [name, vi.fn(method as never)])) as never
}

const nothing = () => {}

/** A test that writes files points `getPath` at a folder of its own. This one has what the others write in passing. */
export const filesFolder = path.join(os.tmpdir(), `vudedir-test-${process.pid}`)

export const app = electronModule({
  isPackaged: false,
  ...mocksOf<Electron.App>()({
    getAppPath: () => path.resolve('/app'),
    getPath: (name) => path.join(filesFolder, name),
    getVersion: () => '1.0.0',
    getLocale: () => 'en-US',
    isReady: () => true,
    whenReady: async () => {},
    getLoginItemSettings: () => ({ openAtLogin: false }) as Electron.LoginItemSettings,
    setLoginItemSettings: nothing,
    setUserTasks: () => true,
    quit: nothing,
    exit: nothing,
    relaunch: nothing,
  }),
})

export const shell = electronModule(
  mocksOf<Electron.Shell>()({ openExternal: async () => {}, showItemInFolder: () => {} }),
)

export const systemPreferences = electronModule(
  mocksOf<Electron.SystemPreferences>()({
    isTrustedAccessibilityClient: () => true,
    getMediaAccessStatus: () => 'granted',
    askForMediaAccess: async () => true,
  }),
)

export const net = electronModule(mocksOf<Electron.Net>()({ fetch: (input, init) => fetch(input, init) }))

/** Starts nothing by default; `localModels.ts` makes it run the real workers. */
export const utilityProcess = electronModule(
  mocksOf<typeof Electron.UtilityProcess>()({
    fork(script) {
      throw new Error(`The test does not expect ${script} to be started`)
    },
  }),
)

/** By default the user cancels the dialog. */
export const dialog = electronModule({
  showOpenDialog: vi.fn(async (_options: Electron.OpenDialogOptions) => ({
    canceled: true,
    filePaths: [] as string[],
  })),
  showSaveDialog: vi.fn(async (_options: Electron.SaveDialogOptions) => ({ canceled: true, filePath: '' })),
})

/** Only scrambles, so that a test can tell stored text from plain text. */
export const safeStorage = electronModule(
  mocksOf<Electron.SafeStorage>()({
    isEncryptionAvailable: () => true,
    encryptString: (text) => Buffer.from(`encrypted:${Buffer.from(text).toString('hex')}`),
    decryptString(bytes) {
      const [, hex] = /^encrypted:(.*)$/.exec(bytes.toString()) ?? []
      if (hex === undefined) throw new Error('Error while decrypting the ciphertext')
      return Buffer.from(hex, 'hex').toString()
    },
  }),
)
export const nativeImage = {
  createEmpty() {
    const representations: Electron.AddRepresentationOptions[] = []
    return {
      representations,
      addRepresentation: (options: Electron.AddRepresentationOptions) => void representations.push(options),
      isEmpty: () => representations.length === 0,
    }
  },
}

export const nativeTheme = electronModule({
  shouldUseDarkColors: false,
  inForcedColorsMode: false,
  shouldUseInvertedColorScheme: false,
})

export const Menu = electronModule({ buildFromTemplate: vi.fn() })

export class Tray extends EventEmitter {
  static latest: Tray | undefined
  readonly setImage = vi.fn()
  readonly setToolTip = vi.fn()
  readonly setContextMenu = vi.fn()

  constructor() {
    super()
    Tray.latest = this
  }
}
resets.push(() => {
  Tray.latest = undefined
})

export const powerMonitor = electronModule({})

const display = {
  id: 1,
  scaleFactor: 1,
  bounds: { x: 0, y: 0, width: 1920, height: 1080 },
  workArea: { x: 0, y: 0, width: 1920, height: 1040 },
} as Electron.Display

export const screen = electronModule(
  mocksOf<Electron.Screen>()({
    getAllDisplays: () => [display],
    getPrimaryDisplay: () => display,
    getDisplayMatching: () => display,
    getDisplayNearestPoint: () => display,
    getCursorScreenPoint: () => ({ x: 0, y: 0 }),
  }),
)

const hotkeys = new Map<string, () => void>()
const taken = new Set<string>()
const invalid = new Set<string>()
const suspension = { isOn: false }

export const globalShortcut = electronModule({
  /** What is registered, by accelerator. */
  hotkeys,
  /** Accelerators that belong to other programs. */
  taken,
  /** Accelerators that Electron cannot parse. */
  invalid,
  ...mocksOf<Electron.GlobalShortcut>()({
    register(accelerator, action) {
      if (invalid.has(accelerator)) throw new Error(`conversion failure from ${accelerator}`)
      if (suspension.isOn || taken.has(accelerator) || hotkeys.has(accelerator)) return false
      hotkeys.set(accelerator, action)
      return true
    },
    isRegistered: (accelerator) => hotkeys.has(accelerator),
    unregister: (accelerator) => void hotkeys.delete(accelerator),
    unregisterAll: () => hotkeys.clear(),
    isSuspended: () => suspension.isOn,
    setSuspended(isOn) {
      suspension.isOn = isOn
    },
  }),
})

type Handler = (event: object, ...args: unknown[]) => unknown
const handlers = new Map<string, Handler>()

export const ipcMain = electronModule({
  handlers,
  handle(channel: string, handler: Handler) {
    if (handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    handlers.set(channel, handler)
  },
})

const sent: unknown[][] = []
const answers = new Map<string, unknown>()

function answerTo(channel: string): unknown {
  const answer = answers.get(channel)
  if (answer instanceof Error) throw answer
  return answer
}

export const ipcRenderer = electronModule({
  /** The requests and messages of the bridge, without the synchronous ones. */
  sent,
  /** The main process's replies, by channel. An error value is thrown. */
  answers,
  send: (...message: unknown[]) => void sent.push(message),
  sendSync: answerTo,
  async invoke(channel: string, ...args: unknown[]) {
    sent.push([channel, ...args])
    return answerTo(channel)
  },
})

const exposed = new Map<string, unknown>()

export const contextBridge = electronModule({
  /** The globals that the page was given. */
  exposed,
  ...mocksOf<Electron.ContextBridge>()({
    exposeInMainWorld: (name, value) => void exposed.set(name, value),
    executeInMainWorld: ({ func, args = [] }) => func(...args),
  }),
})

export const webUtils = electronModule(mocksOf<Electron.WebUtils>()({ getPathForFile: () => '' }))

export const BrowserWindow = electronModule(mocksOf<typeof Electron.BrowserWindow>()({ getAllWindows: () => [] }))

export class Notification extends EventEmitter {
  static isSupported = vi.fn(() => true)
  static shown: Notification[] = []

  constructor(readonly options: Electron.NotificationConstructorOptions) {
    super()
  }

  show(): void {
    Notification.shown.push(this)
  }
}

resets.push(() => {
  Notification.isSupported.mockReset()
  Notification.shown = []
})
