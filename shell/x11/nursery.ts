import x11, { type ResourceExtension, type XEvent } from 'x11'
import { ask, type Connection } from './connection'

const MAP_WAIT_MS = 3000

/**
 * Catches Chromium's windows as they are created, before they can be seen or take the focus, and parks them in a hidden
 * window until their host adopts them. The browser's other windows, such as file dialogs, are put back on the screen.
 *
 * On a busy machine the window manager can be faster. Once it notices that it has lost the window, it hides it and puts it
 * back on the screen, even if a host has adopted it by then.
 */
export class Nursery {
  private readonly id: number
  watch!: (pid: number) => void
  /** The browser's process id. Its first window can be reported earlier. */
  private readonly chromium = new Promise<number>((resolve) => {
    this.watch = resolve
  })
  private readonly newWindows = new Set<number>()
  /** The window that each of the browser's windows belongs in. */
  private readonly parents = new Map<number, number>()

  constructor(
    private readonly x: Connection,
    private readonly resources: ResourceExtension,
    private readonly onBrowserWindow: (content: number) => void,
  ) {
    this.id = x.client.AllocID()
    x.client.CreateWindow(this.id, x.root, 0, 0, 1, 1, 0, 0, 1, 0, { eventMask: x11.eventMask.SubstructureNotify })
  }

  async onCreated(event: XEvent): Promise<void> {
    if (event.parent !== this.x.root || event.overrideRedirect) return
    if ((await this.ownerOf(event.wid)) !== (await this.chromium)) return
    this.newWindows.add(event.wid)
    this.x.client.ChangeWindowAttributes(event.wid, { overrideRedirect: true })
    this.takeIn(event.wid)
    setTimeout(() => void this.mapIfDropped(event.wid), MAP_WAIT_MS).unref()
  }

  /**
   * On a busy machine, Chromium's request to map the window can go to the window manager before the window is taken in. The
   * window manager then drops it, and the window would never be handed over.
   */
  private async mapIfDropped(window: number): Promise<void> {
    if ((await this.isBrowserWindow(window)) && this.newWindows.has(window)) this.x.client.MapWindow(window)
  }

  private async isBrowserWindow(window: number): Promise<boolean> {
    const role = (await this.x.property(window, 'WM_WINDOW_ROLE')).toString()
    return role === 'browser' || role === 'pop-up'
  }

  takeIn(window: number): void {
    this.parents.set(window, this.id)
    this.x.client.ReparentWindow(window, this.id, 0, 0)
  }

  onAdopted(window: number, host: number): void {
    this.parents.set(window, host)
  }

  /** Only the window manager hides these windows: Chromium just closes them. */
  onUnmapped(event: XEvent): void {
    if (this.parents.has(event.wid)) this.x.client.MapWindow(event.wid)
  }

  onReparented(event: XEvent): void {
    const parent = this.parents.get(event.wid)
    if (parent && event.parent === this.x.root) this.x.client.ReparentWindow(event.wid, parent, 0, 0)
  }

  onDestroyed(event: XEvent): void {
    this.parents.delete(event.wid)
    this.newWindows.delete(event.wid)
  }

  private async ownerOf(window: number): Promise<number | undefined> {
    const client = { client: window, mask: this.resources.ClientIdMask.LocalClientPID }
    const ids = await ask<{ value: number[] }[]>((reply) => this.resources.QueryClientIds([client], reply)).catch(
      () => [],
    )
    return ids[0]?.value[0]
  }

  async onMapped(event: XEvent & { event?: number }): Promise<void> {
    if (event.event !== this.id || !this.newWindows.has(event.wid)) return
    const isBrowserWindow = await this.isBrowserWindow(event.wid)
    // It can be mapped again in the meantime.
    if (!this.newWindows.delete(event.wid)) return
    if (isBrowserWindow) return this.onBrowserWindow(event.wid)
    this.parents.delete(event.wid)
    const { client, root } = this.x
    client.UnmapWindow(event.wid)
    client.ChangeWindowAttributes(event.wid, { overrideRedirect: false })
    client.ReparentWindow(event.wid, root, 0, 0)
    client.MapWindow(event.wid)
  }
}
