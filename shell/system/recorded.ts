/*
 * Answers for desktop features without showing anything: calls to the tray, the dock and
 * notifications are recorded, and system settings have fixed or test-supplied values. Tray menus
 * go through `showMenu`, which keeps them so that `chooseMenuItem` can click them under the place
 * `Tray`. Power and theme events have no source here; other code has to emit them on the exported
 * objects.
 */
import { EventEmitter } from 'node:events'
import { refuseUnknown } from '../missing'
import { record } from '../record'
import { takeAnswer } from './door'
import { type Menu, showMenu } from './menu'

/** Suspend and resume are emitted by tests. */
export const powerMonitor = refuseUnknown(new EventEmitter(), 'electron.powerMonitor')

export const nativeTheme = refuseUnknown(
  Object.assign(new EventEmitter(), {
    themeSource: 'system',
    shouldUseDarkColors: false,
    inForcedColorsMode: false,
  } satisfies Partial<Electron.NativeTheme>),
  'electron.nativeTheme',
)

let isTrusted = true

/** This and the dock are for tests that simulate macOS. All permissions are granted, unless a test withdraws one. */
export const systemPreferences = refuseUnknown(
  {
    isTrustedAccessibilityClient() {
      // An answer from a test stays in force until the next one: after a single `false`, later
      // calls without an answer also return `false`.
      isTrusted = (takeAnswer('systemPreferences.isTrustedAccessibilityClient') as boolean | undefined) ?? isTrusted
      return isTrusted
    },
    getMediaAccessStatus: () => 'granted',
  } satisfies Partial<Electron.SystemPreferences>,
  'electron.systemPreferences',
)

export const dock = refuseUnknown(
  {
    setIcon: (image) => record('dock.setIcon', image),
    show: async () => {},
  } satisfies Partial<Electron.Dock>,
  'electron.app.dock',
) as Electron.Dock

/** An invisible tray icon. Its menu is recorded as `Tray`, and tests can click its items. */
export class Tray extends EventEmitter implements Partial<Omit<Electron.Tray, keyof EventEmitter>> {
  private destroyed = false

  constructor(image: unknown) {
    super()
    // Only a path is recorded; an image object becomes `undefined`.
    record('Tray.constructor', typeof image === 'string' ? image : undefined)
  }

  setImage(image: unknown): void {
    record('Tray.setImage', typeof image === 'string' ? image : undefined)
  }

  setToolTip(text: string): void {
    record('Tray.setToolTip', text)
  }

  setContextMenu(menu: Electron.Menu | null): void {
    showMenu('Tray', menu as unknown as Menu | null)
  }

  isDestroyed(): boolean {
    return this.destroyed
  }

  destroy(): void {
    this.destroyed = true
    // Removing the menu as well means that its items can no longer be clicked under `Tray`.
    showMenu('Tray', null)
  }
}
refuseUnknown(Tray.prototype, 'electron.Tray')

export class Notification extends EventEmitter implements Partial<Omit<Electron.Notification, keyof EventEmitter>> {
  static isSupported(): boolean {
    return true
  }

  constructor(private readonly options: Electron.NotificationConstructorOptions = {}) {
    super()
  }

  show(): void {
    const { title, body, silent } = this.options
    record('Notification.show', { title, body, silent })
    // Emitted before `show` returns, so a listener must be attached beforehand.
    this.emit('show', {})
  }

  close(): void {
    this.emit('close', {})
  }
}
refuseUnknown(Notification.prototype, 'electron.Notification')
