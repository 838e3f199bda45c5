import { EventEmitter } from 'node:events'
import { pathToFileURL } from 'node:url'
import { raiseCancelable } from '../cancelable'
import type { PageSession } from '../chromium/pageSession'
import { refuseUnknown } from '../missing'
import type { ToPage } from '../page/messages'
import { record } from '../record'
import { encode } from '../values'
import { errorCode } from './loadErrors'

const CRASHED = { reason: 'crashed', exitCode: 1 }

/** Electron's `WebContents`: the page of one window. What is asked before the page exists waits for it. */
export class WebContents extends EventEmitter implements Partial<Omit<Electron.WebContents, keyof EventEmitter>> {
  readonly mainFrame: Electron.WebFrameMain
  private page: PageSession | undefined
  private gone = false
  private loading = false
  private openHandler: ((details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse) | undefined

  constructor(
    readonly id: number,
    private readonly opened: Promise<PageSession>,
    private readonly onMessage: (contents: WebContents, text: string) => void,
  ) {
    super()
    this.mainFrame = frameOf(this)
    opened.then(
      (page) => this.attach(page),
      () => {},
    )
  }

  private attach(page: PageSession): void {
    this.page = page
    page.on('message', (text) => this.onMessage(this, text))
    page.on('domReady', () => this.emit('dom-ready', {}))
    page.on('loaded', () => {
      this.loading = false
      this.emit('did-finish-load', {})
      this.emit('did-stop-loading', {})
    })
    page.on('navigated', (url, inPage) => {
      if (inPage) this.emit('did-navigate-in-page', {}, url, true)
      else this.emit('did-navigate', {}, url, 200, 'OK')
    })
    page.on('openWindow', (url) => this.openHandler?.({ url } as Electron.HandlerDetails))
    page.on('crashed', () => this.emit('render-process-gone', {}, CRASHED))
    page.on('gone', () => {
      this.gone = true
      this.emit('destroyed')
    })
  }

  async loadURL(url: string): Promise<void> {
    this.loading = true
    const page = await this.opened
    const finished = new Promise<void>((resolve) => this.once('did-finish-load', resolve))
    const failure = await page.navigate(url)
    if (!failure) return finished
    this.loading = false
    const description = failure.replace('net::', '')
    this.emit('did-fail-load', {}, errorCode(description), description, url, true)
    throw Object.assign(new Error(`${description} (${errorCode(description)}) loading '${url}'`), {
      code: description,
      errno: errorCode(description),
      url,
    })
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

  /** For the shell's own use. */
  reply(message: ToPage): void {
    this.page?.deliver(encode(message))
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
    return false
  }

  reload(): void {
    this.loading = true
    this.page?.reload(false)
  }

  reloadIgnoringCache(): void {
    this.loading = true
    this.page?.reload(true)
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return (await this.opened).evaluate(code, userGesture)
  }

  setWindowOpenHandler(handler: (details: Electron.HandlerDetails) => Electron.WindowOpenHandlerResponse): void {
    this.openHandler = handler
  }

  openDevTools(options?: Electron.OpenDevToolsOptions): void {
    record('webContents.openDevTools', this.id, options)
  }

  /** Answers whether the application stops the page from going there. Where it sends the page itself is not asked. */
  refusesNavigation(url: string): boolean {
    if (this.loading) return false
    return raiseCancelable(this, 'will-navigate', { url, isMainFrame: true }, url)
  }
}
refuseUnknown(WebContents.prototype, 'electron.WebContents')

/** Only main frames talk to the main process, so a frame is its page. */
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
