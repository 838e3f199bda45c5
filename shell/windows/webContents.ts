import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import { raiseCancelable } from '../cancelable'
import type { PageSession } from '../chromium/pageSession'
import { refuseUnknown, refuseUnknownEvents } from '../missing'
import type { ToPage } from '../page/messages'
import { record } from '../record'
import { encode } from '../values'
import { markDestroyed } from './destroyed'
import { errorCode } from './loadErrors'

const EVENTS = [
  ...['did-start-loading', 'did-stop-loading', 'did-finish-load', 'did-fail-load', 'dom-ready'],
  ...['did-navigate', 'did-navigate-in-page', 'will-navigate', 'context-menu', 'render-process-gone', 'destroyed'],
  // There are no web views that a page could attach.
  'will-attach-webview',
]

const CRASHED = { reason: 'crashed', exitCode: 1 }

/** Electron's `WebContents`: the page of one window. Calls made before the page exists are queued. */
export class WebContents extends EventEmitter implements Partial<Omit<Electron.WebContents, keyof EventEmitter>> {
  readonly mainFrame: Electron.WebFrameMain
  private page: PageSession | undefined
  private gone = false
  private loading = false
  private sending = false
  private crashed = false
  private openHandler: ((details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse) | undefined

  constructor(
    readonly id: number,
    private readonly opened: Promise<PageSession>,
    private readonly onMessage: (contents: WebContents, text: string) => void,
  ) {
    super()
    refuseUnknownEvents(this, 'electron.WebContents', EVENTS)
    this.mainFrame = frameOf(this)
    opened.then(
      (page) => this.attach(page),
      () => {},
    )
  }

  private attach(page: PageSession): void {
    this.page = page
    page.on('message', (text) => this.onMessage(this, text))
    // The page of a destroyed window still loads while the browser closes it.
    page.on('loading', (loading) => this.gone || this.setLoading(loading))
    page.on('domReady', () => this.emit('dom-ready', {}))
    page.on('loaded', () => this.emit('did-finish-load', {}))
    page.on('navigated', (url, inPage) => {
      this.sending = false
      this.crashed = false
      if (inPage) this.emit('did-navigate-in-page', {}, url, true)
      else this.emit('did-navigate', {}, url, 200, 'OK')
    })
    page.on('openWindow', (url) => this.openHandler?.({ url } as Electron.HandlerDetails))
    page.on('crashed', () => {
      this.crashed = true
      this.emit('render-process-gone', {}, CRASHED)
    })
    page.on('gone', this.end)
  }

  /** Internal. A field, because methods throw once the object is destroyed. */
  readonly end = (): void => {
    if (this.gone) return
    this.gone = true
    markDestroyed(this)
    this.emit('destroyed')
  }

  async loadURL(url: string): Promise<void> {
    this.leave()
    const page = await this.opened
    const stopped = new Promise<void>((resolve) => this.once('did-stop-loading', resolve))
    const failure = await page.navigate(url)
    if (!failure) return stopped
    this.setLoading(false)
    const description = failure.replace('net::', '')
    const errno = errorCode(description)
    this.emit('did-fail-load', {}, errno, description, url, true)
    throw Object.assign(new Error(`${description} (${errno}) loading '${url}'`), { code: description, errno, url })
  }

  /** Navigation started by the application does not emit `will-navigate`. */
  private leave(): void {
    this.sending = true
    this.setLoading(true)
  }

  private setLoading(loading: boolean): void {
    if (loading === this.loading) return
    this.loading = loading
    this.emit(loading ? 'did-start-loading' : 'did-stop-loading', {})
  }

  loadFile(path: string, options: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(path)
    url.search = options.search ?? new URLSearchParams(options.query).toString()
    url.hash = options.hash ?? ''
    return this.loadURL(url.href)
  }

  send(channel: string, ...values: unknown[]): void {
    this.reply(['event', channel, values])
  }

  /** Internal to the shell. */
  reply(message: ToPage): void {
    this.page?.deliver(encode(message))
  }

  /** Internal to the shell. */
  addHeadersToNextSocket(headers: Record<string, string | string[]>): void {
    this.page?.addHeadersToNextSocket(headers)
  }

  getURL(): string {
    const url = this.page?.url ?? ''
    return url === 'about:blank' ? '' : url
  }

  isLoading(): boolean {
    return this.loading
  }

  isDestroyed(): boolean {
    return this.gone
  }

  isCrashed(): boolean {
    return this.crashed
  }

  reload(): void {
    this.leave()
    this.page?.reload(false)
  }

  reloadIgnoringCache(): void {
    this.leave()
    this.page?.reload(true)
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const page = await this.opened
    if (this.loading || !this.getURL()) await new Promise((resolve) => this.once('did-stop-loading', resolve))
    return page.evaluate(code, userGesture)
  }

  undo = () => this.page?.edit('undo')
  redo = () => this.page?.edit('redo')
  cut = () => this.page?.edit('cut')
  copy = () => this.page?.edit('copy')
  paste = () => this.page?.edit('paste')
  delete = () => this.page?.edit('delete')
  selectAll = () => this.page?.edit('selectAll')

  setWindowOpenHandler(handler: (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse): void {
    this.openHandler = handler
  }

  openDevTools(options?: Electron.OpenDevToolsOptions): void {
    record('webContents.openDevTools', this.id, options)
  }

  /** Returns whether the application blocks this navigation. Navigation that it started itself is not checked. */
  refusesNavigation(url: string): boolean {
    if (this.sending) return false
    return raiseCancelable(this, 'will-navigate', { url, isMainFrame: true }, url)
  }
}
refuseUnknown(WebContents.prototype, 'electron.WebContents')

/** Only main frames talk to the main process, so a frame is equivalent to its page. */
function frameOf(contents: WebContents): Electron.WebFrameMain {
  const frame = {
    get url() {
      return contents.getURL()
    },
    parent: null,
    get top(): Electron.WebFrameMain {
      return frame as unknown as Electron.WebFrameMain
    },
    isDestroyed: () => contents.isDestroyed(),
    detached: false,
    executeJavaScript: (code: string) => contents.executeJavaScript(code),
    send: (channel: string, ...values: unknown[]) => contents.send(channel, ...values),
  } satisfies Partial<Electron.WebFrameMain>
  return refuseUnknown(frame, 'electron.WebFrameMain') as unknown as Electron.WebFrameMain
}
