import x11, { type ResourceExtension, type XEvent } from 'x11'
import { ask, type Connection } from './connection'

const MAP_WAIT_MS = 3000

/**
 * Catches Chromium's windows as they are created, before they can be seen or take the focus, and parks them in a hidden
 * window until their host adopts them. The browser's other windows, such as file dialogs, are put back on the screen.
 */
export class Nursery {
  private readonly id: number
  private chromium = 0
  /** These come back when their host is destroyed, for Chromium to close. They must not be treated as new windows. */
  private readonly handedOver = new Set<number>()

  constructor(
    private readonly x: Connection,
    private readonly resources: ResourceExtension,
    private readonly onBrowserWindow: (content: number) => void,
  ) {
    this.id = x.client.AllocID()
    x.client.CreateWindow(this.id, x.root, 0, 0, 1, 1, 0, 0, 1, 0, { eventMask: x11.eventMask.SubstructureNotify })
  }

  watch(pid: number): void {
    this.chromium = pid
  }

  async onCreated(event: XEvent): Promise<void> {
    if (!this.chromium || event.parent !== this.x.root || event.overrideRedirect) return
    if ((await this.ownerOf(event.wid)) !== this.chromium) return
    this.handedOver.delete(event.wid) // X11 reuses window ids.
    this.x.client.ChangeWindowAttributes(event.wid, { overrideRedirect: true })
    this.takeIn(event.wid)
    setTimeout(() => void this.mapIfDropped(event.wid), MAP_WAIT_MS).unref()
  }

  /**
   * On a busy machine, Chromium's request to map the window can go to the window manager before the window is taken in. The
   * window manager then drops it, and the window would never be handed over.
   */
  private async mapIfDropped(window: number): Promise<void> {
    if ((await this.isBrowserWindow(window)) && !this.handedOver.has(window)) this.x.client.MapWindow(window)
  }

  private async isBrowserWindow(window: number): Promise<boolean> {
    const role = (await this.x.property(window, 'WM_WINDOW_ROLE')).toString()
    return role === 'browser' || role === 'pop-up'
  }

  takeIn(window: number): void {
    this.x.client.ReparentWindow(window, this.id, 0, 0)
  }

  private async ownerOf(window: number): Promise<number | undefined> {
    const client = { client: window, mask: this.resources.ClientIdMask.LocalClientPID }
    const ids = await ask<{ value: number[] }[]>((reply) => this.resources.QueryClientIds([client], reply)).catch(
      () => [],
    )
    return ids[0]?.value[0]
  }

  async onMapped(event: XEvent & { event?: number }): Promise<void> {
    if (event.event !== this.id || this.handedOver.has(event.wid)) return
    if (await this.isBrowserWindow(event.wid)) {
      this.handedOver.add(event.wid)
      return this.onBrowserWindow(event.wid)
    }
    const { client, root } = this.x
    client.UnmapWindow(event.wid)
    client.ChangeWindowAttributes(event.wid, { overrideRedirect: false })
    client.ReparentWindow(event.wid, root, 0, 0)
    client.MapWindow(event.wid)
  }
}
