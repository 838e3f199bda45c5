import { setTimeout as delay } from 'node:timers/promises'
import x11, { type Rectangle, type ShapeExtension } from 'x11'
import { ask, type Connection } from './connection'
import { DragRelay } from './dragRelay'
import type { Bounds, HostOptions, WindowState } from './messages'

const REVERT_TO_PARENT = 2
const USER_POSITION_AND_SIZE = 1 | 2
const MINIMUM_AND_MAXIMUM_SIZE = 16 | 32
/** Leaves the screen content in place until the page draws: a background would flash before each notice. */
const NO_BACKGROUND = { backgroundPixmap: 0 }

/** Window managers forget these states when a window is hidden, so they are set again before it is shown. */
const LASTING_STATES = ['ABOVE', 'SKIP_TASKBAR', 'SKIP_PAGER', 'STICKY'] as const
export type LastingState = (typeof LASTING_STATES)[number]

/**
 * Chromium ignores a resize that coincides with its window being shown or hidden, and the page keeps its old size. This
 * delay separates the two, and lets the page draw at its new size before it becomes visible.
 */
const APART_MS = 50

/**
 * The X11 window that hosts Chromium's window. Because we own it, it can start hidden, and the window manager's close
 * request goes to the application instead of Chromium.
 */
export class HostWindow {
  readonly id: number
  readonly drags: DragRelay
  /** The next operation waits for this. */
  lastCommand = Promise.resolve()
  private readonly states = new Set<LastingState>()
  private shown = false
  private askedShape: Rectangle[] | null = null
  private paintedAreas: Rectangle[] | null = null
  private fitted = { width: 0, height: 0 }
  private fitting: NodeJS.Timeout | undefined
  private resizedAt = 0
  private appearedOrWentAt = 0

  constructor(
    private readonly x: Connection,
    private readonly shape: ShapeExtension,
    readonly content: number,
    private readonly options: HostOptions,
  ) {
    const { bounds } = options
    this.id = x.client.AllocID()
    const eventMask = x11.eventMask.StructureNotify | x11.eventMask.SubstructureNotify | x11.eventMask.PropertyChange
    const values = { eventMask, ...NO_BACKGROUND }
    x.client.CreateWindow(this.id, x.root, bounds.x, bounds.y, bounds.width, bounds.height, 0, 0, 1, 0, values)
    x.client.ChangeWindowAttributes(content, { eventMask: x11.eventMask.PropertyChange })
    x.client.ReparentWindow(content, this.id, 0, 0)
    this.drags = new DragRelay(x, this.id, content)
    this.describe()
    this.fitContent(bounds)
  }

  private describe(): void {
    const { x, id, options } = this
    x.setProperty(id, 'WM_CLASS', 'STRING', `${options.className.toLowerCase()}\0${options.className}\0`)
    x.setProperty(id, '_NET_WM_PID', 'CARDINAL', [options.pid])
    x.setProperty(id, '_NET_WM_WINDOW_TYPE', 'ATOM', [x.atom('_NET_WM_WINDOW_TYPE_NORMAL')])
    // Have the window manager ask us to take the focus instead of giving it to the outer window. Focus passing through
    // the outer window would close any open menu in the page.
    const flagsAndInput = [1, 0, 0, 0, 0, 0, 0, 0, 0]
    x.setProperty(id, 'WM_HINTS', 'WM_HINTS', flagsAndInput)
    const protocols = [x.atom('WM_DELETE_WINDOW'), ...(options.focusable ? [x.atom('WM_TAKE_FOCUS')] : [])]
    x.setProperty(id, 'WM_PROTOCOLS', 'ATOM', protocols)
    if (!options.frame) x.setProperty(id, '_MOTIF_WM_HINTS', '_MOTIF_WM_HINTS', [2, 0, 0, 0, 0])
    this.writeSizeHints(options.bounds)
    void this.copyTitle()
  }

  private writeSizeHints(bounds: Bounds): void {
    const fixed = !this.options.resizable
    const least = fixed ? bounds : this.options.minimumSize
    const flags = USER_POSITION_AND_SIZE | (fixed ? MINIMUM_AND_MAXIMUM_SIZE : 16)
    const most = fixed ? [bounds.width, bounds.height] : [0, 0]
    const hints = [flags, bounds.x, bounds.y, bounds.width, bounds.height, least.width, least.height, ...most]
    this.x.setProperty(this.id, 'WM_NORMAL_HINTS', 'WM_SIZE_HINTS', [...hints, ...Array(9).fill(0)])
  }

  async copyTitle(): Promise<void> {
    const title = (await this.x.property(this.content, '_NET_WM_NAME')).toString()
    this.x.setProperty(this.id, '_NET_WM_NAME', 'UTF8_STRING', title)
    this.x.setProperty(this.id, 'WM_NAME', 'STRING', title)
  }

  place(bounds: Bounds): void {
    this.writeSizeHints(bounds)
    this.x.client.ConfigureWindow(this.id, bounds)
    if (this.isNewSize(bounds)) this.resizedAt = performance.now()
  }

  private isNewSize({ width, height }: Bounds): boolean {
    return width !== this.fitted.width || height !== this.fitted.height
  }

  /** Makes Chromium's window fill the outer one and tells it its screen position, which it needs to place menus. */
  fitContent(bounds: Bounds): void {
    clearTimeout(this.fitting)
    if (this.isNewSize(bounds)) {
      const now = performance.now()
      this.resizedAt = Math.max(now, this.appearedOrWentAt + APART_MS)
      if (this.resizedAt > now) {
        this.fitting = setTimeout(() => this.fitContent(bounds), this.resizedAt - now)
        return
      }
    }
    const { x, y, width, height } = bounds
    this.fitted = { width, height }
    const { client } = this.x
    client.ConfigureWindow(this.content, { x: 0, y: 0, width, height })
    client.SendEvent(this.content, 0, x11.eventMask.StructureNotify, {
      name: 'ConfigureNotify',
      wid: this.content,
      wid1: this.content,
      aboveSibling: 0,
      x,
      y,
      width,
      height,
      borderWidth: 0,
      overrideRedirect: 0,
    })
  }

  async positionOnScreen(): Promise<{ x: number; y: number }> {
    const { destX, destY } = await ask<{ destX: number; destY: number }>((reply) =>
      this.x.client.TranslateCoordinates(this.id, this.x.root, 0, 0, reply),
    )
    return { x: destX, y: destY }
  }

  /** Call before showing or hiding the window. */
  private async settleSize(): Promise<void> {
    const remaining = () => this.resizedAt + APART_MS - performance.now()
    while (remaining() > 0) await delay(remaining())
    this.appearedOrWentAt = performance.now()
  }

  async show(activate: boolean): Promise<void> {
    if (!this.shown) await this.settleSize()
    const states = [...this.states].map((state) => this.x.atom(`_NET_WM_STATE_${state}`))
    if (!this.shown) this.x.setProperty(this.id, '_NET_WM_STATE', 'ATOM', states)
    // A window with a user time of 0 is shown without taking the focus.
    if (activate) this.x.removeProperty(this.id, '_NET_WM_USER_TIME')
    else this.x.setProperty(this.id, '_NET_WM_USER_TIME', 'CARDINAL', [0])
    // Chromium has set a background on its window in the meantime.
    this.x.client.ChangeWindowAttributes(this.content, NO_BACKGROUND)
    this.shown = true
    this.x.client.MapWindow(this.id)
    if (activate) this.activate()
  }

  async hide(): Promise<void> {
    await this.settleSize()
    this.shown = false
    this.x.client.UnmapWindow(this.id)
    // The window manager must be told explicitly that the window is withdrawn: a minimised one is already unmapped.
    const withdrawn = { name: 'UnmapNotify', event: this.x.root, wid: this.id, fromConfigure: 0 }
    const mask = x11.eventMask.SubstructureNotify | x11.eventMask.SubstructureRedirect
    this.x.client.SendEvent(this.x.root, 0, mask, withdrawn)
  }

  activate(): void {
    if (this.options.focusable) this.x.tellWindowManager(this.id, '_NET_ACTIVE_WINDOW', [2, 0, 0])
  }

  takeFocus(): void {
    this.x.client.SetInputFocus(this.content, REVERT_TO_PARENT)
  }

  minimize(): void {
    this.x.tellWindowManager(this.id, 'WM_CHANGE_STATE', [3])
  }

  setMaximized(on: boolean): void {
    const both = [this.x.atom('_NET_WM_STATE_MAXIMIZED_VERT'), this.x.atom('_NET_WM_STATE_MAXIMIZED_HORZ')]
    this.x.tellWindowManager(this.id, '_NET_WM_STATE', [on ? 1 : 0, ...both, 2])
  }

  setState(state: LastingState, on: boolean): void {
    if (on) this.states.add(state)
    else this.states.delete(state)
    if (this.shown) {
      this.x.tellWindowManager(this.id, '_NET_WM_STATE', [on ? 1 : 0, this.x.atom(`_NET_WM_STATE_${state}`), 0, 2])
    }
  }

  async readState(): Promise<WindowState> {
    const states = (await this.x.numbers(this.id, '_NET_WM_STATE')).map((atom) => this.x.atomName(atom))
    return {
      minimized: states.includes('_NET_WM_STATE_HIDDEN'),
      maximized: states.includes('_NET_WM_STATE_MAXIMIZED_VERT') && states.includes('_NET_WM_STATE_MAXIMIZED_HORZ'),
    }
  }

  setOpacity(opacity: number): void {
    this.x.setProperty(this.id, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', [Math.round(opacity * 0xffffffff)])
  }

  /** The shape requested by the application. An empty list restores the whole window. */
  setShape(rectangles: Rectangle[] | null): void {
    this.askedShape = rectangles
    this.cut()
  }

  /** The only parts of a transparent window that are shown. */
  setPaintedAreas(rectangles: Rectangle[]): void {
    this.paintedAreas = rectangles
    this.cut()
  }

  private cut(): void {
    const { Kind, Op } = this.shape
    const [first, second] = [this.paintedAreas, this.askedShape].filter((areas) => areas !== null)
    if (first) this.shape.Rectangles(Op.Set, Kind.Bounding, this.id, 0, 0, first)
    else this.shape.Mask(Op.Set, Kind.Bounding, this.id, 0, 0, 0)
    if (second) this.shape.Rectangles(Op.Intersect, Kind.Bounding, this.id, 0, 0, second)
  }

  letPointerThrough(isOn: boolean): void {
    const { Kind, Op } = this.shape
    if (isOn) this.shape.Rectangles(Op.Set, Kind.Input, this.id, 0, 0, [])
    else this.shape.Mask(Op.Set, Kind.Input, this.id, 0, 0, 0)
  }

  moveTop(): void {
    this.x.client.ConfigureWindow(this.id, { stackMode: 0 })
  }

  destroy(): void {
    this.x.client.DestroyWindow(this.id)
  }
}
