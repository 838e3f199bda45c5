/*
 * Represents one browser page on a DevTools connection that other pages share. Protocol events of
 * the page's own session become typed events for the window code, and commands go back on that
 * same session. The constructor registers the listeners before `prepare` enables the protocol
 * domains, so the first events already have a receiver. Text from the page arrives in pieces
 * through a binding and is emitted once complete; text to the page is cut up the same way and
 * passed to a function in the current document. The URL, the failure flag and the context id
 * follow the main frame and decide what is emitted and whether text can be delivered.
 */
import { EventEmitter } from 'node:events'
import type Protocol from 'devtools-protocol'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import { ASKED_FILES } from '../page/filePaths'
import { BINDING, RECEIVER } from '../page/messages'
import { createAssembly, piecesOf } from '../pieces'
import type { Page } from './browser'
import type { ProtocolConnection } from './connection'

type Events = ProtocolMapping.Events

interface PageEvents {
  message: [text: string]
  loading: [loading: boolean]
  domReady: []
  loaded: []
  painted: []
  contentPainted: []
  navigated: [url: string, inPage: boolean]
  title: [title: string]
  openWindow: [url: string]
  crashed: []
  gone: []
}

/**
 * Runs inside the page. The optional call drops the text when the document has no receiver.
 * `Symbol.for` uses the page's global symbol registry, so the key can be found by its name alone.
 */
const DELIVER = `function (text) { window[Symbol.for('${RECEIVER}')]?.(text) }`

/** One browser page: the events of its main frame, and the channel to its script. */
export class PageSession extends EventEmitter<PageEvents> {
  url = ''
  /**
   * The default JavaScript context of the main frame's latest document, or undefined until the
   * first one is reported.
   */
  private context: number | undefined
  /**
   * Set again by each main frame navigation. While true, lifecycle events belong to the browser's
   * error page and are held back.
   */
  private failed = false
  private assemble = createAssembly()
  private readonly stops: (() => void)[] = []

  private constructor(
    private readonly protocol: ProtocolConnection,
    private readonly page: Page,
    readonly mainFrame: string,
  ) {
    super()
    this.listen()
  }

  /** The page is paused until its script is installed. */
  static async prepare(protocol: ProtocolConnection, page: Page, script: string): Promise<PageSession> {
    // A page's main frame has the same id as its target.
    const session = new PageSession(protocol, page, page.targetId)
    // The commands are written in this order without waiting for replies in between. The resume
    // command has to stay last: the binding and the script must be in place before the first
    // document runs.
    const ready = [
      session.send('Page.enable'),
      session.send('Runtime.enable'),
      session.send('Inspector.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Runtime.addBinding', { name: BINDING }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: script }),
      session.send('Runtime.runIfWaitingForDebugger'),
    ]
    await Promise.all(ready)
    return session
  }

  /**
   * The page's session is always used; a session id passed as a third argument is ignored.
   */
  private send: ProtocolConnection['send'] = (method, params) => this.protocol.send(method, params, this.page.session)

  private listen(): void {
    this.hear('Runtime.bindingCalled', ({ name, payload }) => name === BINDING && this.onPiece(payload))
    this.hear('Runtime.executionContextCreated', ({ context }) => this.onContext(context))
    this.hear('Page.frameNavigated', ({ frame }) => frame.id === this.mainFrame && this.onNavigated(frame))
    this.hear(
      'Page.navigatedWithinDocument',
      ({ frameId, url }) => frameId === this.mainFrame && this.onMovedInPage(url),
    )
    this.hear('Page.frameStartedLoading', ({ frameId }) => frameId === this.mainFrame && this.onLoading(true))
    this.hear('Page.frameStoppedLoading', ({ frameId }) => frameId === this.mainFrame && this.onLoading(false))
    this.hear('Page.lifecycleEvent', ({ frameId, name }) => frameId === this.mainFrame && this.onLifecycle(name))
    this.hear('Page.windowOpen', ({ url }) => this.emit('openWindow', url))
    this.hear('Inspector.targetCrashed', () => this.emit('crashed'))
    // This event names the lost session in its parameters instead of arriving on it, so the filter
    // in `hear` would discard it.
    this.stops.push(
      this.protocol.on('Target.detachedFromTarget', ({ sessionId }) => sessionId === this.page.session && this.end()),
    )
  }

  /**
   * The connection reports the events of all its sessions to every listener, so those of other
   * pages are filtered out here. The stop function is kept for `end`.
   */
  private hear<Name extends keyof Events>(event: Name, listener: (params: Events[Name][0]) => void): void {
    const stop = this.protocol.on(event, (params, session) => {
      if (session === this.page.session) listener(params)
    })
    this.stops.push(stop)
  }

  /**
   * An undefined result means that the message is still incomplete, and nothing is emitted yet.
   */
  private onPiece(piece: string): void {
    const text = this.assemble(piece)
    if (text !== undefined) this.emit('message', text)
  }

  /**
   * Subframes and isolated worlds have contexts too, but messages belong to the main frame's own
   * world. A new document brings a new context, and replacing the id here directs later deliveries
   * to it.
   */
  private onContext(context: Protocol.Runtime.ExecutionContextDescription): void {
    const { isDefault, frameId } = context.auxData as { isDefault: boolean; frameId: string }
    if (!isDefault || frameId !== this.mainFrame) return
    this.context = context.id
    // Discard any incomplete message from the previous document.
    this.assemble = createAssembly()
  }

  private onNavigated(frame: Protocol.Page.Frame): void {
    // A failed load ends on a browser error page, which represents the requested URL.
    this.failed = frame.unreachableUrl !== undefined
    // The protocol reports the fragment separately: a URL ending in /index.html with the fragment
    // #top is stored as /index.html#top. Without this, the URL would lose its fragment after a
    // full load.
    this.url = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '')
    if (!this.failed) this.emit('navigated', this.url, false)
  }

  /**
   * Covers changes such as a new fragment or `history.pushState`. The document stays the same, so
   * the context and any half-received message remain valid.
   */
  private onMovedInPage(url: string): void {
    this.url = url
    this.emit('navigated', url, true)
  }

  /**
   * Judged by the URL recorded so far: an event that arrives before `onNavigated` has stored the
   * first real URL is dropped.
   */
  private onLoading(loading: boolean): void {
    if (!this.isEmpty()) this.emit('loading', loading)
  }

  /**
   * An error page also finishes loading and paints. Without the check for a failed load, it would
   * be announced as if the requested page had loaded.
   */
  private onLifecycle(name: string): void {
    if (this.isEmpty() || this.failed) return
    if (name === 'DOMContentLoaded') this.emit('domReady')
    if (name === 'load') this.emit('loaded')
    if (name === 'firstPaint') this.emit('painted')
    if (name === 'firstContentfulPaint') this.emit('contentPainted')
  }

  /** Every window starts out empty. */
  private isEmpty(): boolean {
    return this.url === '' || this.url === 'about:blank'
  }

  /**
   * The listeners are removed before `gone` is emitted, so its handlers run when the session no
   * longer listens to the protocol.
   */
  private end(): void {
    for (const stop of this.stops) stop()
    this.emit('gone')
  }

  /** A message to a page that has no document yet is lost, as in Electron. */
  deliver(text: string): void {
    if (this.context === undefined) return
    for (const value of piecesOf(text)) {
      // One call per piece, written in order, because the receiver has to join them again. A call
      // that fails, for instance because its document was just replaced, is ignored.
      const call = { functionDeclaration: DELIVER, executionContextId: this.context, arguments: [{ value }] }
      this.protocol.post('Runtime.callFunctionOn', call, this.page.session)
    }
  }

  /**
   * A failed load resolves with the browser's error text instead of throwing; success gives
   * undefined. The promise rejects only if the command itself is refused.
   */
  async navigate(url: string): Promise<string | undefined> {
    return (await this.send('Page.navigate', { url })).errorText
  }

  reload(ignoreCache: boolean): void {
    this.protocol.post('Page.reload', { ignoreCache }, this.page.session)
  }

  /**
   * A promise is awaited, and its value comes back as a copy rather than a handle. A thrown error
   * or a rejected promise is reported in `exceptionDetails` and thrown again here, with the
   * description, which for an Error includes its stack, preferred over the general text.
   */
  async evaluate(expression: string, userGesture: boolean): Promise<unknown> {
    const options = { expression, userGesture, awaitPromise: true, returnByValue: true, replMode: false }
    const { result, exceptionDetails } = await this.send('Runtime.evaluate', options)
    if (!exceptionDetails) return result.value
    throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
  }

  /**
   * The protocol can only add headers to everything that a page sends, so they are removed as soon as the socket's
   * handshake is on its way. Chromium applies them at once, even while the page is blocked.
   */
  addHeadersToNextSocket(headers: Record<string, string | string[]>): void {
    // Single values and lists are treated alike: 'a' stays 'a', while ['a', 'b'] becomes 'a, b'.
    const joined = Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, [value].flat().join(', ')]))
    // The domain must be enabled first, as handshake events are reported only then. Disabling it
    // again is what removes the headers. The listener below is registered in the same turn, before
    // any reply can be handled.
    this.protocol.post('Network.enable', undefined, this.page.session)
    this.protocol.post('Network.setExtraHTTPHeaders', { headers: joined }, this.page.session)
    const stop = this.protocol.on('Network.webSocketWillSendHandshakeRequest', (_event, session) => {
      if (session !== this.page.session) return
      stop()
      this.protocol.post('Network.disable', undefined, this.page.session)
    })
  }

  /** Runs a command of the browser's edit menu. */
  edit(command: string): void {
    // The event names no key and only carries the editing command, so the page's focused element
    // receives the edit without a typed character.
    this.protocol.post('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] }, this.page.session)
  }

  /** The paths of the files that the page has exposed for this lookup. */
  filePaths(count: number): Promise<string[]> {
    // Lookups run in parallel, but the results keep the order of the indexes: a count of 2 reads
    // entries 0 and 1. An entry that is not an object has no `objectId` and gives an empty string,
    // so the result always has `count` elements.
    const paths = Array.from({ length: count }, async (_, index) => {
      const expression = `window[Symbol.for('${ASKED_FILES}')][${index}]`
      const { objectId } = (await this.send('Runtime.evaluate', { expression })).result
      return objectId ? (await this.send('DOM.getFileInfo', { objectId })).path : ''
    })
    return Promise.all(paths)
  }

  /**
   * Returns at once. The end of the page is announced by `gone` when its session detaches.
   */
  close(): void {
    this.protocol.post('Target.closeTarget', { targetId: this.page.targetId })
  }
}
