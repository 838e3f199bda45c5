import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import type Protocol from 'devtools-protocol'
import type { DisplayClient } from '../x11/display'
import { ProtocolConnection } from './connection'
import { findChromium, prepareProfile, switchesFor } from './program'

const EMPTY_PAGE = 'data:text/html,'
/** Electron grants all of these unless the application refuses. Recording permission is checked in the page. */
const PERMISSIONS: Protocol.Browser.PermissionType[] = [
  ...(['audioCapture', 'videoCapture', 'clipboardReadWrite', 'clipboardSanitizedWrite', 'notifications'] as const),
  ...(['localNetwork', 'loopbackNetwork'] as const),
]
/** Generous, because Chromium can delay writing window storage by half a minute or more, and loses it when killed. */
const CLOSE_WAIT_MS = 20_000

export interface Page {
  targetId: string
  session: string
  /** Chromium's own window on the display. */
  content: number
}

/**
 * The single Chromium instance behind all windows. Its first page stays hidden and opens the others, which is fast and
 * keeps the browser alive when the last visible window closes.
 */
export class Browser {
  private opening: Promise<unknown> = Promise.resolve()
  private opener = { targetId: '', session: '' }
  private closing = false

  private constructor(
    private readonly process: ChildProcess,
    readonly protocol: ProtocolConnection,
    private readonly display: DisplayClient,
  ) {}

  static async start(options: {
    profile: string
    switches: readonly string[]
    display: DisplayClient
    onEnd: (reason: string) => void
  }): Promise<Browser> {
    const program = findChromium()
    if (!program) throw new Error('Chromium is not installed: no `chromium` on the PATH.')
    await prepareProfile(options.profile)
    const args = [...switchesFor(options.profile, options.switches), `--app=${EMPTY_PAGE}`]
    // Detached, so that Ctrl+C only reaches the application. The browser exits when its pipe closes.
    const child = spawn(program, args, { detached: true, stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'] })
    options.display.tell('watchChromium', child.pid ?? 0)
    let lastWords = ''
    child.stderr?.on('data', (data) => {
      lastWords = `${lastWords}${data}`.slice(-5000)
    })
    const protocol = new ProtocolConnection(child.stdio[4] as Readable, child.stdio[3] as Writable)
    const browser = new Browser(child, protocol, options.display)
    child.on('exit', (code, signal) => {
      if (!browser.closing)
        options.onEnd(`Chromium ended unexpectedly (${signal ?? code}).\n${withoutComplaints(lastWords)}`)
    })
    await browser.prepareOpener()
    await protocol.send('Browser.grantPermissions', { permissions: PERMISSIONS })
    return browser
  }

  private async prepareOpener(): Promise<void> {
    const window = once(this.display, 'chromiumWindow')
    this.protocol.on('Target.attachedToTarget', ({ targetInfo, sessionId }) => {
      const { type, targetId, openerId } = targetInfo
      // Pages opened by the shell resume once their bridge is installed. Pages cannot open windows themselves.
      if (type === 'page' && openerId === this.opener.targetId) return
      if (type === 'page' && openerId) this.protocol.post('Target.closeTarget', { targetId })
      this.protocol.post('Runtime.runIfWaitingForDebugger', undefined, sessionId)
    })
    const attached = this.nextPage((opener) => !opener)
    await this.protocol.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true })
    this.opener = await attached
    await window
  }

  private nextPage(fits: (opener: string | undefined) => boolean): Promise<{ targetId: string; session: string }> {
    return new Promise((resolve) => {
      const stop = this.protocol.on('Target.attachedToTarget', ({ targetInfo, sessionId }) => {
        if (targetInfo.type !== 'page' || !fits(targetInfo.openerId)) return
        stop()
        resolve({ targetId: targetInfo.targetId, session: sessionId })
      })
    })
  }

  /** Opens one at a time, which is the only way to match a page with its X11 window. */
  openPage(): Promise<Page> {
    const page = this.opening.then(async () => {
      const attached = this.nextPage((opener) => opener === this.opener.targetId)
      const window = once(this.display, 'chromiumWindow')
      const expression = `window.open('about:blank', '_blank', 'popup,noopener,width=300,height=200')`
      await this.protocol.send('Runtime.evaluate', { expression, userGesture: true }, this.opener.session)
      return { ...(await attached), content: (await window)[0] as number }
    })
    this.opening = page.catch(() => {})
    return page
  }

  async close(): Promise<void> {
    if (this.closing) return
    this.closing = true
    if (this.process.exitCode !== null || this.process.signalCode !== null) return
    const ended = once(this.process, 'exit')
    this.protocol.post('Browser.close')
    await Promise.race([ended, delay(CLOSE_WAIT_MS).then(() => this.process.kill('SIGKILL'))])
  }
}

/** Without a desktop there is no D-Bus, and Chromium complains about that repeatedly. */
function withoutComplaints(output: string): string {
  const lines = output.split('\n').slice(1)
  return lines.filter((line) => !line.includes('/dbus/') && !line.includes(':dbus/')).join('\n')
}
