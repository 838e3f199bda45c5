import { EventEmitter, once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { raiseCancelable } from '../cancelable'
import { pageScript } from '../chromium/pageScript'
import { PageSession } from '../chromium/pageSession'
import { refuseUnknown, refuseUnknownEvents } from '../missing'
import { receiveMessage } from '../requests'
import { runtime } from '../runtime'
import type { DisplayClient } from '../x11/display'
import type { HostWindow } from '../x11/hostWindow'
import type { Bounds, WindowState } from '../x11/messages'
import type { WindowCommand } from '../x11/worker'
import { markDestroyed } from './destroyed'
import { centred } from './placement'
import { forget, nextWindowId, register, windows } from './registry'
import { WebContents } from './webContents'

const EVENTS = [
  ...['show', 'hide', 'focus', 'blur', 'move', 'moved', 'resize', 'resized', 'ready-to-show', 'close', 'closed'],
  ...['minimize', 'restore', 'maximize', 'unmaximize'],
]

const SETTLE_MS = 100
const HEAD_START_MS = 2000

/** Electron's `BrowserWindow`: a window on the display with one page in it. */
export class BrowserWindow extends EventEmitter implements Partial<Omit<Electron.BrowserWindow, keyof EventEmitter>> {
  readonly id = nextWindowId()
  private readonly contents: WebContents
  private readonly showsContent: Promise<unknown>
  private bounds: Bounds
  private state: WindowState = { minimized: false, maximized: false }
  private visible = false
  private focused = false
  private destroyed = false
  private onTop = false
  private opacity = 1
  private page: PageSession | undefined
  private settling: { timer: NodeJS.Timeout; reported?: Bounds } | undefined
  /** Commands queued until the X11 window exists. */
  private waiting: ((display: DisplayClient) => void)[] | null = []

  static getAllWindows(): BrowserWindow[] {
    return [...windows()]
  }

  static fromId(id: number): BrowserWindow | null {
    return windows().find((window) => window.id === id) ?? null
  }

  static fromWebContents(contents: Electron.WebContents): BrowserWindow | null {
    return windows().find((window) => window.webContents === contents) ?? null
  }

  static getFocusedWindow(): BrowserWindow | null {
    return windows().find((window) => window.focused) ?? null
  }

  constructor(private readonly options: Electron.BrowserWindowConstructorOptions = {}) {
    super()
    refuseUnknownEvents(this, 'electron.BrowserWindow', EVENTS)
    const size = { width: options.width ?? 800, height: options.height ?? 600 }
    const { x, y } = options
    this.bounds = x === undefined || y === undefined ? centred(size) : { x, y, ...size }
    const opened = this.open()
    this.contents = new WebContents(this.id, opened, receiveMessage)
    this.showsContent = opened.then((page) => once(page, 'contentPainted')).catch(() => {})
    if (options.transparent) this.tell('setPaintedAreas', [])
    if (options.skipTaskbar) this.setSkipTaskbar(true)
    if (options.alwaysOnTop) this.setAlwaysOnTop(true)
    if (options.opacity !== undefined) this.setOpacity(options.opacity)
    if (options.show !== false) this.show()
    register(this)
  }

  private async open(): Promise<PageSession> {
    const { display } = runtime()
    const browser = await runtime().browser()
    await this.letFirstWindowLoad()
    const page = await browser.openPage()
    const { frame = true, focusable = true, resizable = true, minWidth = 1, minHeight = 1 } = this.options
    const minimumSize = { width: minWidth, height: minHeight }
    const look = { frame, focusable, resizable, minimumSize, className: runtime().applicationName, pid: process.pid }
    display.tell('host', this.id, page.content, { bounds: this.bounds, ...look })
    for (const command of this.waiting ?? []) command(display)
    this.waiting = null
    const script = pageScript(this.options.webPreferences?.preload, this.options.transparent === true)
    const session = await PageSession.prepare(browser.protocol, page, script)
    this.page = session
    session.once('painted', () => this.emit('ready-to-show'))
    session.once('gone', this.finish)
    if (this.destroyed) session.close()
    return session
  }

  /** Opening a window blocks Chromium far longer than it does Electron, which would stall the first window's requests. */
  private async letFirstWindowLoad(): Promise<void> {
    const [first] = windows()
    if (!first || first === this || !first.webContents.isLoading()) return
    await Promise.race([first.showsContent, delay(HEAD_START_MS, undefined, { ref: false })])
  }

  private tell<Name extends WindowCommand>(command: Name, ...values: Parameters<HostWindow[Name]>): void {
    this.whenThere((display) => display.tellWindow(this.id, command, ...values))
  }

  private whenThere = (command: (display: DisplayClient) => void): void => {
    if (this.waiting) this.waiting.push(command)
    else command(runtime().display)
  }

  /** The browser's id for the main frame. */
  get frameId(): string | undefined {
    return this.page?.mainFrame
  }

  filePaths(count: number): Promise<string[]> | undefined {
    return this.page?.filePaths(count)
  }

  get webContents(): Electron.WebContents {
    return this.contents as unknown as Electron.WebContents
  }

  loadURL(url: string): Promise<void> {
    return this.contents.loadURL(url)
  }

  loadFile(path: string, options?: Electron.LoadFileOptions): Promise<void> {
    return this.contents.loadFile(path, options)
  }

  reload(): void {
    this.contents.reload()
  }

  show(): void {
    this.reveal(true)
  }

  showInactive(): void {
    this.reveal(false)
  }

  private reveal(activate: boolean): void {
    this.tell('show', activate)
    if (this.visible) return
    this.visible = true
    this.emit('show')
  }

  hide(): void {
    if (!this.visible) return
    this.visible = false
    this.tell('hide')
    this.emit('hide')
  }

  focus(): void {
    this.tell('activate')
  }

  blur(): void {
    this.whenThere((display) => display.tell('leave', this.id))
  }

  minimize(): void {
    this.tell('minimize')
  }

  maximize(): void {
    if (!this.visible) this.show()
    this.tell('setMaximized', true)
  }

  unmaximize(): void {
    this.tell('setMaximized', false)
  }

  restore(): void {
    if (this.state.minimized) this.tell('show', true)
    else this.unmaximize()
  }

  isVisible(): boolean {
    return this.visible
  }

  isMinimized(): boolean {
    return this.state.minimized
  }

  isMaximized(): boolean {
    return this.state.maximized
  }

  isFocused(): boolean {
    return this.focused
  }

  isDestroyed(): boolean {
    return this.destroyed
  }

  getBounds(): Electron.Rectangle {
    return { ...this.bounds }
  }

  setBounds(change: Partial<Electron.Rectangle>): void {
    const fraction = Object.values(change).find((value) => !Number.isInteger(value))
    // Electron only accepts integers. Without this check, the mistake would go unnoticed on Linux.
    if (fraction !== undefined) throw new TypeError(`Error processing argument, conversion failure from ${fraction}`)
    const next = { ...this.bounds, ...change }
    this.tell('place', next)
    this.moveTo(next)
    clearTimeout(this.settling?.timer)
    this.settling = { timer: setTimeout(this.settle, SETTLE_MS).unref() }
  }

  getPosition(): number[] {
    return [this.bounds.x, this.bounds.y]
  }

  setPosition(x: number, y: number): void {
    this.setBounds({ x, y })
  }

  getSize(): number[] {
    return [this.bounds.width, this.bounds.height]
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height })
  }

  getContentBounds(): Electron.Rectangle {
    return this.getBounds()
  }

  getContentSize(): number[] {
    return this.getSize()
  }

  setContentSize(width: number, height: number): void {
    this.setSize(width, height)
  }

  center(): void {
    this.setBounds(centred(this.bounds))
  }

  getOpacity(): number {
    return this.opacity
  }

  setOpacity(opacity: number): void {
    this.opacity = Math.min(Math.max(opacity, 0), 1)
    this.tell('setOpacity', this.opacity)
  }

  setShape(rectangles: Electron.Rectangle[]): void {
    const areas = rectangles.map(({ x, y, width, height }) => [x, y, width, height] as [number, number, number, number])
    this.tell('setShape', areas.length > 0 ? areas : null)
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    this.tell('letPointerThrough', ignore)
  }

  isAlwaysOnTop(): boolean {
    return this.onTop
  }

  setAlwaysOnTop(flag: boolean): void {
    this.onTop = flag
    this.tell('setState', 'ABOVE', flag)
  }

  setSkipTaskbar(skip: boolean): void {
    this.tell('setState', 'SKIP_TASKBAR', skip)
  }

  setVisibleOnAllWorkspaces(visible: boolean): void {
    this.tell('setState', 'STICKY', visible)
  }

  moveTop(): void {
    this.tell('moveTop')
  }

  close(): void {
    if (!raiseCancelable(this, 'close')) this.destroy()
  }

  destroy(): void {
    this.page?.close()
    this.finish()
  }

  /** A field, because methods throw once the window is destroyed. */
  private finish = (): void => {
    if (this.destroyed) return
    this.destroyed = true
    // Pending commands no longer matter.
    if (this.waiting) this.waiting = []
    this.whenThere((display) => display.tell('release', this.id))
    this.contents.end()
    forget(this)
    markDestroyed(this)
    this.emit('closed')
  }

  /** Internal: takes what the display reports. Right after a move, it may still report the previous one. */
  onBounds(bounds: Bounds): void {
    if (this.settling) this.settling.reported = bounds
    else this.moveTo(bounds)
  }

  private settle = (): void => {
    const reported = this.settling?.reported
    this.settling = undefined
    if (reported && !this.destroyed) this.moveTo(reported)
  }

  private moveTo(bounds: Bounds): void {
    const before = this.bounds
    this.bounds = bounds
    if (before.x !== bounds.x || before.y !== bounds.y) {
      this.emit('move')
      this.emit('moved')
    }
    if (before.width !== bounds.width || before.height !== bounds.height) {
      this.emit('resize')
      this.emit('resized')
    }
  }

  onState(state: WindowState): void {
    const before = this.state
    this.state = state
    if (state.minimized !== before.minimized) this.emit(state.minimized ? 'minimize' : 'restore')
    if (state.maximized !== before.maximized) this.emit(state.maximized ? 'maximize' : 'unmaximize')
  }

  onFocus(focused: boolean): void {
    if (focused === this.focused) return
    this.focused = focused
    this.emit(focused ? 'focus' : 'blur')
  }
}
refuseUnknown(BrowserWindow.prototype, 'electron.BrowserWindow')
